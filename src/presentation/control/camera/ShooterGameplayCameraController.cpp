#include "presentation/control/camera/ShooterGameplayCameraController.h"

#include "core/GameInstance.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<ShooterGameplayCameraController> registered;

void ShooterGameplayCameraController::InitialCameraControls() {
  DefaultGameplayCameraController::InitialCameraControls();
  if (CameraControls()) CameraControls()->aimAssistAvoidanceListener = this;
}

void ShooterGameplayCameraController::Setup(BasePlayerCharacterEntity* character) {
  DefaultGameplayCameraController::Setup(character);
  if (character) Set(&FollowCameraControls::startYRotation, character->CurrentRotation().y);
}

void ShooterGameplayCameraController::Recoil(float x, float y) {
  if (CameraControls()) CameraControls()->Recoil(x, y);
}

bool ShooterGameplayCameraController::AvoidAimAssist(const engine::PhysicsHit& hit) {
  const auto* part = hit.Object() ? hit.Object()->GetComponent<IGameEntity>() : nullptr;
  BaseGameEntity* entity = part ? part->Entity() : nullptr;
  const BasePlayerCharacterEntity* own = PlayerCharacterEntity();
  if (!entity || !own || entity == own) return true;
  const auto* damageable = dynamic_cast<const DamageableEntity*>(entity);
  return !damageable || damageable->IsDead() || !damageable->CanReceiveDamageFrom(own->GetInfo());
}

int32_t ShooterGameplayCameraController::GetAimAssistLayerMask() const {
  const GameInstance& game = *GameInstance::Singleton();
  int32_t mask = 0;
  if (aimAssistCharacter) mask |= game.characterLayer.Mask();
  if (aimAssistBuilding) mask |= game.buildingLayer.Mask();
  if (aimAssistHarvestable) mask |= game.harvestableLayer.Mask();
  return mask;
}

}  // namespace Kalvora
