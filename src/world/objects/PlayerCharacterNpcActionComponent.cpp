/*
 * Runs a player's talk with an NPC as a conversation between the owner's client and the server.
 * CallServer methods send requests, the matching Server methods check them against
 * currentNpcDialog and change it, and CallOwner methods send the outcome back, where Target
 * methods raise events for the interface. Dialogs and quests travel as data ids, with 0 for no
 * dialog. A quest with selectable rewards interrupts the talk: it waits in completingQuest until
 * the player chooses.
 */
#include "world/objects/PlayerCharacterNpcActionComponent.h"

#include <algorithm>
#include <utility>

#include "character/BaseGameplayRule.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "world/objects/NpcEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::From;
using engine::To;
using Talk = PlayerCharacterNpcActionComponent;

static const engine::Register<PlayerCharacterNpcActionComponent> registered;

void PlayerCharacterNpcActionComponent::Describe(ClassBuilder<PlayerCharacterNpcActionComponent>& talk) {
  talk.Receives<&Talk::ServerNpcActivate, &Talk::ServerSelectNpcDialogMenu, &Talk::ServerHideNpcDialog,
                &Talk::ServerBuyNpcItem, &Talk::ServerSelectQuestRewardItem>(To::Server, From::OwnerClient)
      .Receives<&Talk::TargetShowNpcDialog, &Talk::TargetShowQuestRewardItemSelection, &Talk::TargetShowNpcRefineItem,
                &Talk::TargetShowNpcDismantleItem, &Talk::TargetShowNpcRepairItem>(To::One, From::Server);
}

// ---------------------------------------------------------------- the talk, on the server

void PlayerCharacterNpcActionComponent::ClearNpcDialogData() {
  currentNpcDialog = npcDialogAfterSelectRewardItem = nullptr;
  completingQuest = nullptr;
}

bool PlayerCharacterNpcActionComponent::AccessingNpcShopDialog(NpcDialog*& dialog) const {
  // The output is written even when the answer is false: null for a dead player, or the current
  // dialog of another type. Callers must look at the result before they treat it as a shop.
  dialog = Entity()->IsDead() ? nullptr : engine::Cast<NpcDialog>(currentNpcDialog);
  return dialog && dialog->type == NpcDialogType::Shop;
}

void PlayerCharacterNpcActionComponent::ShowCurrentNpcDialog() {
  CallOwnerShowNpcDialog(currentNpcDialog ? currentNpcDialog->DataId() : 0);
}

void PlayerCharacterNpcActionComponent::ServerNpcActivate(uint32_t objectId) {
  // If no such NPC is near, nothing changes and an earlier dialog stays current.
  const auto* npc = Entity()->FindNear<NpcEntity>(objectId);
  if (!npc) return;
  currentNpcDialog = npc->StartDialog();
  // Runs after the start dialog is set, because it may replace that dialog or clear it. Cleared
  // means that nothing more is sent, not even a 0 after a reward selection.
  DoTalkTasks(*npc);
  if (currentNpcDialog) ShowCurrentNpcDialog();
}

// Does the quest tasks that send the player to this NPC. What it says for them goes before its other dialogs.
void PlayerCharacterNpcActionComponent::DoTalkTasks(const NpcEntity& npc) {
  BasePlayerCharacterEntity& character = *Entity();
  for (int i = 0; i < character.Quests().Count(); ++i) {
    const CharacterQuestPtr record = character.Quests()[i];
    Quest* quest = record->isComplete ? nullptr : record->GetQuest();
    int32_t task = -1;
    bool completeAfterTalked = false;
    BaseNpcDialog* said = nullptr;
    if (!quest || !quest->HaveToTalkToNpc(character, npc, task, said, completeAfterTalked)) continue;
    // When several quests have something to say, the later record in the list replaces the words
    // of the earlier one.
    if (said) currentNpcDialog = said;
    // Talking again must not list the same task twice.
    if (std::ranges::count(record->completedTasks, task) == 0) record->completedTasks.push_back(task);
    character.Quests().Set(i, record);
    // A quest that does not end with this talk, or has other tasks open, leaves the loop free to
    // go on to the next record.
    if (!completeAfterTalked || !record->IsAllTasksDone(character)) continue;

    // The quest is not completed yet. The dialog is put aside with it, and
    // ServerSelectQuestRewardItem picks both up.
    if (!quest->selectableRewardItems.empty()) {
      CallOwnerShowQuestRewardItemSelection(quest->DataId());
      currentNpcDialog = nullptr;
      completingQuest = quest;
      npcDialogAfterSelectRewardItem = said;
    } else if (!character.CompleteQuest(quest->DataId(), 0)) {
      // Completion failed, so the NPC's words for it must not be shown.
      currentNpcDialog = nullptr;
    }
    // One talk tries to complete at most one quest; later records wait until the NPC is activated
    // again.
    return;
  }
}

void PlayerCharacterNpcActionComponent::ServerSelectNpcDialogMenu(uint8_t menuIndex) {
  if (!currentNpcDialog) return;
  currentNpcDialog->GoToNextDialog(*Entity(), menuIndex);
  ShowCurrentNpcDialog();
}

void PlayerCharacterNpcActionComponent::ServerHideNpcDialog() {
  // Cleared before the call below, so that the id sent is 0 and the client hides the dialog.
  ClearNpcDialogData();
  ShowCurrentNpcDialog();
}

void PlayerCharacterNpcActionComponent::ServerSelectQuestRewardItem(uint8_t rewardIndex) {
  // If completion fails, completingQuest is kept and the player can choose again.
  if (!completingQuest || !Entity()->CompleteQuest(completingQuest->DataId(), rewardIndex)) return;
  currentNpcDialog = npcDialogAfterSelectRewardItem;
  ShowCurrentNpcDialog();
  completingQuest = nullptr;
  npcDialogAfterSelectRewardItem = nullptr;
}

void PlayerCharacterNpcActionComponent::ServerBuyNpcItem(int16_t itemIndex, int16_t amount) {
  NpcDialog* shop = nullptr;
  // Negative indexes must be turned away before the cast below, which would make them huge. The
  // shop check also ensures that the goods come from the dialog the server holds as current.
  if (!AccessingNpcShopDialog(shop) || amount < 1 || itemIndex < 0) return;
  if (static_cast<size_t>(itemIndex) >= shop->sellItems.size()) return;
  const NpcSellItem& bought = shop->sellItems[static_cast<size_t>(itemIndex)];
  if (!bought.item) return;
  BasePlayerCharacterEntity& character = *Entity();
  BaseGameplayRule& rule = *GameInstance::Singleton()->gameplayRule;
  if (!rule.CurrenciesEnoughToBuyItem(character, bought, amount))
    return character.SendGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  constexpr int32_t MAX_STACKS = 1000;  // at once: where slots have no limit, all others would wait for them
  // With a stack size of 20 the limit is 20000 pieces; a stack size of 0 counts as 1 and gives
  // 1000. From 33 on, the limit of 33000 lies beyond what an int16_t amount can hold.
  if (amount > MAX_STACKS * std::max<int32_t>(1, bought.item->MaxStack()))
    return character.SendGameMessage(UITextKeys::UI_ERROR_NOT_ALLOWED);
  // Checked before any currency is taken, so a refused purchase costs nothing.
  if (CharacterDataExtension::IncreasingItemsWillOverwhelming(character, bought.item->DataId(), amount))
    return character.SendGameMessage(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  rule.DecreaseCurrenciesWhenBuyItem(character, bought, amount);
  character.ReceiveItems({CharacterItem::Create(*bought.item, 1, amount)});
}

// ---------------------------------------------------------------- what the player's program shows

void PlayerCharacterNpcActionComponent::TargetShowNpcDialog(int32_t npcDialogDataId) {
  // A real dialog means that the NPC has spoken again, so the next end of the talk has to be sent
  // once more. A 0 leaves the flag as it is.
  if (npcDialogDataId != 0) hasEndedTalk_ = false;
  onShowNpcDialog.Raise(npcDialogDataId);
}
void PlayerCharacterNpcActionComponent::TargetShowQuestRewardItemSelection(int32_t questDataId) {
  if (hasEndedTalk_) return;  // the server has forgotten the quest, or is about to
  onShowNpcDialog.Raise(0);
  onShowQuestRewardItemSelection.Raise(questDataId);
}
void PlayerCharacterNpcActionComponent::TargetShowNpcRefineItem() {
  // The dialog is hidden before the refine window is announced; the next two methods keep the same
  // order.
  onShowNpcDialog.Raise(0);
  onShowNpcRefineItem.Raise();
}
void PlayerCharacterNpcActionComponent::TargetShowNpcDismantleItem() {
  onShowNpcDialog.Raise(0);
  onShowNpcDismantleItem.Raise();
}
void PlayerCharacterNpcActionComponent::TargetShowNpcRepairItem() {
  onShowNpcDialog.Raise(0);
  onShowNpcRepairItem.Raise();
}

// ---------------------------------------------------------------- what is sent

bool PlayerCharacterNpcActionComponent::CallServerNpcActivate(uint32_t objectId) {
  person = engine::Cast<NpcEntity>(Entity()->FindByObjectId(objectId));
  // Reset even if the request is not sent, so a later CallServerHideNpcDialog gets through again.
  hasEndedTalk_ = false;
  return !Entity()->IsDead() && Call<&Talk::ServerNpcActivate>(objectId);
}
bool PlayerCharacterNpcActionComponent::CallServerSelectNpcDialogMenu(uint8_t menuIndex) {
  return !Entity()->IsDead() && Call<&Talk::ServerSelectNpcDialogMenu>(menuIndex);
}
bool PlayerCharacterNpcActionComponent::CallServerHideNpcDialog() {
  // The flag is set before sending, and stays set even if the send fails. Death is not checked, so
  // that a dead player can still end the talk.
  return !std::exchange(hasEndedTalk_, true) && Call<&Talk::ServerHideNpcDialog>();
}
bool PlayerCharacterNpcActionComponent::CallServerBuyNpcItem(int16_t itemIndex, int16_t amount) {
  return !Entity()->IsDead() && Call<&Talk::ServerBuyNpcItem>(itemIndex, amount);
}
bool PlayerCharacterNpcActionComponent::CallServerSelectQuestRewardItem(uint8_t rewardIndex) {
  return !Entity()->IsDead() && Call<&Talk::ServerSelectQuestRewardItem>(rewardIndex);
}
bool PlayerCharacterNpcActionComponent::CallOwnerShowNpcDialog(int32_t npcDialogDataId) {
  // A dead player is told nothing: ending the talk then clears the server's data, but no 0 comes
  // back.
  return !Entity()->IsDead() && CallOwner<&Talk::TargetShowNpcDialog>(npcDialogDataId);
}
bool PlayerCharacterNpcActionComponent::CallOwnerShowQuestRewardItemSelection(int32_t questDataId) {
  return !Entity()->IsDead() && CallOwner<&Talk::TargetShowQuestRewardItemSelection>(questDataId);
}
bool PlayerCharacterNpcActionComponent::CallOwnerShowNpcRefineItem() {
  return !Entity()->IsDead() && CallOwner<&Talk::TargetShowNpcRefineItem>();
}
bool PlayerCharacterNpcActionComponent::CallOwnerShowNpcDismantleItem() {
  return !Entity()->IsDead() && CallOwner<&Talk::TargetShowNpcDismantleItem>();
}
bool PlayerCharacterNpcActionComponent::CallOwnerShowNpcRepairItem() {
  return !Entity()->IsDead() && CallOwner<&Talk::TargetShowNpcRepairItem>();
}

}  // namespace Kalvora
