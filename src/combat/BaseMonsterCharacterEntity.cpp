#include "combat/BaseMonsterCharacterEntity.h"

#include "entities/EntityInfo.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora {

static const engine::Register<BaseMonsterCharacterEntity> registered;

void BaseMonsterCharacterEntity::Describe(ClassBuilder<BaseMonsterCharacterEntity>& monster) {
  monster.Fields<&BaseMonsterCharacterEntity::characterDatabase>();
}

int32_t BaseMonsterCharacterEntity::DataId() const { return characterDatabase ? characterDatabase->DataId() : 0; }
EntityInfo BaseMonsterCharacterEntity::GetInfo() const {
  EntityInfo info{.type = std::string(EntityTypes::Monster),
                  .objectId = ObjectId(),
                  .id = engine::Str(ObjectId()),
                  .dataId = DataId(),
                  .isInSafeArea = IsInSafeArea()};
  info.SetSummoner(Summoner());
  return info;
}
void BaseMonsterCharacterEntity::Summon(BaseCharacterEntity& summoner, enum SummonType type, int16_t level) {
  summoner_ = &summoner;
  summonType_ = type;
  SetLevel(level);
  InitStats();
}
void BaseMonsterCharacterEntity::InitStats() {
  if (!IsServer()) return;
  if (Level() <= 0 && characterDatabase) SetLevel(characterDatabase->defaultLevel);
  ForceMakeCaches();
  SetCurrentHp(MaxHp());
  SetCurrentMp(MaxMp());
  SetCurrentStamina(MaxStamina());
  SetCurrentFood(MaxFood());
  SetCurrentWater(MaxWater());
}

}  // namespace Kalvora
