// A panel: what every window, dialog and list entry derives from. It is visible exactly while its root object is
// active; Show and Hide switch it and raise the events, in a fixed order:
//
//   the root -> onShow -> onShowWithObject -> OnShow() of the class -> to the front -> hooks "Show"
//
// A call that would change nothing does nothing.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Event.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class UIBase : public Described<UIBase, Component> {
 public:
  UIBase();
  ~UIBase() override;
  static void Describe(ClassBuilder<UIBase>& panel);

  bool hideOnAwake = false;              // else it shows itself when it wakes
  bool moveToLastSiblingOnShow = false;  // drawn above its siblings
  Ref<GameObject> root;                  // not set: its own object
  Event<> onShow, onHide;
  Event<UIBase&> onShowWithObject, onHideWithObject;

  virtual bool IsVisible();  // by the root's own switch; what lies above it doesn't matter
  virtual void Show();
  virtual void Hide();
  void SetVisible(bool isVisible);
  void Toggle();  // one that is open behind another window comes to the front first

  GameObject& CacheRoot();
  bool AlreadyCachedComponents() const { return alreadyCachedComponents_; }

  void Awake() override;

 protected:
  // Looks up what the panel needs again and again. Runs once, before the panel is first asked anything.
  virtual void CacheComponents();
  virtual void OnShow() {}
  virtual void OnHide() {}

 private:
  bool isAwaken_ = false, alreadyCachedComponents_ = false;
};

}  // namespace Kalvora
