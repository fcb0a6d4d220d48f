#include "combat/CharacterSummon.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/Unbuilt.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/MonsterCharacter.h"

namespace Kalvora {

const SkillSummon SkillSummon::Empty{};
const CharacterSummonPtr CharacterSummon::Empty = std::make_shared<CharacterSummon>();

void SkillSummon::Describe(ClassBuilder<SkillSummon>& summon) {
  summon.Fields<&SkillSummon::monsterEntity, &SkillSummon::duration, &SkillSummon::amountEachTime,
                &SkillSummon::maxStack, &SkillSummon::level>();
}

CharacterSummonPtr CharacterSummon::Create(SummonType type, int32_t dataId) {
  auto made = std::make_shared<CharacterSummon>();
  made->type = type;
  made->dataId = dataId;
  return made;
}
void CharacterSummon::Summon(BaseCharacterEntity& summoner, int16_t summonLevel, float duration, int32_t summonExp) {
  Unbuilt();
}
void CharacterSummon::UnSummon(BaseCharacterEntity& summoner) { Unbuilt(); }

void CharacterSummon::Serialize(ByteWriter& writer) const {
  writer.Write(type);
  if (type == SummonType::None) return;
  writer.WritePackedInt(dataId);
  if (type == SummonType::Skill) writer.Write(summonRemainsDuration);
  writer.WritePackedUInt(objectId);
  writer.WritePackedShort(level);
  writer.WritePackedInt(exp);
  writer.WritePackedInt(currentHp);
  writer.WritePackedInt(currentMp);
}
void CharacterSummon::Deserialize(ByteReader& reader) {
  type = reader.Read<SummonType>();
  if (type == SummonType::None) return;
  dataId = reader.ReadPackedInt();
  if (type == SummonType::Skill) summonRemainsDuration = reader.Read<float>();
  objectId = reader.ReadPackedUInt();
  level = reader.ReadPackedShort();
  exp = reader.ReadPackedInt();
  currentHp = reader.ReadPackedInt();
  currentMp = reader.ReadPackedInt();
}

static Ref<BaseMonsterCharacterEntity> FindPrefab(SummonType type, int32_t dataId) {
  switch (type) {
    case SummonType::Skill:
      if (const BaseSkill* skill = GameInstance::Skills().Get(dataId)) return skill->Summon().monsterEntity;
      break;
    case SummonType::PetItem: {
      BaseItem* item = GameInstance::Items().Get(dataId);
      if (!ItemExtension::IsPet(item)) break;
      if (const auto* pet = dynamic_cast<IPetItem*>(item)) return pet->PetEntity();
      break;
    }
    case SummonType::Custom:
      if (ICustomSummonManager* manager = GameInstance::CustomSummonManager()) return manager->GetPrefab(dataId);
      break;
    default: break;
  }
  return {};
}

const CharacterSummon::Cache& CharacterSummon::MakeCache() const {
  if (type == cachedType_ && dataId == cachedDataId_ && (cachedLevel_ > 0 || level == cachedLevel_)) return cache_;
  cachedType_ = type;
  cachedDataId_ = dataId;
  cachedLevel_ = level;
  cache_ = {};
  cache_.prefab = FindPrefab(type, dataId);
  if (cache_.prefab && cache_.prefab->characterDatabase)
    static_cast<BuffIncreases&>(cache_) = BuffExtension::GetIncreases(cache_.prefab->characterDatabase->summonerBuff, level);
  return cache_;
}

}  // namespace Kalvora
