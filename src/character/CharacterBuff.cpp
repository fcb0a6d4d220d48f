#include "character/CharacterBuff.h"

#include "character/WireLists.h"
#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "gamedata/BaseItem.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/Buff.h"
#include "gamedata/GuildSkill.h"
#include "gamedata/ItemExtension.h"
#include "gamedata/StatusEffect.h"

namespace Kalvora {

CharacterBuff::Cache::Cache() : buff(&Buff::Empty) {}

const CharacterBuffPtr CharacterBuff::Empty = std::make_shared<CharacterBuff>();

CharacterBuffPtr CharacterBuff::Create(BuffType type, int32_t dataId, int16_t level) {
  auto buff = std::make_shared<CharacterBuff>();
  buff->id = GenericUtils::GetUniqueId();
  buff->type = type;
  buff->dataId = dataId;
  buff->level = level;
  return buff;
}
void CharacterBuff::Apply(const EntityInfo& applier) {
  buffApplier = applier;
  buffRemainsDuration = GetDuration();
}
void CharacterBuff::Serialize(ByteWriter& writer) const {
  writer.Write(id);
  writer.Write(type);
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(level);
  writer.Write(buffRemainsDuration);
}
void CharacterBuff::Deserialize(ByteReader& reader) {
  id = ReadId(reader);
  type = reader.Read<BuffType>();
  dataId = reader.ReadPackedInt();
  level = reader.ReadPackedShort();
  buffRemainsDuration = reader.Read<float>();
}
const CharacterBuff::Cache& CharacterBuff::RemakeCache() const {
  cachedDataId_ = dataId;
  cachedType_ = type;
  cachedLevel_ = level;
  cache_ = {};
  cache_.key = engine::Str(engine::EnumName(type), "_", dataId);
  switch (type) {
    case BuffType::SkillBuff:
    case BuffType::SkillDebuff:
      if ((cache_.skill = GameInstance::Skills().Get(dataId)))
        cache_.buff = type == BuffType::SkillBuff ? &cache_.skill->Buff() : &cache_.skill->Debuff();
      break;
    case BuffType::PotionBuff:
      cache_.item = GameInstance::Items().Get(dataId);
      if (!ItemExtension::IsPotion(cache_.item)) cache_.item = nullptr;
      if (const auto* potion = dynamic_cast<IPotionItem*>(cache_.item)) cache_.buff = &potion->Buff();
      break;
    case BuffType::GuildSkillBuff:
      if ((cache_.guildSkill = GameInstance::GuildSkills().Get(dataId))) cache_.buff = &cache_.guildSkill->buff;
      break;
    case BuffType::StatusEffect:
      if ((cache_.statusEffect = GameInstance::StatusEffects().Get(dataId))) cache_.buff = &cache_.statusEffect->buff;
      break;
  }
  const Buff& buff = *cache_.buff;
  cache_.duration = BuffExtension::GetDuration(buff, level);
  cache_.recoveryHp = BuffExtension::GetRecoveryHp(buff, level);
  cache_.recoveryMp = BuffExtension::GetRecoveryMp(buff, level);
  cache_.recoveryStamina = BuffExtension::GetRecoveryStamina(buff, level);
  cache_.recoveryFood = BuffExtension::GetRecoveryFood(buff, level);
  cache_.recoveryWater = BuffExtension::GetRecoveryWater(buff, level);
  cache_.gift = &BuffExtension::GetGift(buff, level);
  cache_.damageOverTimes = BuffExtension::GetDamageOverTimes(buff, level);
  cache_.maxStack = BuffExtension::GetMaxStack(buff, level);
  return cache_;
}

}  // namespace Kalvora
