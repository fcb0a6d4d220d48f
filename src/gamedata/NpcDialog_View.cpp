/*
 * Shows a dialog in the player's window and works out which buttons to offer. RenderUI hides what
 * the last dialog left, raises the view's event for the type, fills the panel it needs and hands
 * the menus over at the end. Each menu carries the index that GoToNextDialog expects back, which
 * need not be its position on screen. For quests, the buttons and marks follow from the player's
 * progress, looked up by Find.
 */
#include "character/CharacterQuest.h"
#include "character/PlayerCharacterDataExtension.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "ui/hud/UINpcDialog.h"
#include "ui/hud/UINpcDialogMenu.h"
#include "ui/hud/UINpcSellItem.h"
#include "ui/items/UICharacterQuest.h"
#include "ui/items/UIItemCraft.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using Menus = std::vector<UINpcDialogMenuAction>;

// A quest with the player's progress, or as it would begin.
struct QuestOfPlayer {
  int32_t index;  // in the player's list; below 0: not begun
  CharacterQuestPtr record;
  bool isDoneHere;  // and this NPC ends it
};
static QuestOfPlayer Find(const Quest& quest, IPlayerCharacterData& character) {
  const int32_t index = PlayerCharacterDataExtension::IndexOfQuest(character, quest.DataId());
  // A fresh record stands in for a quest not yet begun, so the window has something to show. It is
  // not added to the player's list here.
  if (index < 0) return {index, CharacterQuest::Create(quest), false};
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  // Stays null when there is no playing character or no NPC, and is passed on like that.
  const NpcEntity* person = player ? player->NpcAction().person.Get() : nullptr;
  const CharacterQuestPtr record = character.Quests()[index];
  return {index, record, record->IsAllTasksDoneAndIsCompletingTarget(character, person)};
}

// Menus that fail their conditions are left out, but the rest keep their place in the full list:
// if the second of three is hidden, the buttons carry 0 and 2. Numbering them anew would make the
// server follow the wrong menu.
static Menus MenusOf(const NpcDialog& dialog, IPlayerCharacterData& character) {
  Menus menus;
  for (size_t i = 0; i < dialog.menus.size(); ++i) {
    const NpcDialogMenu& menu = dialog.menus[i];
    if (!menu.IsPassConditions(character)) continue;
    menus.push_back({.title = menu.Title(), .menuIndex = static_cast<int32_t>(i)});
    const auto* next = engine::Cast<NpcDialog>(menu.dialog);
    // Only menus that lead to a quest dialog get a mark. The test for a quest must come before the
    // dereference below, since the target has not been validated here.
    if (menu.isCloseMenu || !next || next->type != NpcDialogType::Quest || !next->quest) continue;
    const QuestOfPlayer quest = Find(*next->quest, character);
    // At most one mark is set, because Find never reports a quest that is not begun as done. A
    // quest under way but not finished here gets neither.
    menus.back().beginsQuest = quest.index < 0;
    menus.back().endsQuest = quest.isDoneHere;
  }
  return menus;
}

static Menus ShowQuest(const Quest* quest, UINpcDialog& view, IPlayerCharacterData& character) {
  Menus menus;
  // Without a quest panel in the view there are no quest buttons either.
  if (!view.uiCharacterQuest) return menus;
  if (quest) {
    const auto [index, record, isDoneHere] = Find(*quest, character);
    // One of three states: not begun offers accept and decline, done at this NPC offers only
    // complete, and everything else offers only abandon.
    if (index < 0)
      menus = {{.title = view.MessageQuestAccept(), .menuIndex = NpcDialog::QUEST_ACCEPT_MENU_INDEX},
               {.title = view.MessageQuestDecline(), .menuIndex = NpcDialog::QUEST_DECLINE_MENU_INDEX}};
    else if (isDoneHere)
      menus = {{.title = view.MessageQuestComplete(), .menuIndex = NpcDialog::QUEST_COMPLETE_MENU_INDEX}};
    else
      menus = {{.title = view.MessageQuestAbandon(),
                .menuIndex = NpcDialog::QUEST_ABANDON_MENU_INDEX,
                .isWithoutKey = true}};
    view.uiCharacterQuest->Setup(record, &character, index);
  }
  // The panel is shown even if the dialog has no quest, then without buttons.
  view.uiCharacterQuest->Show();
  return menus;
}

void NpcDialog::RenderUI(UINpcDialog& view) {
  // Each type shows only its own parts, so those of the previous dialog are hidden first. This
  // comes before the character check, so without a character the parts stay hidden.
  UnrenderUI(view);
  IPlayerCharacterData* character = PlayingCharacter();
  if (!character) return;

  // These two indices are the ones GoToNextDialog sends to Confirm and Cancel, so both sides must
  // keep to the same constants.
  const auto confirmOrCancel = [](std::string confirm, std::string cancel) {
    return Menus{{.title = std::move(confirm), .menuIndex = CONFIRM_MENU_INDEX},
                 {.title = std::move(cancel), .menuIndex = CANCEL_MENU_INDEX}};
  };
  Menus menus;
  // There is no default: a new type needs a case here, or its dialog appears without buttons.
  switch (type) {
    case NpcDialogType::Normal:
      view.onSwitchToNormalDialog.Raise();
      menus = MenusOf(*this, *character);
      break;
    case NpcDialogType::Quest:
      view.onSwitchToQuestDialog.Raise();
      menus = ShowQuest(quest, view, *character);
      break;
    case NpcDialogType::Shop:
      view.onSwitchToSellItemDialog.Raise();
      // A shop leaves the menus empty, as buying does not go through menu indices.
      view.ShowSellItems(sellItems);
      break;
    case NpcDialogType::CraftItem:
      view.onSwitchToCraftItemDialog.Raise();
      if (!view.uiCraftItem) break;
      // Without an item to craft the panel still opens, but there is nothing to confirm or cancel.
      if (itemCraft.craftingItem) {
        view.uiCraftItem->Setup(CrafterType::Npc, nullptr, itemCraft);
        menus = confirmOrCancel(view.MessageCraftItemConfirm(), view.MessageCraftItemCancel());
      }
      view.uiCraftItem->Show();
      break;
    case NpcDialogType::SaveRespawnPoint:
      view.onSwitchToSaveRespawnPointDialog.Raise();
      menus = confirmOrCancel(view.MessageSaveRespawnPointConfirm(), view.MessageSaveRespawnPointCancel());
      break;
    case NpcDialogType::Warp:
      view.onSwitchToWarpDialog.Raise();
      menus = confirmOrCancel(view.MessageWarpConfirm(), view.MessageWarpCancel());
      break;
    case NpcDialogType::RefineItem:
      view.onSwitchToRefineItemDialog.Raise();
      menus = confirmOrCancel(view.MessageRefineItemConfirm(), view.MessageRefineItemCancel());
      break;
    case NpcDialogType::PlayerStorage:
      view.onSwitchToPlayerStorageDialog.Raise();
      menus = confirmOrCancel(view.MessagePlayerStorageConfirm(), view.MessagePlayerStorageCancel());
      break;
    case NpcDialogType::GuildStorage:
      view.onSwitchToGuildStorageDialog.Raise();
      menus = confirmOrCancel(view.MessageGuildStorageConfirm(), view.MessageGuildStorageCancel());
      break;
    case NpcDialogType::DismantleItem:
      view.onSwitchToDismantleItemDialog.Raise();
      menus = confirmOrCancel(view.MessageDismantleItemConfirm(), view.MessageDismantleItemCancel());
      break;
    case NpcDialogType::RepairItem:
      view.onSwitchToRepairItemDialog.Raise();
      menus = confirmOrCancel(view.MessageRepairItemConfirm(), view.MessageRepairItemCancel());
      break;
  }
  // Called for every type, also with an empty list.
  view.ShowMenus(menus);
}

// Hides the parts without emptying them. The three panels are optional in a view, so each is
// tested before use.
void NpcDialog::UnrenderUI(UINpcDialog& view) {
  ShowWhen(false, view.uiMenuRoot);
  ShowWhen(false, view.uiSellItemRoot);
  if (view.uiSellItemDialog) view.uiSellItemDialog->Hide();
  if (view.uiCharacterQuest) view.uiCharacterQuest->Hide();
  if (view.uiCraftItem) view.uiCraftItem->Hide();
}

}  // namespace Kalvora
