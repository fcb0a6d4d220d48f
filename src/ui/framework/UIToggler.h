// Opens and closes a panel by a key, or by a button with a name ("Inventory"). Not while the player writes, nor while a
// question or a menu has the keys.
#pragma once

#include "engine/input/KeyCode.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

class UIToggler : public Described<UIToggler, Component> {
 public:
  static void Describe(ClassBuilder<UIToggler>& toggler);
  Ref<UIBase> ui;
  engine::KeyCode keyCode = engine::KeyCode::None;
  std::string buttonName;

  // The player wants to open or close it now.
  static bool IsCalled(UIBase& ui, engine::KeyCode keyCode, const std::string& buttonName);

 protected:
  void Update() override;
};

}  // namespace Kalvora
