/*
 * Carries out what the player chose in a dialog and settles which one comes next. GoToNextDialog
 * clears the character's dialog data, checks the dialog and passes the menu index to the handler
 * for its type, which acts at once and returns the next dialog or null. That result is checked in
 * turn before it becomes currentNpcDialog. An index without a meaning ends the talk, except in a
 * Normal dialog, which stays open.
 */
#include "core/GameInstance.h"
#include "core/StorageId.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/MapInfo.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerStorages.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// Each does what was chosen and tells where it leads; nowhere ends the talk.

static BaseNpcDialog* ChooseMenu(NpcDialog& dialog, BasePlayerCharacterEntity& character, uint8_t menuIndex) {
  // With two menus, an index of 2 or more leaves the player at this same dialog.
  if (menuIndex >= dialog.menus.size()) return &dialog;
  const NpcDialogMenu& menu = dialog.menus[menuIndex];
  // The conditions are tested again here because the window only hides menus, and the player's
  // state may have changed since they were drawn.
  return menu.isCloseMenu || !menu.IsPassConditions(character) ? nullptr : menu.dialog;
}

static BaseNpcDialog* ChooseInQuest(const NpcDialog& dialog, BasePlayerCharacterEntity& character, uint8_t menuIndex) {
  // GoToNextDialog has run ValidateDialog, so a quest is set.
  Quest& quest = *dialog.quest;
  switch (menuIndex) {
    case NpcDialog::QUEST_ACCEPT_MENU_INDEX:
      // A menu that leads to this dialog has checked it, but a conversation may begin with this dialog.
      if (!quest.CanReceiveQuest(character)) return nullptr;
      character.AcceptQuest(quest.DataId());
      return dialog.questAcceptedDialog;
    case NpcDialog::QUEST_DECLINE_MENU_INDEX:
      return dialog.questDeclinedDialog;
    case NpcDialog::QUEST_ABANDON_MENU_INDEX:
      character.AbandonQuest(quest.DataId());
      return dialog.questAbandonedDialog;
    case NpcDialog::QUEST_COMPLETE_MENU_INDEX:
      // With no reward to choose, the quest is completed at once with index 0; if that fails, the
      // talk ends.
      if (quest.selectableRewardItems.empty())
        return character.CompleteQuest(quest.DataId(), 0) ? dialog.questCompletedDialog : nullptr;
      // With rewards to choose from, nothing is completed yet. The player is asked to pick, the
      // quest and the dialog to follow are kept on the NPC component, and null ends this dialog
      // meanwhile.
      character.NpcAction().CallOwnerShowQuestRewardItemSelection(quest.DataId());
      character.NpcAction().completingQuest = &quest;
      character.NpcAction().npcDialogAfterSelectRewardItem =
          BaseNpcDialog::GetValidatedDialogOrNull(dialog.questCompletedDialog, character);
      return nullptr;
    default:
      return nullptr;
  }
}

static BaseNpcDialog* Craft(const NpcDialog& dialog, BasePlayerCharacterEntity& character) {
  // CanCraft fills this in when it says no. Only the overwhelming case has its own dialog; all
  // other refusals share one.
  UITextKeys refusal = UITextKeys::NONE;
  if (dialog.itemCraft.CanCraft(character, refusal)) {
    dialog.itemCraft.CraftItem(character);
    return dialog.craftDoneDialog;
  }
  return refusal == UITextKeys::UI_ERROR_WILL_OVERWHELMING ? dialog.craftItemWillOverwhelmingDialog
                                                           : dialog.craftNotMeetRequirementsDialog;
}

// Only a guild storage that cannot be opened is reported to the player; for a player storage
// nothing is said.
static void OpenStorage(BasePlayerCharacterEntity& character, StorageType type) {
  IServerStorageHandlers* storages = GameInstance::ServerStorageHandlers();
  StorageId storageId;
  if (storages && ServerStorageHandlersExtensions::GetStorageId(character, type, 0, storageId))
    storages->OpenStorage(character.ConnectionId(), character, storageId);
  else if (type == StorageType::Guild) character.SendGameMessage(UITextKeys::UI_ERROR_NOT_JOINED_GUILD);
}

// Only crafting and saving the respawn point lead to another dialog. The other types act, by
// opening something or warping, and fall through to null, which ends the talk. A shop has nothing
// to confirm and ends too.
static BaseNpcDialog* Confirm(const NpcDialog& dialog, BasePlayerCharacterEntity& character) {
  switch (dialog.type) {
    case NpcDialogType::CraftItem:
      return Craft(dialog, character);
    case NpcDialogType::SaveRespawnPoint:
      character.SetRespawnMapName(dialog.saveRespawnMap->Id());
      character.SetRespawnPosition(dialog.saveRespawnPosition);
      return dialog.saveRespawnConfirmDialog;
    case NpcDialogType::Warp:
      // Without a manager nobody is moved, but the talk still ends.
      if (BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton())
        manager->WarpCharacter(dialog.warpPortalType, character, dialog.warpMap->Id(), dialog.warpPosition,
                               dialog.warpOverrideRotation, dialog.warpRotation);
      break;
    case NpcDialogType::RefineItem:
      character.NpcAction().CallOwnerShowNpcRefineItem();
      break;
    case NpcDialogType::DismantleItem:
      character.NpcAction().CallOwnerShowNpcDismantleItem();
      break;
    case NpcDialogType::RepairItem:
      character.NpcAction().CallOwnerShowNpcRepairItem();
      break;
    case NpcDialogType::PlayerStorage:
      OpenStorage(character, StorageType::Player);
      break;
    case NpcDialogType::GuildStorage:
      OpenStorage(character, StorageType::Guild);
      break;
    default:
      break;
  }
  return nullptr;
}

// Changes nothing on the character. A lead left unset is null and ends the talk.
static BaseNpcDialog* Cancel(const NpcDialog& dialog) {
  switch (dialog.type) {
    case NpcDialogType::CraftItem:
      return dialog.craftCancelDialog;
    case NpcDialogType::SaveRespawnPoint:
      return dialog.saveRespawnCancelDialog;
    case NpcDialogType::Warp:
      return dialog.warpCancelDialog;
    case NpcDialogType::RefineItem:
      return dialog.refineItemCancelDialog;
    case NpcDialogType::DismantleItem:
      return dialog.dismantleItemCancelDialog;
    case NpcDialogType::RepairItem:
      return dialog.repairItemCancelDialog;
    case NpcDialogType::PlayerStorage:
    case NpcDialogType::GuildStorage:
      return dialog.storageCancelDialog;
    default:
      return nullptr;
  }
}

void NpcDialog::GoToNextDialog(BasePlayerCharacterEntity& character, uint8_t menuIndex) {
  // Clearing comes first so that it cannot undo what a handler stores later, such as
  // completingQuest.
  character.NpcAction().ClearNpcDialogData();
  if (!ValidateDialog(character)) return;
  BaseNpcDialog* next = nullptr;
  // The same index means different things by type: 1 is the second menu in a Normal dialog,
  // decline in a quest, and cancel elsewhere.
  if (type == NpcDialogType::Normal) next = ChooseMenu(*this, character, menuIndex);
  else if (type == NpcDialogType::Quest) next = ChooseInQuest(*this, character, menuIndex);
  else if (menuIndex == CONFIRM_MENU_INDEX) next = Confirm(*this, character);
  else if (menuIndex == CANCEL_MENU_INDEX) next = Cancel(*this);
  character.NpcAction().currentNpcDialog = GetValidatedDialogOrNull(next, character);
}

}  // namespace Kalvora
