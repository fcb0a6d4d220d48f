#include "combat/MonsterCharacterEntity.h"

#include "engine/base/Log.h"
#include "entities/AddonLog.h"

namespace Kalvora {

static const engine::Register<MonsterCharacterEntity, MonsterCharacterEntity2D> registered;
static const AddonLog<MonsterCharacterEntity> addonLog;

void MonsterCharacterEntity::Describe(ClassBuilder<MonsterCharacterEntity>& monster) {
  monster.Fields<&MonsterCharacterEntity::writeAddonLog>();
}

static void RequireMovement(const BaseMonsterCharacterEntity& monster) {
  if (!monster.Movement())
    engine::LogError(monster.gameObject->name, "Did not setup entity movement component to this entity.");
}
void MonsterCharacterEntity::InitialRequiredComponents() {
  BaseMonsterCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}
void MonsterCharacterEntity2D::InitialRequiredComponents() {
  BaseMonsterCharacterEntity::InitialRequiredComponents();
  RequireMovement(*this);
}

}  // namespace Kalvora
