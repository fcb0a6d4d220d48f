// The small records of a character: what it has learned and earned, its running cooldowns, its weapon sets. Those with
// a Ptr may be held by several lists; the others are plain values. On the wire each is its fields in the order
// declared.
#pragma once

#include "character/CharacterItem.h"
#include "core/StorageId.h"

namespace Kalvora {

enum class SkillUsageType : uint8_t { Skill, GuildSkill };
enum class HotkeyType : uint8_t { None, Skill, Item };

// Points spent on an attribute.
class CharacterAttribute {
 public:
  int32_t dataId = 0;
  int16_t amount = 0;

  static const CharacterAttributePtr Empty;  // this one and those below: for comparing, never for storing
  static CharacterAttributePtr Create(int32_t dataId, int16_t amount = 0);
  static CharacterAttributePtr Create(const Attribute& attribute, int16_t amount = 0);
  Attribute* GetAttribute() const;

  void Serialize(ByteWriter& writer) const;  // packed int, packed short
  void Deserialize(ByteReader& reader);
};

class CharacterSkill {
 public:
  int32_t dataId = 0;
  int16_t level = 0;

  static const CharacterSkillPtr Empty;
  static CharacterSkillPtr Create(int32_t dataId, int16_t level = 1);
  static CharacterSkillPtr Create(const BaseSkill& skill, int16_t level = 1);
  BaseSkill* GetSkill() const;

  void Serialize(ByteWriter& writer) const;  // packed int, packed short
  void Deserialize(ByteReader& reader);
};

// A cooldown that runs.
class CharacterSkillUsage {
 public:
  SkillUsageType type = SkillUsageType::Skill;
  int32_t dataId = 0;
  float coolDownRemainsDuration = 0;

  static const CharacterSkillUsagePtr Empty;
  static CharacterSkillUsagePtr Create(SkillUsageType type, int32_t dataId);
  BaseSkill* GetSkill() const;
  GuildSkill* GetGuildSkill() const;

  void Use(ICharacterData& character, int16_t level);  // starts it, and takes what the skill costs
  void Update(float deltaTime) { coolDownRemainsDuration -= deltaTime; }
  bool ShouldRemove() const { return coolDownRemainsDuration <= 0; }

  void Serialize(ByteWriter& writer) const;  // byte, packed int, float
  void Deserialize(ByteReader& reader);
};

class CharacterCurrency {
 public:
  int32_t dataId = 0;
  int32_t amount = 0;

  static const CharacterCurrencyPtr Empty;
  static CharacterCurrencyPtr Create(int32_t dataId, int32_t amount = 0);
  static CharacterCurrencyPtr Create(const Currency& currency, int32_t amount = 0);
  Currency* GetCurrency() const;

  void Serialize(ByteWriter& writer) const;  // packed ints
  void Deserialize(ByteReader& reader);
};

class CharacterHotkey {
 public:
  std::string hotkeyId;
  HotkeyType type = HotkeyType::None;
  std::string relateId;  // the skill's Id, or the id of the item in the inventory

  static const CharacterHotkeyPtr Empty;
  auto WireFields() { return std::tie(hotkeyId, type, relateId); }
};

// What is in the two hands. Never without a record in either.
class EquipWeapons {
 public:
  CharacterItemPtr rightHand = std::make_shared<CharacterItem>();
  CharacterItemPtr leftHand = std::make_shared<CharacterItem>();

  void Validate();  // gives a missing hand an empty record

  void Serialize(ByteWriter& writer) const;  // right, then left
  void Deserialize(ByteReader& reader);
};

// An item together with the storage it lies in.
class StorageCharacterItem {
 public:
  StorageType storageType = StorageType::None;
  std::string storageOwnerId;
  CharacterItemPtr characterItem = std::make_shared<CharacterItem>();
  auto WireFields() { return std::tie(storageType, storageOwnerId, characterItem); }
};

// What a workbench still has to make.
struct CraftingQueueItem {
  uint32_t crafterId = 0;  // whose order it is: an object id
  int32_t dataId = 0;      // the formula
  int16_t amount = 0;
  float craftRemainsDuration = 0;

  bool operator==(const CraftingQueueItem&) const = default;
  void Serialize(ByteWriter& writer) const;  // packed uint, packed int, packed short, float
  void Deserialize(ByteReader& reader);
};

}  // namespace Kalvora
