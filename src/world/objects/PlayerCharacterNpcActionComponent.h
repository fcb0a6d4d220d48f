// A player's dialogs with NPCs. The server knows the current dialog; the client is told by number which one to show.
#pragma once

#include "engine/object/Event.h"
#include "entities/EntityComponent.h"

namespace Kalvora {

class NpcDialog;

class PlayerCharacterNpcActionComponent
    : public Described<PlayerCharacterNpcActionComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  static void Describe(ClassBuilder<PlayerCharacterNpcActionComponent>& talk);

  // ---- on the server
  BaseNpcDialog* currentNpcDialog = nullptr;                // none: not talking
  Quest* completingQuest = nullptr;                         // waits for the player to choose a reward
  BaseNpcDialog* npcDialogAfterSelectRewardItem = nullptr;  // and this for the quest
  void ClearNpcDialogData();
  // Whether the player is at a shop. The dialog is the current one, whatever its type.
  bool AccessingNpcShopDialog(NpcDialog*& dialog) const;

  // ---- for the player's own program, which shows it
  bool HasEndedTalk() const { return hasEndedTalk_; }  // the player has, since an NPC last spoke
  Ref<NpcEntity> person;                               // the last NPC spoken to
  Event<int32_t> onShowNpcDialog;                      // 0: hide it
  Event<int32_t> onShowQuestRewardItemSelection;       // of this quest
  Event<> onShowNpcRefineItem, onShowNpcDismantleItem, onShowNpcRepairItem;

  // ---- what the player asks for. Each answers whether it was sent; a dead player can only end the talk.
  bool CallServerNpcActivate(uint32_t objectId);
  bool CallServerSelectNpcDialogMenu(uint8_t menuIndex);
  bool CallServerHideNpcDialog();  // sent once for each talk: it is called in each frame of walking
  bool CallServerBuyNpcItem(int16_t itemIndex, int16_t amount);
  bool CallServerSelectQuestRewardItem(uint8_t rewardIndex);

  // ---- what the server shows the player
  bool CallOwnerShowNpcDialog(int32_t npcDialogDataId);  // 0: nothing any more
  bool CallOwnerShowQuestRewardItemSelection(int32_t questDataId);
  bool CallOwnerShowNpcRefineItem();
  bool CallOwnerShowNpcDismantleItem();
  bool CallOwnerShowNpcRepairItem();

 protected:
  virtual void ServerNpcActivate(uint32_t objectId);
  virtual void ServerSelectNpcDialogMenu(uint8_t menuIndex);
  virtual void ServerHideNpcDialog();
  virtual void ServerBuyNpcItem(int16_t itemIndex, int16_t amount);
  virtual void ServerSelectQuestRewardItem(uint8_t rewardIndex);
  virtual void TargetShowNpcDialog(int32_t npcDialogDataId);
  virtual void TargetShowQuestRewardItemSelection(int32_t questDataId);
  virtual void TargetShowNpcRefineItem();
  virtual void TargetShowNpcDismantleItem();
  virtual void TargetShowNpcRepairItem();

 private:
  void DoTalkTasks(const NpcEntity& npc);
  void ShowCurrentNpcDialog();
  bool hasEndedTalk_ = false;  // on the client: the server was told so
};

}  // namespace Kalvora
