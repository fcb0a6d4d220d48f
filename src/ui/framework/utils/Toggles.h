// What looks different while a toggle is on. The first three stand beside their toggle and follow it (TwoLooks.h).
#pragma once

#include "engine/ui/Toggle.h"
#include "ui/framework/TwoLooks.h"

namespace Kalvora {

template <class Looks>
class WhileToggled : public Described<WhileToggled<Looks>, Looks> {
 protected:
  void Awake() override { toggle_ = this->gameObject->template GetComponent<engine::Toggle>(); }
  bool IsOn() const override { return toggle_ && toggle_->IsOn(); }

 private:
  Ref<engine::Toggle> toggle_;
};

class ToggleActiveObject : public Described<ToggleActiveObject, WhileToggled<TwoObjects>> {};
class ToggleGraphicColor : public Described<ToggleGraphicColor, WhileToggled<TwoColors>> {};
class ToggleImageSprite : public Described<ToggleImageSprite, WhileToggled<TwoSprites>> {};

// Switches objects when any toggle changes.
class ToggleActivator : public Described<ToggleActivator, Component> {
 public:
  static void Describe(ClassBuilder<ToggleActivator>& activator);
  Ref<engine::Toggle> toggle;
  std::vector<Ref<GameObject>> turnOnObjects, turnOffObjects;

  void OnToggle(bool isOn);
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace Kalvora
