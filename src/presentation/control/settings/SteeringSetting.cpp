/*
 * Keeps the chosen way to steer as the path of a controller template in the preferences and swaps
 * the live controller when a switch is turned on. Chosen reads the path; ControllerPrefab makes a
 * template of it, falling back on the game's default when the asset is missing or doesn't load.
 */
#include "presentation/control/settings/SteeringSetting.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "presentation/control/BasePlayerCharacterController.h"

namespace Kalvora {

static const engine::Register<SteeringSetting> registered;

constexpr std::string_view SETTING_STEERING = "SETTING_STEERING";

void SteeringSetting::Describe(ClassBuilder<SteeringSetting>& setting) {
  setting.Fields<&SteeringSetting::controllerPrefab, &SteeringSetting::toggle>();
}

static std::string Chosen() {
  // The kept choice isn't erased, only passed over, and counts again in other worlds.
  if (IsFlatWorld()) return "";  // from behind, a plane is nothing but sky
  return engine::App::Current().preferences.GetText(SETTING_STEERING);
}

Ref<BasePlayerCharacterController> SteeringSetting::ControllerPrefab() {
  engine::Assets& assets = engine::App::Current().assets;
  const std::string chosen = Chosen();
  if (!chosen.empty() && assets.Exists(chosen))
    if (auto* prefab = assets.Load<BasePlayerCharacterController>(chosen)) return prefab;
  return GameInstance::Singleton()->defaultControllerPrefab;
}

void SteeringSetting::Start() {
  if (!toggle) return;
  toggle->SetOnSilently(Chosen() == controllerPrefab);
  toggle->SetInteractable(!IsFlatWorld());  // there is but one way there
  toggle->onValueChanged.Add(this, &SteeringSetting::OnToggle);
}

void SteeringSetting::OnToggle(bool isOn) {
  // Switching off changes nothing, and neither does picking what already holds.
  if (!isOn || Chosen() == controllerPrefab) return;
  // Must come before ControllerPrefab, which reads the path back from the preferences.
  engine::App::Current().preferences.SetText(SETTING_STEERING, controllerPrefab);
  BasePlayerCharacterController* live = BasePlayerCharacterController::Singleton();
  const Ref<BasePlayerCharacterController> next = ControllerPrefab();
  if (live && next) live->ReplaceBy(*next);
}

}  // namespace Kalvora
