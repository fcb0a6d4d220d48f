// A character as all rules see it, whether it is a record in a file or stands in the world: the same rule runs on both.
// Only assigning a list's entry publishes a change of it; changing a record in place does not.
#pragma once

#include "character/CharacterRecords.h"
#include "core/Names.h"
#include "engine/object/Object.h"

namespace Kalvora {

class ICharacterData {
 public:
  ICharacterData() = default;
  ICharacterData(const ICharacterData&) = delete;  // PlayerCharacterDataExtension::CloneTo copies
  virtual ~ICharacterData() = default;

  virtual const std::string& Id() const = 0;
  virtual void SetId(std::string id) = 0;
  virtual int32_t DataId() const = 0;  // its class
  virtual void SetDataId(int32_t dataId) = 0;
  virtual int32_t EntityId() const = 0;  // the template it is made from
  virtual void SetEntityId(int32_t entityId) = 0;
  virtual const std::string& CharacterName() const = 0;
  virtual void SetCharacterName(std::string name) = 0;
  virtual const std::string& Title() const = 0;
  virtual void SetTitle(std::string title) = 0;
  virtual int16_t Level() const = 0;
  virtual void SetLevel(int16_t level) = 0;
  virtual int32_t Exp() const = 0;
  virtual void SetExp(int32_t exp) = 0;
  virtual int32_t CurrentHp() const = 0;
  virtual void SetCurrentHp(int32_t hp) = 0;
  virtual int32_t CurrentMp() const = 0;
  virtual void SetCurrentMp(int32_t mp) = 0;
  virtual int32_t CurrentStamina() const = 0;
  virtual void SetCurrentStamina(int32_t stamina) = 0;
  virtual int32_t CurrentFood() const = 0;
  virtual void SetCurrentFood(int32_t food) = 0;
  virtual int32_t CurrentWater() const = 0;
  virtual void SetCurrentWater(int32_t water) = 0;

  virtual uint8_t EquipWeaponSet() const = 0;  // which weapon set is in the hands
  virtual void SetEquipWeaponSet(uint8_t index) = 0;
  virtual EquipWeaponsPtr EquipWeapons() const = 0;  // that set; to change it, change a hand and assign it back
  virtual void SetEquipWeapons(EquipWeaponsPtr weapons) = 0;

  virtual RecordList<EquipWeaponsPtr>& SelectableWeaponSets() = 0;
  virtual const RecordList<EquipWeaponsPtr>& SelectableWeaponSets() const = 0;
  virtual RecordList<CharacterAttributePtr>& Attributes() = 0;
  virtual const RecordList<CharacterAttributePtr>& Attributes() const = 0;
  virtual RecordList<CharacterSkillPtr>& Skills() = 0;
  virtual const RecordList<CharacterSkillPtr>& Skills() const = 0;
  virtual RecordList<CharacterSkillUsagePtr>& SkillUsages() = 0;
  virtual const RecordList<CharacterSkillUsagePtr>& SkillUsages() const = 0;
  virtual RecordList<CharacterBuffPtr>& Buffs() = 0;
  virtual const RecordList<CharacterBuffPtr>& Buffs() const = 0;
  virtual CharacterItemList& EquipItems() = 0;  // worn
  virtual const CharacterItemList& EquipItems() const = 0;
  virtual CharacterItemList& NonEquipItems() = 0;  // carried
  virtual const CharacterItemList& NonEquipItems() const = 0;
  virtual RecordList<CharacterSummonPtr>& Summons() = 0;
  virtual const RecordList<CharacterSummonPtr>& Summons() const = 0;

 private:
  friend class CharacterDataCacheManager;
  mutable std::shared_ptr<CharacterDataCache> dataCache_;  // its totals, which end with it
};

}  // namespace Kalvora

// Code that keeps a character, record or entity, holds a CharacterRef.
template <>
class engine::Ref<Kalvora::ICharacterData>;
template <>
class engine::Ref<Kalvora::IPlayerCharacterData>;
