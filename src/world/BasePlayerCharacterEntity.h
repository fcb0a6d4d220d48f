// A player's character in the world.
#pragma once

#include "character/CharacterData.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

class BasePlayerCharacterEntity : public Described<BasePlayerCharacterEntity, BaseCharacterEntity>,
                                  public PlayerCharacterFields {
 public:
  BasePlayerCharacterEntity();
  ~BasePlayerCharacterEntity() override;
  EntityInfo GetInfo() const override;
  int32_t DataId() const override { return dataId.Get(); }
  void SetDataId(int32_t value) override { dataId.Set(value); }
  void NotifyEnemySpotted(BaseCharacterEntity& /*ally*/, BaseCharacterEntity& /*attacker*/) override {
  }  // players decide for themselves

  RecordList<CharacterCurrencyPtr>& Currencies() override { return currencies; }
  const RecordList<CharacterCurrencyPtr>& Currencies() const override { return currencies; }

  engine::SyncField<int32_t> dataId{*this, RELIABLE};
  SyncListCharacterCurrency currencies{*this, {.ownerOnly = true}};

  // For windows: each change, at once.
  ListEvent onCurrenciesOperation;

  // ---- quests, on the server: BasePlayerCharacterEntity_Quests.cpp
  void AcceptQuest(int32_t questDataId);
  void AbandonQuest(int32_t questDataId);
  bool CompleteQuest(int32_t questDataId, uint8_t selectedRewardIndex);
  void OnKillMonster(const BaseMonsterCharacterEntity& monster);  // counts for all quests that ask for it

  // The talk it is having.
  BaseNpcDialog* currentNpcDialog = nullptr;
  Quest* completingQuest = nullptr;
  BaseNpcDialog* npcDialogAfterSelectRewardItem = nullptr;
  void ClearNpcDialogData() { currentNpcDialog = npcDialogAfterSelectRewardItem = nullptr, completingQuest = nullptr; }
  void CallOwnerShowQuestRewardItemSelection(int32_t questDataId);
  void CallOwnerShowNpcRefineItem();
  void CallOwnerShowNpcDismantleItem();
  void CallOwnerShowNpcRepairItem();
};

}  // namespace Kalvora
