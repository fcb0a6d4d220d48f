/*
 * Creates, looks up and serializes the small records of a character. Each stores a data id instead
 * of a pointer, and its getter asks the GameInstance tables on every call, so an id can be kept
 * even when nothing is found for it. Serialize and Deserialize are pairs that must agree on field
 * order and packing, because no field names are written. Two parts do more: using a skill starts
 * its cooldown and charges the character, and the weapon set makes sure both hands have a record
 * before reading into them.
 */
#include "character/CharacterRecords.h"

#include "character/ICharacterData.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/GuildSkill.h"

namespace Kalvora {

const CharacterAttributePtr CharacterAttribute::Empty = std::make_shared<CharacterAttribute>();
const CharacterSkillPtr CharacterSkill::Empty = std::make_shared<CharacterSkill>();
const CharacterSkillUsagePtr CharacterSkillUsage::Empty = std::make_shared<CharacterSkillUsage>();
const CharacterCurrencyPtr CharacterCurrency::Empty = std::make_shared<CharacterCurrency>();
const CharacterHotkeyPtr CharacterHotkey::Empty = std::make_shared<CharacterHotkey>();

// ---------------------------------------------------------------- attributes

CharacterAttributePtr CharacterAttribute::Create(int32_t dataId, int16_t amount) {
  // The named initializers need the class to stay an aggregate: a constructor or a private field
  // would break this and the similar Create methods below.
  return std::make_shared<CharacterAttribute>(CharacterAttribute{.dataId = dataId, .amount = amount});
}
CharacterAttributePtr CharacterAttribute::Create(const Attribute& attribute, int16_t amount) {
  return Create(attribute.DataId(), amount);
}
Attribute* CharacterAttribute::GetAttribute() const { return GameInstance::Attributes().Get(dataId); }

void CharacterAttribute::Serialize(ByteWriter& writer) const {
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(amount);
}
void CharacterAttribute::Deserialize(ByteReader& reader) {
  dataId = reader.ReadPackedInt();
  amount = reader.ReadPackedShort();
}

// ---------------------------------------------------------------- skills

CharacterSkillPtr CharacterSkill::Create(int32_t dataId, int16_t level) {
  return std::make_shared<CharacterSkill>(CharacterSkill{.dataId = dataId, .level = level});
}
CharacterSkillPtr CharacterSkill::Create(const BaseSkill& skill, int16_t level) {
  return Create(skill.DataId(), level);
}
BaseSkill* CharacterSkill::GetSkill() const { return GameInstance::Skills().Get(dataId); }

void CharacterSkill::Serialize(ByteWriter& writer) const {
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(level);
}
void CharacterSkill::Deserialize(ByteReader& reader) {
  dataId = reader.ReadPackedInt();
  level = reader.ReadPackedShort();
}

CharacterSkillUsagePtr CharacterSkillUsage::Create(SkillUsageType type, int32_t dataId) {
  return std::make_shared<CharacterSkillUsage>(CharacterSkillUsage{.type = type, .dataId = dataId});
}
// The type picks the table, so of this getter and GetGuildSkill at most one finds something. The
// same number under the other type gives null.
BaseSkill* CharacterSkillUsage::GetSkill() const {
  return type == SkillUsageType::Skill ? GameInstance::Skills().Get(dataId) : nullptr;
}
GuildSkill* CharacterSkillUsage::GetGuildSkill() const {
  return type == SkillUsageType::GuildSkill ? GameInstance::GuildSkills().Get(dataId) : nullptr;
}

void CharacterSkillUsage::Use(ICharacterData& character, int16_t level) {
  // Starting from 0 means that a usage whose skill isn't found keeps no old cooldown, and
  // ShouldRemove is true for it at once.
  coolDownRemainsDuration = 0;
  if (const GuildSkill* guildSkill = GetGuildSkill()) coolDownRemainsDuration = guildSkill->GetCoolDownDuration(level);
  const BaseSkill* skill = GetSkill();
  // A guild skill leaves here with its cooldown set and costs the character nothing.
  if (!skill) return;
  coolDownRemainsDuration = skill->GetCoolDownDuration(level);
  // Negative costs count as 0, so a skill can't heal through its price: with 100 HP, a cost of 30
  // leaves 70 and a cost of -20 leaves 100. Each cost is worked out after the previous one was
  // taken, from the character as it then is.
  character.SetCurrentHp(character.CurrentHp() - std::max(0, skill->GetTotalConsumeHp(level, character)));
  character.SetCurrentMp(character.CurrentMp() - std::max(0, skill->GetTotalConsumeMp(level, character)));
  character.SetCurrentStamina(character.CurrentStamina() -
                              std::max(0, skill->GetTotalConsumeStamina(level, character)));
}

void CharacterSkillUsage::Serialize(ByteWriter& writer) const {
  // The type travels as its number, so the order of the values in SkillUsageType is part of the
  // format.
  writer.Write(type);
  writer.WritePackedInt(dataId);
  writer.Write(coolDownRemainsDuration);
}
void CharacterSkillUsage::Deserialize(ByteReader& reader) {
  type = reader.Read<SkillUsageType>();
  dataId = reader.ReadPackedInt();
  coolDownRemainsDuration = reader.Read<float>();
}

// ---------------------------------------------------------------- currencies

CharacterCurrencyPtr CharacterCurrency::Create(int32_t dataId, int32_t amount) {
  return std::make_shared<CharacterCurrency>(CharacterCurrency{.dataId = dataId, .amount = amount});
}
CharacterCurrencyPtr CharacterCurrency::Create(const Currency& currency, int32_t amount) {
  return Create(currency.DataId(), amount);
}
Currency* CharacterCurrency::GetCurrency() const { return GameInstance::Currencies().Get(dataId); }

// Amounts of currency are 32 bits wide and use the packed int, unlike the packed short of
// attributes and skills.
void CharacterCurrency::Serialize(ByteWriter& writer) const {
  writer.WritePackedInt(dataId);
  writer.WritePackedInt(amount);
}
void CharacterCurrency::Deserialize(ByteReader& reader) {
  dataId = reader.ReadPackedInt();
  amount = reader.ReadPackedInt();
}

// ---------------------------------------------------------------- weapon sets and queues

void EquipWeapons::Validate() {
  // Each missing hand gets a record of its own, not the shared Empty, because Deserialize writes
  // into it. Hands that have one keep it.
  if (!rightHand) rightHand = std::make_shared<CharacterItem>();
  if (!leftHand) leftHand = std::make_shared<CharacterItem>();
}
// A missing hand is written as the empty item, so there are always two items to read back and this
// const method needn't fill the hand.
void EquipWeapons::Serialize(ByteWriter& writer) const {
  (rightHand ? *rightHand : *CharacterItem::Empty).Serialize(writer);
  (leftHand ? *leftHand : *CharacterItem::Empty).Serialize(writer);
}
void EquipWeapons::Deserialize(ByteReader& reader) {
  // Must come first, as both hands are dereferenced below. The existing records are overwritten in
  // place, so whoever else holds one of them sees the new contents too.
  Validate();
  rightHand->Deserialize(reader);
  leftHand->Deserialize(reader);
}

void CraftingQueueItem::Serialize(ByteWriter& writer) const {
  // An object id is unsigned and has its own packed form; the reader has to use the matching call.
  writer.WritePackedUInt(crafterId);
  writer.WritePackedInt(dataId);
  writer.WritePackedShort(amount);
  writer.Write(craftRemainsDuration);
}
void CraftingQueueItem::Deserialize(ByteReader& reader) {
  crafterId = reader.ReadPackedUInt();
  dataId = reader.ReadPackedInt();
  amount = reader.ReadPackedShort();
  craftRemainsDuration = reader.Read<float>();
}

}  // namespace Kalvora
