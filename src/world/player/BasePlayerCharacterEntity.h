// A player's character in the world: all that a player has and a monster has not. The rules see it as
// IPlayerCharacterData, as they see a record in a file.
//
// What a player does with more than hands is in components of its own: building, crafting, dealing, talking to people.
#pragma once

#include "character/IPlayerCharacterData.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

class ICraftingQueueSource;
class PlayerCharacterBuildingComponent;
class PlayerCharacterCraftingComponent;
class PlayerCharacterDealingComponent;
class PlayerCharacterNpcActionComponent;

class BasePlayerCharacterEntity : public Described<BasePlayerCharacterEntity, BaseCharacterEntity>,
                                  public virtual IPlayerCharacterData {
 public:
  BasePlayerCharacterEntity();
  ~BasePlayerCharacterEntity() override;
  static void Describe(ClassBuilder<BasePlayerCharacterEntity>& entity);

  // ---- set by the designer
  std::vector<PlayerCharacter*> characterDatabases;     // the classes it can be of
  Ref<BasePlayerCharacterController> controllerPrefab;  // steers it for its owner; not set: the game's default one

  PlayerCharacterBuildingComponent& Building() const { return *building_; }
  PlayerCharacterCraftingComponent& Crafting() const { return *crafting_; }
  PlayerCharacterDealingComponent& Dealing() const { return *dealing_; }
  PlayerCharacterNpcActionComponent& NpcAction() const { return *npcAction_; }

  // ---- identity
  EntityInfo GetInfo() const override;
  void PrepareRelatesData() override;
  int32_t IndexOfCharacterDatabase(int32_t classDataId) const;  // -1: not one of its classes
  const std::string& GuildName() const { return TitleB(); }
  void SetGuildName(std::string name) { SetTitleB(std::move(name)); }
  uint8_t userLevel = 0;  // of the account; above 0: a game master
  bool IsWarping() const { return isWarping.Get(); }
  void SetIsWarping(bool warping) { isWarping.Set(warping); }
  bool CanDoActions() const override;  // not in the middle of a trade, or on the way to another map
  void NotifyEnemySpotted(BaseCharacterEntity& /*ally*/, BaseCharacterEntity& /*attacker*/) override {}

  // ---- IPlayerCharacterData
  int32_t DataId() const override { return dataId.Get(); }
  void SetDataId(int32_t value) override { dataId.Set(value); }
  const std::string& UserId() const override { return userId_; }
  void SetUserId(std::string value) override { userId_ = std::move(value); }
  int32_t FactionId() const override { return factionId.Get(); }
  void SetFactionId(int32_t value) override { factionId.Set(value); }
  float StatPoint() const override { return statPoint.Get(); }
  void SetStatPoint(float value) override { statPoint.Set(value); }
  float SkillPoint() const override { return skillPoint.Get(); }
  void SetSkillPoint(float value) override { skillPoint.Set(value); }
  int32_t Gold() const override { return gold.Get(); }
  void SetGold(int32_t value) override { gold.Set(value); }
  int32_t UserGold() const override { return userGold.Get(); }
  void SetUserGold(int32_t value) override { userGold.Set(value); }
  int32_t UserCash() const override { return userCash.Get(); }
  void SetUserCash(int32_t value) override { userCash.Set(value); }
  int32_t PartyId() const override { return partyId.Get(); }
  void SetPartyId(int32_t value) override { partyId.Set(value); }
  int32_t GuildId() const override { return guildId.Get(); }
  void SetGuildId(int32_t value) override { guildId.Set(value); }
  uint8_t GuildRole() const override { return guildRole_; }
  void SetGuildRole(uint8_t value) override { guildRole_ = value; }
  int32_t SharedGuildExp() const override { return sharedGuildExp_; }
  void SetSharedGuildExp(int32_t value) override { sharedGuildExp_ = value; }
  // Where it is, as it will be kept: the network manager decides that.
  const std::string& CurrentMapName() const override;
  void SetCurrentMapName(std::string) override {}
  Vector3 CurrentPosition() const override;
  void SetCurrentPosition(const Vector3& position) override;
  Vector3 CurrentRotation() const override;  // Euler angles
  void SetCurrentRotation(const Vector3& rotation) override;
  const std::string& RespawnMapName() const override { return respawnMapName.Get(); }
  void SetRespawnMapName(std::string value) override { respawnMapName.Set(std::move(value)); }
  Vector3 RespawnPosition() const override { return respawnPosition.Get(); }
  void SetRespawnPosition(const Vector3& value) override { respawnPosition.Set(value); }
  int32_t MountDataId() const override;  // of the mount it drives
  void SetMountDataId(int32_t) override {}
  int64_t LastDeadTime() const override { return lastDeadTime.Get(); }
  void SetLastDeadTime(int64_t value) override { lastDeadTime.Set(value); }
  int64_t UnmuteTime() const override { return unmuteTime.Get(); }
  void SetUnmuteTime(int64_t value) override { unmuteTime.Set(value); }
  int64_t LastUpdate() const override { return lastUpdate_; }
  void SetLastUpdate(int64_t value) override { lastUpdate_ = value; }
  RecordList<CharacterHotkeyPtr>& Hotkeys() override { return hotkeys; }
  const RecordList<CharacterHotkeyPtr>& Hotkeys() const override { return hotkeys; }
  RecordList<CharacterQuestPtr>& Quests() override { return quests; }
  const RecordList<CharacterQuestPtr>& Quests() const override { return quests; }
  RecordList<CharacterCurrencyPtr>& Currencies() override { return currencies; }
  const RecordList<CharacterCurrencyPtr>& Currencies() const override { return currencies; }

  // ---- what its owner's program asks of the server: BasePlayerCharacterEntity_Actions.cpp. False: not asked at all.
  bool CallServerUseItem(int16_t index);  // of what it carries
  bool CallServerUseGuildSkill(int32_t skillDataId);
  bool CallServerEnterWarp(uint32_t objectId);
  bool CallServerOpenStorage(uint32_t objectId, const std::string& password);
  bool CallServerAssignHotkey(const std::string& hotkeyId, HotkeyType type, const std::string& relateId);
  bool AssignItemHotkey(const std::string& hotkeyId, const CharacterItem& characterItem);
  bool AssignSkillHotkey(const std::string& hotkeyId, const BaseSkill& skill);
  bool UnAssignHotkey(const std::string& hotkeyId);
  // Orders to a workbench, or to its own hands: then the source is itself.
  bool CallServerAppendCraftingQueueItem(uint32_t sourceObjectId, int32_t formulaDataId, int16_t amount);
  bool CallServerChangeCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData, int16_t amount);  // 0: none
  bool CallServerCancelCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData);
  bool CallServerChangeQuestTracking(int32_t questDataId, bool isTracking);

  // ---- what happens to it, on the server
  // What it reaches for: none when it can't act now or that is something else. Its player is told when the hands are
  // busy or it is too far.
  template <class T>
  T* FindNear(uint32_t objectId) {
    T* entity = TryFreeHands() ? dynamic_cast<T*>(FindByObjectId(objectId)) : nullptr;
    return entity && IsNear(*entity) ? entity : nullptr;
  }
  void SendGameMessage(UITextKeys message) const;                 // its player reads it
  void ReceiveItems(const std::vector<CharacterItemPtr>& items);  // into its bag, and its player hears of each
  void Killed(const EntityInfo& lastAttacker) override;

  // ---- changes
  Event<int32_t> onDataIdChange, onFactionIdChange;
  Event<float> onStatPointChange, onSkillPointChange;
  Event<int32_t> onGoldChange, onUserGoldChange, onUserCashChange, onPartyIdChange, onGuildIdChange;
  Event<bool> onIsWarpingChange;
  ListEvent onHotkeysOperation, onQuestsOperation, onCurrenciesOperation;
  Event<const std::vector<CharacterItemPtr>&> onStorageItemsChange;

  // ---- quests, on the server: BasePlayerCharacterEntity_Quests.cpp
  void AcceptQuest(int32_t questDataId);
  void AbandonQuest(int32_t questDataId);
  bool CompleteQuest(int32_t questDataId, uint8_t selectedRewardIndex);
  void ChangeQuestTracking(int32_t questDataId, bool isTracking);
  void OnKillMonster(const BaseMonsterCharacterEntity& monster);  // counts for all quests that ask for it

  // ---- what the server tells
  using Self = BasePlayerCharacterEntity;
  static constexpr engine::SyncOptions OWNER_ONLY{.delivery = engine::Delivery::ReliableOrdered, .ownerOnly = true};
  engine::SyncField<int32_t> dataId{*this, &Self::OnDataIdChange, RELIABLE};
  engine::SyncField<int32_t> factionId{*this, &Self::OnFactionIdChange, RELIABLE};
  engine::SyncField<float> statPoint{*this, &Self::OnStatPointChange, OWNER_ONLY};
  engine::SyncField<float> skillPoint{*this, &Self::OnSkillPointChange, OWNER_ONLY};
  engine::SyncField<int32_t> gold{*this, &Self::OnGoldChange, OWNER_ONLY};
  engine::SyncField<int32_t> userGold{*this, &Self::OnUserGoldChange, OWNER_ONLY};
  engine::SyncField<int32_t> userCash{*this, &Self::OnUserCashChange, OWNER_ONLY};
  engine::SyncField<int32_t> partyId{*this, &Self::OnPartyIdChange, RELIABLE};
  engine::SyncField<int32_t> guildId{*this, &Self::OnGuildIdChange, RELIABLE};
  engine::SyncField<std::string> respawnMapName{*this, OWNER_ONLY};
  engine::SyncField<Vector3> respawnPosition{*this, OWNER_ONLY};
  engine::SyncField<int64_t> lastDeadTime{*this, {.ownerOnly = true}};
  engine::SyncField<int64_t> unmuteTime{*this};
  engine::SyncField<bool> isWarping{
      *this, &Self::OnIsWarpingChange, {.delivery = engine::Delivery::Unreliable, .ownerOnly = true}};
  SyncListCharacterHotkey hotkeys{*this, &Self::OnHotkeysOperation, OWNER_ONLY_LIST};
  SyncListCharacterQuest quests{*this, &Self::OnQuestsOperation, OWNER_ONLY_LIST};
  SyncListCharacterCurrency currencies{*this, &Self::OnCurrenciesOperation, OWNER_ONLY_LIST};

 protected:
  void InitialRequiredComponents() override;
  void EntityAwake() override;
  void EntityUpdate() override;
  void EntityOnDestroy() override;
  void EntityOnSetOwnerClient() override;
  void SetupNetElements() override;
  void OnSetup() override;

  virtual void OnDataIdChange(bool isInitial, const int32_t& value);
  virtual void OnFactionIdChange(bool, const int32_t& value) { onFactionIdChange.Raise(value); }
  virtual void OnStatPointChange(bool, const float& value) { onStatPointChange.Raise(value); }
  virtual void OnSkillPointChange(bool, const float& value) { onSkillPointChange.Raise(value); }
  virtual void OnGoldChange(bool, const int32_t& value) { onGoldChange.Raise(value); }
  virtual void OnUserGoldChange(bool, const int32_t& value) { onUserGoldChange.Raise(value); }
  virtual void OnUserCashChange(bool, const int32_t& value) { onUserCashChange.Raise(value); }
  virtual void OnPartyIdChange(bool, const int32_t& value) { onPartyIdChange.Raise(value); }
  virtual void OnGuildIdChange(bool, const int32_t& value) { onGuildIdChange.Raise(value); }
  virtual void OnIsWarpingChange(bool, const bool& value) { onIsWarpingChange.Raise(value); }
  virtual void OnHotkeysOperation(engine::ListOperation operation, int index) {
    onHotkeysOperation.Raise(operation, index);
  }
  virtual void OnQuestsOperation(engine::ListOperation operation, int index) {
    onQuestsOperation.Raise(operation, index);
  }
  virtual void OnCurrenciesOperation(engine::ListOperation operation, int index) {
    onCurrenciesOperation.Raise(operation, index);
  }
  virtual void OnStorageItemsChange(bool, const std::vector<CharacterItemPtr>& items) {
    onStorageItemsChange.Raise(items);
  }

  // ---- answering its owner, on the server
  virtual void ServerUseItem(int16_t index);
  virtual void ServerUseGuildSkill(int32_t skillDataId);
  virtual void ServerEnterWarp(uint32_t objectId);
  virtual void ServerOpenStorage(uint32_t objectId, const std::string& password);
  virtual void ServerAssignHotkey(const std::string& hotkeyId, HotkeyType type, const std::string& relateId);
  virtual void ServerAppendCraftingQueueItem(uint32_t sourceObjectId, int32_t formulaDataId, int16_t amount);
  virtual void ServerChangeCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData, int16_t amount);
  virtual void ServerCancelCraftingQueueItem(uint32_t sourceObjectId, int32_t indexOfData);
  virtual void ServerChangeQuestTracking(int32_t questDataId, bool isTracking) {
    ChangeQuestTracking(questDataId, isTracking);
  }

 private:
  bool IsNear(const BaseGameEntity& entity) const;
  bool ValidateRequestUseItem(int16_t index);
  bool MayUseItem(int16_t index) const;
  UITextKeys UseGuildSkill(int32_t skillDataId);
  ICraftingQueueSource* FindCraftingQueueSource(uint32_t objectId);  // that it can reach
  void LoseExp();
  void LoseItems(const EntityInfo& lastAttacker);
  void InstantiateObjects(const std::vector<Ref<GameObject>>& templates);

  PlayerCharacterBuildingComponent* building_ = nullptr;
  PlayerCharacterCraftingComponent* crafting_ = nullptr;
  PlayerCharacterDealingComponent* dealing_ = nullptr;
  PlayerCharacterNpcActionComponent* npcAction_ = nullptr;
  std::string userId_;
  uint8_t guildRole_ = 0;
  int32_t sharedGuildExp_ = 0;  // percent
  int64_t lastUpdate_ = 0;      // Unix seconds
};

}  // namespace Kalvora
