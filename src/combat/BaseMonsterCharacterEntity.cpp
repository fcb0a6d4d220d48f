#include "combat/BaseMonsterCharacterEntity.h"

#include "core/Unbuilt.h"
#include "entities/EntityInfo.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora {

static const engine::Register<BaseMonsterCharacterEntity> registered;

void BaseMonsterCharacterEntity::Describe(ClassBuilder<BaseMonsterCharacterEntity>& monster) {
  monster.Fields<&BaseMonsterCharacterEntity::characterDatabase>();
}

int32_t BaseMonsterCharacterEntity::DataId() const { return Unbuilt(); }
EntityInfo BaseMonsterCharacterEntity::GetInfo() const { return Unbuilt(); }
void BaseMonsterCharacterEntity::Summon(BaseCharacterEntity& summoner, enum SummonType type, int16_t level) {
  Unbuilt();
}

}  // namespace Kalvora
