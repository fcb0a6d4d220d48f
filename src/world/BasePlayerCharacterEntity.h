// A player's character in the world.
#pragma once

#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

class BasePlayerCharacterEntity : public Described<BasePlayerCharacterEntity, BaseCharacterEntity>, public PlayerCharacterFields {
 public:
  EntityInfo GetInfo() const override;
  int64_t ConnectionId() const { return -1; }

  // ---- quests, on the server: BasePlayerCharacterEntity_Quests.cpp
  void AcceptQuest(int32_t questDataId);
  void AbandonQuest(int32_t questDataId);
  bool CompleteQuest(int32_t questDataId, uint8_t selectedRewardIndex);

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
