#include "presentation/control/BasePlayerCharacterController.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<BasePlayerCharacterController> registered;

BasePlayerCharacterController* BasePlayerCharacterController::Singleton() {
  return engine::Live<BasePlayerCharacterController>();
}
void BasePlayerCharacterController::Awake() { engine::Live<BasePlayerCharacterController>() = this; }
void BasePlayerCharacterController::SetPlayerCharacterEntity(BasePlayerCharacterEntity* character) {
  GameInstance::SetPlayingCharacter(character);
}
AimPosition BasePlayerCharacterController::UpdateBuildAimControls(const Vector2&, Ref<BuildingEntity>) { return {}; }
void BasePlayerCharacterController::FinishBuildAimControls(bool) {}

}  // namespace Kalvora
