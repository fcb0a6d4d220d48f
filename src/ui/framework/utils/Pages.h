// Leafing and scrolling: texts and panels one after the other, entries that needn't be drawn, how a group lines up its
// children.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

// Shows one of several texts. An index that isn't there changes nothing.
class SimpleNextPreviousTextManager : public Described<SimpleNextPreviousTextManager, Component> {
 public:
  static void Describe(ClassBuilder<SimpleNextPreviousTextManager>& manager);
  struct Settings {
    std::string text;
    Event<> onEnter;
    static void Describe(ClassBuilder<Settings>& settings);
    Settings() = default;
    Settings(const Settings& other) { *this = other; }
    Settings& operator=(const Settings& other);  // with what a file says, not with what code listens
  };
  Ref<TextWrapper> textComponent;
  std::vector<Settings> settings;
  int32_t index = 0;

  void SetIndex(int32_t wanted);
  void Next() { SetIndex(index + 1); }
  void Previous() { SetIndex(index - 1); }

  void Awake() override { SetIndex(index); }
};

// Shows one of several panels.
class SimplePageManager : public Described<SimplePageManager, Component> {
 public:
  static void Describe(ClassBuilder<SimplePageManager>& manager);
  std::vector<Ref<UIBase>> pages;
  int32_t previousIndex = 0;

  void HideAll();
  void GoTo(int32_t index);
  void GoBack() { GoTo(previousIndex); }  // the page shown last, again
};

// Makes entries of a long list transparent while they are out of view. All measures are the content's, from its upper
// edge.
class ScrollHider {
 public:
  static void Setup(const engine::ScrollView& scrollView);  // what is in view now
  // Whether it is in view. Without a group of its own the object's is taken.
  static bool HideObject(GameObject* object, engine::GroupAlpha* canvasGroup, float position, float height);
};

class SetLayoutChildElement : public Described<SetLayoutChildElement, Component> {
 public:
  static void Describe(ClassBuilder<SetLayoutChildElement>& component);
  Ref<engine::LayoutGroup> layoutGroup;

  void SetChildElement(int32_t value);  // 0 to 8: from the upper left to the lower right corner, row by row
  void SetUpperLeft() { SetChildElement(0); }
  void SetUpperCenter() { SetChildElement(1); }
  void SetUpperRight() { SetChildElement(2); }
  void SetMiddleLeft() { SetChildElement(3); }
  void SetMiddleCenter() { SetChildElement(4); }
  void SetMiddleRight() { SetChildElement(5); }
  void SetLowerLeft() { SetChildElement(6); }
  void SetLowerCenter() { SetChildElement(7); }
  void SetLowerRight() { SetChildElement(8); }
};

}  // namespace Kalvora
