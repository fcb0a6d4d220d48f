// Panels that belong together: those that come and go as one, and those of which only one may be open.
#pragma once

#include "ui/framework/UIBase.h"

namespace Kalvora {

// Shows and hides its members with itself, also when it is shown or hidden already.
class UIGroup : public Described<UIGroup, UIBase> {
 public:
  static void Describe(ClassBuilder<UIGroup>& group);
  std::vector<Ref<UIBase>> subSet;

  void Show() override;
  void Hide() override;
};

// The one that is shown hides the others.
class UIToggleGroup : public Described<UIToggleGroup, Component> {
 public:
  static void Describe(ClassBuilder<UIToggleGroup>& group);
  std::vector<Ref<UIBase>> uis;

  void OnShow(UIBase& showUI);

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Kalvora
