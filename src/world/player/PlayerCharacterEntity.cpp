#include "world/player/PlayerCharacterEntity.h"

#include "engine/base/Log.h"
#include "entities/AddonLog.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterEntity, PlayerCharacterEntity2D> registered;
static const AddonLog<PlayerCharacterEntity> addonLog;

void PlayerCharacterEntity::Describe(ClassBuilder<PlayerCharacterEntity>& player) {
  player.Fields<&PlayerCharacterEntity::writeAddonLog>();
}

static void RequireMovement(const BasePlayerCharacterEntity& player) {
  if (!player.Movement())
    engine::LogError(player.gameObject->name, "Did not setup entity movement component to this entity.");
}
void PlayerCharacterEntity::InitialRequiredComponents() {
  BasePlayerCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}
void PlayerCharacterEntity2D::InitialRequiredComponents() {
  BasePlayerCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}

}  // namespace Kalvora
