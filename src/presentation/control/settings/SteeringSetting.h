// One way to steer the hero, as a switch: the player picks it, it holds at once, and the preferences keep it.
//
//   { "name": "Shooting", "template": "ui/settings/Choice",
//     "SteeringSetting": { "controllerPrefab": "ShooterController", "toggle": "#Shooting" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/ui/Toggle.h"

namespace Kalvora {

class SteeringSetting : public Described<SteeringSetting, Component> {
 public:
  static void Describe(ClassBuilder<SteeringSetting>& setting);
  std::string controllerPrefab;  // the path of its template; empty: the game's default one
  Ref<engine::Toggle> toggle;

  // What the player has chosen, or else the game's default one. None when the game has none.
  static Ref<BasePlayerCharacterController> ControllerPrefab();

 protected:
  void Start() override;

 private:
  void OnToggle(bool isOn);
};

}  // namespace Kalvora
