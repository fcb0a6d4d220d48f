/*
 * Holds the rules of NPC dialogs as game data: which menus a player may take, whether a dialog has
 * what its type needs, and which other data it refers to. A menu passes when the dialog it leads
 * to accepts the player and its own conditions all hold. Before a dialog is entered,
 * GetValidatedDialogOrNull turns an incomplete one into null. A graph names its nodes, and their
 * numbers are computed from those names, so the naming has to come before any number is used.
 */
#include "gamedata/NpcDialog.h"

#include <algorithm>

#include "character/PlayerCharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/Placements.h"
#include "core/localisation/LanguageManager.h"
#include "engine/base/Log.h"
#include "engine/view/Sprite.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/ItemCraft.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"

namespace Kalvora {

static const engine::Register<NpcDialog, NpcDialogGraph> registered;

// The builder learns only of the members listed here, so a field added to the class must be added
// to this list as well. The same goes for the other Describe functions below.
void BaseNpcDialog::Describe(ClassBuilder<BaseNpcDialog>& dialog) {
  dialog.Fields<&BaseNpcDialog::title, &BaseNpcDialog::titles, &BaseNpcDialog::description,
                &BaseNpcDialog::descriptions, &BaseNpcDialog::icon>();
}
void NpcDialogCondition::Describe(ClassBuilder<NpcDialogCondition>& condition) {
  condition
      .Fields<&NpcDialogCondition::conditionType, &NpcDialogCondition::playerCharacter, &NpcDialogCondition::faction,
              &NpcDialogCondition::quest, &NpcDialogCondition::level, &NpcDialogCondition::conditionData>();
}
void NpcDialogMenu::Describe(ClassBuilder<NpcDialogMenu>& menu) {
  menu.Fields<&NpcDialogMenu::title, &NpcDialogMenu::titles, &NpcDialogMenu::showConditions,
              &NpcDialogMenu::isCloseMenu, &NpcDialogMenu::dialog>();
}
void NpcSellItem::Describe(ClassBuilder<NpcSellItem>& item) {
  item.Fields<&NpcSellItem::item, &NpcSellItem::sellPrice, &NpcSellItem::sellPrices>();
}
void NpcDialog::Describe(ClassBuilder<NpcDialog>& dialog) {
  dialog
      .Fields<&NpcDialog::type, &NpcDialog::menus, &NpcDialog::quest, &NpcDialog::questAcceptedDialog,
              &NpcDialog::questDeclinedDialog, &NpcDialog::questAbandonedDialog, &NpcDialog::questCompletedDialog,
              &NpcDialog::sellItems, &NpcDialog::itemCraft, &NpcDialog::craftDoneDialog,
              &NpcDialog::craftItemWillOverwhelmingDialog, &NpcDialog::craftNotMeetRequirementsDialog,
              &NpcDialog::craftCancelDialog, &NpcDialog::saveRespawnMap, &NpcDialog::saveRespawnPosition,
              &NpcDialog::saveRespawnConfirmDialog, &NpcDialog::saveRespawnCancelDialog, &NpcDialog::warpPortalType,
              &NpcDialog::warpMap, &NpcDialog::warpPosition, &NpcDialog::warpOverrideRotation, &NpcDialog::warpRotation,
              &NpcDialog::warpCancelDialog, &NpcDialog::refineItemCancelDialog, &NpcDialog::dismantleItemCancelDialog,
              &NpcDialog::storageCancelDialog, &NpcDialog::repairItemCancelDialog>()
      .Methods<&NpcDialog::IsInGuild>();
}
void NpcDialogGraph::Describe(ClassBuilder<NpcDialogGraph>& graph) { graph.Fields<&NpcDialogGraph::nodes>(); }

// Computed at each call and not stored, so a number taken before GetDialogs has renamed the node
// no longer matches afterwards.
int32_t BaseNpcDialog::DataId() const { return BaseGameData::MakeDataId(Id()); }
std::string BaseNpcDialog::Title() const { return Language::GetText(titles, title); }
std::string BaseNpcDialog::Description() const { return Language::GetText(descriptions, description); }
// The null test comes first, so callers may pass on a lead that was never set.
BaseNpcDialog* BaseNpcDialog::GetValidatedDialogOrNull(BaseNpcDialog* dialog, BasePlayerCharacterEntity& character) {
  return dialog && dialog->ValidateDialog(character) ? dialog : nullptr;
}

// ---------------------------------------------------------------- conditions of menus

bool NpcDialogCondition::IsPass(IPlayerCharacterData& character) const {
  // Without a quest the index stays -1 and the player counts as not having begun it:
  // QuestNotStarted passes and the other three quest conditions fail.
  const int32_t index = quest ? PlayerCharacterDataExtension::IndexOfQuest(character, quest->DataId()) : -1;
  const CharacterQuest* record = index >= 0 ? character.Quests()[index].get() : nullptr;
  // True only if there is a record, which lets the two cases that test it first use the record
  // without a check of their own.
  const bool isUnderWay = record && !record->isComplete;
  switch (conditionType) {
    // Both level limits include the level itself: a level 10 character passes either condition
    // when it is set to 10.
    case NpcDialogConditionType::LevelMoreThanOrEqual:
      return character.Level() >= level;
    case NpcDialogConditionType::LevelLessThanOrEqual:
      return character.Level() <= level;
    // A completed quest keeps its record in the list, so it does not count as not started.
    case NpcDialogConditionType::QuestNotStarted:
      return !record;
    case NpcDialogConditionType::QuestOngoing:
      return isUnderWay && !record->IsAllTasksDone(character);
    case NpcDialogConditionType::QuestTasksCompleted:
      return isUnderWay && record->IsAllTasksDone(character);
    case NpcDialogConditionType::QuestCompleted:
      return record && record->isComplete;
    // Naming no faction asks for characters without one.
    case NpcDialogConditionType::FactionIs:
      return character.FactionId() == (faction ? faction->DataId() : 0);
    // Unlike a faction, a character left unset here matches nobody.
    case NpcDialogConditionType::PlayerCharacterIs:
      return playerCharacter && character.DataId() == playerCharacter->DataId();
    case NpcDialogConditionType::Custom:
      return conditionData.Ask(&character);
  }
  // Reached only by a type that has no case above; such a condition does not hide the menu.
  return true;
}

std::string NpcDialogMenu::Title() const { return Language::GetText(titles, title); }
// A menu that leads nowhere skips the first test, and one without conditions passes the second,
// since all_of is true for an empty list.
bool NpcDialogMenu::IsPassConditions(IPlayerCharacterData& character) const {
  if (dialog && !dialog->IsPassMenuCondition(character)) return false;
  return std::ranges::all_of(showConditions, [&](const NpcDialogCondition& each) { return each.IsPass(character); });
}
// Uses nothing of the dialog it is called on, so a condition may name this method on whichever
// NpcDialog is at hand.
bool NpcDialog::IsInGuild(IPlayerCharacterData* character) { return character->GuildId() > 0; }
// Only quest dialogs can refuse: those without a quest, or whose quest the character cannot
// receive now.
bool NpcDialog::IsPassMenuCondition(const IPlayerCharacterData& character) const {
  return type != NpcDialogType::Quest || (quest && quest->CanReceiveQuest(character));
}

// ---------------------------------------------------------------- as game data

bool NpcDialog::ValidateDialog(BasePlayerCharacterEntity&) const {
  // A dialog has one type, so at most one of these tests sets a message. Later code relies on
  // them: the handlers in GoToNextDialog use quest, saveRespawnMap and warpMap without checking
  // for null. A new type with a required field needs its test here.
  const char* missing = nullptr;
  if (type == NpcDialogType::Quest && !quest) missing = "Quest dialog's quest is empty";
  if (type == NpcDialogType::CraftItem && !itemCraft.craftingItem)
    missing = "Item craft dialog's crafting item is empty";
  if (type == NpcDialogType::SaveRespawnPoint && !saveRespawnMap)
    missing = "Save respawn point dialog's save respawn map is empty";
  if (type == NpcDialogType::Warp && !warpMap) missing = "Warp dialog's warp map is empty";
  if (missing) engine::LogWarning(Name(), missing);
  return !missing;
}

// Hands over the references of every kind, whatever the type of this dialog, so fields that do not
// belong to its type are passed on too, unset ones as null.
void NpcDialog::PrepareRelatesData() {
  for (const NpcDialogMenu& menu : menus) GameInstance::AddNpcDialogs({menu.dialog});
  for (const NpcSellItem& each : sellItems) {
    GameInstance::AddItems({each.item});
    GameInstance::AddCurrencies(each.sellPrices);
  }
  GameInstance::AddItems({itemCraft.craftingItem});
  GameInstance::AddItems(itemCraft.craftRequirements);
  GameInstance::AddQuests({quest});
  GameInstance::AddNpcDialogs({questAcceptedDialog, questDeclinedDialog, questAbandonedDialog, questCompletedDialog,
                               craftDoneDialog, craftItemWillOverwhelmingDialog, craftNotMeetRequirementsDialog,
                               craftCancelDialog, saveRespawnConfirmDialog, saveRespawnCancelDialog, warpCancelDialog,
                               refineItemCancelDialog, dismantleItemCancelDialog, storageCancelDialog,
                               repairItemCancelDialog});
}

// An empty slot still uses up its place: with nodes at 0 and 2, the names end in 0 and 2. Moving a
// node therefore changes its name and its number. The list is returned with its empty slots, so
// callers must expect null.
std::vector<BaseNpcDialog*> NpcDialogGraph::GetDialogs() {
  for (size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i]) nodes[i]->SetName(engine::Str(Name(), " ", i));
  return nodes;
}

}  // namespace Kalvora
