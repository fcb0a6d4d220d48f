// Characters as plain records: for windows, messages and save files. A change of anything that counts for the totals
// marks them to be worked out anew.
#pragma once

#include "character/ICharacterData.h"
#include "character/IPlayerCharacterData.h"

namespace Kalvora {

// A list whose every change counts for the totals of its character.
template <class T>
class CountedList : public RecordList<T> {
 public:
  explicit CountedList(const std::function<void()>& changed) : changed_(changed) {}

 protected:
  void Changed(engine::ListOperation, int) override { changed_(); }

 private:
  const std::function<void()>& changed_;
};

class CharacterData : public virtual ICharacterData, public std::enable_shared_from_this<CharacterData> {
 public:
  CharacterData();

  const std::string& Id() const override { return id_; }
  void SetId(std::string value) override { id_ = std::move(value); }
  int32_t DataId() const override { return dataId_; }
  void SetDataId(int32_t value) override { dataId_ = value, MarkChanged(); }
  int32_t EntityId() const override { return entityId_; }
  void SetEntityId(int32_t value) override { entityId_ = value, MarkChanged(); }
  const std::string& CharacterName() const override { return name_; }
  void SetCharacterName(std::string value) override { name_ = std::move(value); }
  const std::string& Title() const override { return name_; }
  void SetTitle(std::string value) override { name_ = std::move(value); }
  int16_t Level() const override { return level_; }
  void SetLevel(int16_t value) override { level_ = value, MarkChanged(); }
  int32_t Exp() const override { return exp_; }
  void SetExp(int32_t value) override { exp_ = value; }
  int32_t CurrentHp() const override { return hp_; }
  void SetCurrentHp(int32_t value) override { hp_ = value; }
  int32_t CurrentMp() const override { return mp_; }
  void SetCurrentMp(int32_t value) override { mp_ = value; }
  int32_t CurrentStamina() const override { return stamina_; }
  void SetCurrentStamina(int32_t value) override { stamina_ = value; }
  int32_t CurrentFood() const override { return food_; }
  void SetCurrentFood(int32_t value) override { food_ = value; }
  int32_t CurrentWater() const override { return water_; }
  void SetCurrentWater(int32_t value) override { water_ = value; }
  uint8_t EquipWeaponSet() const override { return weaponSet_; }
  void SetEquipWeaponSet(uint8_t value) override { weaponSet_ = value, MarkChanged(); }
  EquipWeaponsPtr EquipWeapons() const override;
  void SetEquipWeapons(EquipWeaponsPtr weapons) override;

  RecordList<EquipWeaponsPtr>& SelectableWeaponSets() override { return weaponSets_; }
  const RecordList<EquipWeaponsPtr>& SelectableWeaponSets() const override { return weaponSets_; }
  RecordList<CharacterAttributePtr>& Attributes() override { return attributes_; }
  const RecordList<CharacterAttributePtr>& Attributes() const override { return attributes_; }
  RecordList<CharacterSkillPtr>& Skills() override { return skills_; }
  const RecordList<CharacterSkillPtr>& Skills() const override { return skills_; }
  RecordList<CharacterSkillUsagePtr>& SkillUsages() override { return skillUsages_; }
  const RecordList<CharacterSkillUsagePtr>& SkillUsages() const override { return skillUsages_; }
  RecordList<CharacterBuffPtr>& Buffs() override { return buffs_; }
  const RecordList<CharacterBuffPtr>& Buffs() const override { return buffs_; }
  RecordList<CharacterItemPtr>& EquipItems() override { return equipItems_; }
  const RecordList<CharacterItemPtr>& EquipItems() const override { return equipItems_; }
  RecordList<CharacterItemPtr>& NonEquipItems() override { return nonEquipItems_; }
  const RecordList<CharacterItemPtr>& NonEquipItems() const override { return nonEquipItems_; }
  RecordList<CharacterSummonPtr>& Summons() override { return summons_; }
  const RecordList<CharacterSummonPtr>& Summons() const override { return summons_; }

 protected:
  void MarkChanged() const;  // its totals

 private:
  std::string id_;
  int32_t dataId_ = 0;
  int32_t entityId_ = 0;
  std::string name_;
  int16_t level_ = 0;
  int32_t exp_ = 0;
  int32_t hp_ = 0;
  int32_t mp_ = 0;
  int32_t stamina_ = 0;
  int32_t food_ = 0;
  int32_t water_ = 0;
  uint8_t weaponSet_ = 0;
  std::function<void()> changed_;
  CountedList<EquipWeaponsPtr> weaponSets_{changed_};
  CountedList<CharacterAttributePtr> attributes_{changed_};
  CountedList<CharacterSkillPtr> skills_{changed_};
  RecordList<CharacterSkillUsagePtr> skillUsages_;  // cooldowns never count
  CountedList<CharacterBuffPtr> buffs_{changed_};
  CountedList<CharacterItemPtr> equipItems_{changed_};
  CountedList<CharacterItemPtr> nonEquipItems_{changed_};
  CountedList<CharacterSummonPtr> summons_{changed_};
};

// What a player's record adds. Apart, so that a record and an entity can both be put together with it.
class PlayerCharacterFields : public virtual IPlayerCharacterData {
 public:
  const std::string& UserId() const override { return userId_; }
  void SetUserId(std::string value) override { userId_ = std::move(value); }
  int32_t FactionId() const override { return factionId_; }
  void SetFactionId(int32_t value) override { factionId_ = value; }
  float StatPoint() const override { return statPoint_; }
  void SetStatPoint(float value) override { statPoint_ = value; }
  float SkillPoint() const override { return skillPoint_; }
  void SetSkillPoint(float value) override { skillPoint_ = value; }
  int32_t Gold() const override { return gold_; }
  void SetGold(int32_t value) override { gold_ = value; }
  int32_t UserGold() const override { return userGold_; }
  void SetUserGold(int32_t value) override { userGold_ = value; }
  int32_t UserCash() const override { return userCash_; }
  void SetUserCash(int32_t value) override { userCash_ = value; }
  int32_t PartyId() const override { return partyId_; }
  void SetPartyId(int32_t value) override { partyId_ = value; }
  int32_t GuildId() const override { return guildId_; }
  void SetGuildId(int32_t value) override { guildId_ = value; }
  uint8_t GuildRole() const override { return guildRole_; }
  void SetGuildRole(uint8_t value) override { guildRole_ = value; }
  int32_t SharedGuildExp() const override { return sharedGuildExp_; }
  void SetSharedGuildExp(int32_t value) override { sharedGuildExp_ = value; }
  const std::string& CurrentMapName() const override { return currentMapName_; }
  void SetCurrentMapName(std::string value) override { currentMapName_ = std::move(value); }
  Vector3 CurrentPosition() const override { return currentPosition_; }
  void SetCurrentPosition(const Vector3& value) override { currentPosition_ = value; }
  Vector3 CurrentRotation() const override { return currentRotation_; }
  void SetCurrentRotation(const Vector3& value) override { currentRotation_ = value; }
  const std::string& RespawnMapName() const override { return respawnMapName_; }
  void SetRespawnMapName(std::string value) override { respawnMapName_ = std::move(value); }
  Vector3 RespawnPosition() const override { return respawnPosition_; }
  void SetRespawnPosition(const Vector3& value) override { respawnPosition_ = value; }
  int32_t MountDataId() const override { return mountDataId_; }
  void SetMountDataId(int32_t value) override { mountDataId_ = value; }
  int64_t LastDeadTime() const override { return lastDeadTime_; }
  void SetLastDeadTime(int64_t value) override { lastDeadTime_ = value; }
  int64_t UnmuteTime() const override { return unmuteTime_; }
  void SetUnmuteTime(int64_t value) override { unmuteTime_ = value; }
  int64_t LastUpdate() const override { return lastUpdate_; }
  void SetLastUpdate(int64_t value) override { lastUpdate_ = value; }

  RecordList<CharacterHotkeyPtr>& Hotkeys() override { return hotkeys_; }
  const RecordList<CharacterHotkeyPtr>& Hotkeys() const override { return hotkeys_; }
  RecordList<CharacterQuestPtr>& Quests() override { return quests_; }
  const RecordList<CharacterQuestPtr>& Quests() const override { return quests_; }
  RecordList<CharacterCurrencyPtr>& Currencies() override { return currencies_; }
  const RecordList<CharacterCurrencyPtr>& Currencies() const override { return currencies_; }

 private:
  std::string userId_;
  int32_t factionId_ = 0;
  float statPoint_ = 0;
  float skillPoint_ = 0;
  int32_t gold_ = 0;
  int32_t userGold_ = 0;
  int32_t userCash_ = 0;
  int32_t partyId_ = 0;
  int32_t guildId_ = 0;
  uint8_t guildRole_ = 0;
  int32_t sharedGuildExp_ = 0;
  std::string currentMapName_;
  Vector3 currentPosition_;
  Vector3 currentRotation_;
  std::string respawnMapName_;
  Vector3 respawnPosition_;
  int32_t mountDataId_ = 0;
  int64_t lastDeadTime_ = 0;
  int64_t unmuteTime_ = 0;
  int64_t lastUpdate_ = 0;
  RecordList<CharacterHotkeyPtr> hotkeys_;
  RecordList<CharacterQuestPtr> quests_;
  RecordList<CharacterCurrencyPtr> currencies_;
};

class PlayerCharacterData : public CharacterData, public PlayerCharacterFields {
 public:
  void Serialize(ByteWriter& writer) const;  // everything, in the whole-character format
  void Deserialize(ByteReader& reader);
};

}  // namespace Kalvora
