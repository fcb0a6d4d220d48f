/*
 * Shows one quest record in two steps. UpdateData writes the texts, the rewards and the currencies
 * from the quest's game data, while UpdateUI asks again how far the tasks are, as that depends on
 * what the player has and does. The three reward lists share one selection manager, so at most one
 * reward among them all is selected and explained by uiRewardItemDialog. Selection and dialog are
 * tied both ways: deselecting hides the dialog, and hiding the dialog deselects.
 */
#include "ui/items/UICharacterQuest.h"

#include "character/CharacterItem.h"
#include "gamedata/BaseItem.h"
#include "gamedata/MapInfo.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "ui/character/UIAmountLists.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIList.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UIQuestTask.h"
#include "world/objects/NpcEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterQuest, UICharacterQuestSelectionManager> registered;

void UICharacterQuest::Describe(ClassBuilder<UICharacterQuest>& view) {
  view.Fields<&UICharacterQuest::formatKeyTitleOnGoing, &UICharacterQuest::formatKeyTitleTasksComplete,
              &UICharacterQuest::formatKeyTitleComplete, &UICharacterQuest::formatKeyDescription,
              &UICharacterQuest::formatKeyRewardExp, &UICharacterQuest::formatKeyRewardGold,
              &UICharacterQuest::uiTextTitle, &UICharacterQuest::uiTextDescription, &UICharacterQuest::uiTextRewardExp,
              &UICharacterQuest::uiTextRewardGold, &UICharacterQuest::uiTextWhoWaits>()
      .Fields<&UICharacterQuest::uiRewardItemDialog, &UICharacterQuest::uiRewardItemPrefab,
              &UICharacterQuest::showRewardItemList, &UICharacterQuest::uiRewardItemRoot,
              &UICharacterQuest::uiRewardItemContainer, &UICharacterQuest::showSelectableRewardItemList,
              &UICharacterQuest::uiSelectableRewardItemRoot, &UICharacterQuest::uiSelectableRewardItemContainer,
              &UICharacterQuest::showRandomRewardItemList, &UICharacterQuest::uiRandomRewardItemRoot,
              &UICharacterQuest::uiRandomRewardItemContainer, &UICharacterQuest::showRewardCurrencies,
              &UICharacterQuest::uiRewardCurrencies>()
      .Fields<&UICharacterQuest::showQuestTaskList, &UICharacterQuest::uiQuestTaskRoot,
              &UICharacterQuest::uiQuestTaskPrefab, &UICharacterQuest::uiQuestTaskContainer,
              &UICharacterQuest::toggleQuestTracking, &UICharacterQuest::questOnGoingStatusObject,
              &UICharacterQuest::questTasksCompleteStatusObject, &UICharacterQuest::questCompleteStatusObject,
              &UICharacterQuest::questIsTrackingObject, &UICharacterQuest::questIsNotTrackingObject>();
}

// Null both without a record and for a record whose quest isn't found, so callers check the result
// and not just the record.
class Quest* UICharacterQuest::Quest() const { return CharacterQuest() ? CharacterQuest()->GetQuest() : nullptr; }

UICharacterItemSelectionManager& UICharacterQuest::CacheRewardItemSelectionManager() {
  // Taken from the own game object, or added to it, at the first call and then kept. The mode is
  // set at every call, so a different one set elsewhere doesn't last.
  if (!rewardItemSelectionManager_)
    rewardItemSelectionManager_ = &gameObject->GetOrAddComponent<UICharacterItemSelectionManager>();
  rewardItemSelectionManager_->selectionMode = UISelectionMode::SelectSingle;
  return *rewardItemSelectionManager_;
}

// ---------------------------------------------------------------- what it shows

bool UICharacterQuest::IsAllTasksDone() const {
  // Progress is measured against the playing character. Without one, or without a record, the
  // tasks count as not done.
  const IPlayerCharacterData* player = PlayingCharacter();
  return player && CharacterQuest() && CharacterQuest()->IsAllTasksDone(*player);
}

void UICharacterQuest::ShowState(bool isDone) {
  const bool isComplete = CharacterQuest() && CharacterQuest()->isComplete;
  const bool isTracking = CharacterQuest() && CharacterQuest()->isTracking;
  // A completed quest goes before finished tasks: with isComplete true the title and the status
  // object say complete, even when isDone is false. The three conditions below exclude one
  // another, so just one status object is shown.
  WriteText(uiTextTitle,
            isComplete ? formatKeyTitleComplete
            : isDone   ? formatKeyTitleTasksComplete
                       : formatKeyTitleOnGoing,
            TitleOf(Quest()));
  ShowWhen(isComplete, questCompleteStatusObject);
  ShowWhen(!isComplete && isDone, questTasksCompleteStatusObject);
  ShowWhen(!isComplete && !isDone, questOnGoingStatusObject);
  ShowWhen(isTracking, questIsTrackingObject);
  ShowWhen(!isTracking, questIsNotTrackingObject);
  // Set silently, because a raised onValueChanged would reach OnToggleTracking and send the server
  // the state that has just been read from the record.
  if (toggleQuestTracking) toggleQuestTracking->SetOnSilently(isTracking);
  if (!uiTextWhoWaits) return;
  // The NPC is looked for only between finished tasks and completion. Otherwise the location stays
  // empty, and an empty name hides the text. The playing character can be dereferenced here
  // because isDone comes from IsAllTasksDone, which is false without one.
  const auto [person, map] =
      isDone && !isComplete ? NpcEntity::FindTurnInNpc(*Quest(), *PlayingCharacter()) : NpcEntity::NpcLocation();
  // With a map the sentence also gets the map's title as its second value; without one that value
  // is empty.
  const std::string words = LanguageManager::GetText(map ? "UI_LABEL_BACK_TO_ON_MAP" : "UI_LABEL_BACK_TO", "{0}");
  WriteTextOrHide(uiTextWhoWaits, person.empty() ? "" : engine::Format(words, person, map ? map->Title() : ""));
  isShownDone_ = isDone;
}

// Works for any container whose elements have an item and an amount, so the three kinds of rewards
// can share it. An unwanted list is not emptied, only hidden with its root.
template <class Rewards>
void UICharacterQuest::ShowRewards(Ref<UIList>& list, bool isWanted, const Ref<GameObject>& root,
                                   const Ref<GameObject>& container, const Rewards& rewards) {
  ShowWhen(isWanted && !rewards.empty(), root);
  if (!isWanted || !uiRewardItemPrefab) return;
  UIList::Cached(list, *this, uiRewardItemPrefab, container)
      .template Generate<UICharacterItem>(rewards, [&](int, const auto& reward, UICharacterItem& entry) {
        // A reward without an item still gets an entry, but an empty one, which OnSelectRewardItem
        // refuses to keep selected. The others show a sample made for display, not a piece that
        // the player owns.
        const CharacterItemPtr item = reward.item ? SampleOf(*reward.item, 1, reward.amount) : nullptr;
        entry.Setup({item, InventoryType::NonEquipItems}, PlayingCharacter(), -1);
        entry.Show();
        // UpdateData has cleared the manager before, so each entry must be added again or a click
        // on it would select nothing.
        CacheRewardItemSelectionManager().Add(&entry);
      });
}

void UICharacterQuest::UpdateData() {
  // Stands in for a quest that isn't known, so that the reward fields can be read below without a
  // check for null. The word class is needed because inside these methods the plain name Quest
  // finds the method.
  static const class Quest NONE;
  const class Quest* known = Quest();
  const class Quest& quest = known ? *known : NONE;
  ShowState(IsAllTasksDone());
  WriteText(uiTextDescription, formatKeyDescription, DescriptionOf(known));
  WriteText(uiTextRewardExp, formatKeyRewardExp, FormatNumber(quest.rewardExp, "N0"));
  WriteText(uiTextRewardGold, formatKeyRewardGold, FormatNumber(quest.rewardGold, "N0"));

  UICharacterItemSelectionManager& rewards = CacheRewardItemSelectionManager();
  // Deselecting comes first, as it raises the event that hides the dialog; Clear alone would leave
  // the dialog open on a reward of the former quest. Both must come before the three lists are
  // filled, since a later Clear would drop entries already added.
  rewards.DeselectSelectedUI();
  rewards.Clear();
  ShowRewards(rewardItemList_, showRewardItemList, uiRewardItemRoot, uiRewardItemContainer, quest.rewardItems);
  ShowRewards(selectableRewardItemList_, showSelectableRewardItemList, uiSelectableRewardItemRoot,
              uiSelectableRewardItemContainer, quest.selectableRewardItems);
  ShowRewards(randomRewardItemList_, showRandomRewardItemList, uiRandomRewardItemRoot, uiRandomRewardItemContainer,
              quest.randomRewardItems);
  if (uiRewardCurrencies) {
    if (showRewardCurrencies) uiRewardCurrencies->SetData(known ? known->CacheRewardCurrencies() : CurrencyMap());
    uiRewardCurrencies->SetVisible(showRewardCurrencies);
  }
  // Only the root is handled here. The task entries themselves are filled by UpdateUI.
  ShowWhen(showQuestTaskList && !quest.tasks.empty(), uiQuestTaskRoot);
}

void UICharacterQuest::UpdateUI() {
  const class Quest* quest = Quest();
  const IPlayerCharacterData* player = PlayingCharacter();
  if (!quest || !player) return;
  if (const bool isDone = IsAllTasksDone(); isDone != isShownDone_) ShowState(isDone);
  if (!showQuestTaskList || !uiQuestTaskPrefab) return;
  // Filled anew at each call, as the progress can change while the record stays the same.
  UIList::Cached(questTaskList_, *this, uiQuestTaskPrefab, uiQuestTaskContainer)
      .Generate<UIQuestTask>(quest->tasks, [&](int index, const QuestTask& task, UIQuestTask& entry) {
        std::string target;
        int32_t amount = 0;
        bool isComplete = false;
        // GetProgress finds the task by index, so the entries must follow the order of
        // quest->tasks. Its three output values are not used here; the entry gets the task and the
        // returned progress.
        entry.SetData({&task, CharacterQuest()->GetProgress(*player, index, target, amount, isComplete)});
        entry.Show();
      });
}

// ---------------------------------------------------------------- what the player does

void UICharacterQuest::OnToggleTracking(bool isOn) {
  // Only asks the server. The record is not touched here.
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && CharacterQuest()) player->CallServerChangeQuestTracking(CharacterQuest()->dataId, isOn);
}

void UICharacterQuest::OnEnable() {
  UIDataForCharacter::OnEnable();
  CacheRewardItemSelectionManager().eventOnSelected.Add(this, &UICharacterQuest::OnSelectRewardItem);
  CacheRewardItemSelectionManager().eventOnDeselected.Add(this, &UICharacterQuest::OnDeselectRewardItem);
  if (uiRewardItemDialog) uiRewardItemDialog->onHide.Add(this, &UICharacterQuest::OnRewardItemDialogHide);
  if (toggleQuestTracking) toggleQuestTracking->onValueChanged.Add(this, &UICharacterQuest::OnToggleTracking);
}
void UICharacterQuest::OnDisable() {
  UIDataForCharacter::OnDisable();
  // Removed before the deselection below, which hides the dialog through OnDeselectRewardItem;
  // that hiding then no longer calls back into this view.
  if (uiRewardItemDialog) uiRewardItemDialog->onHide.Remove(this, &UICharacterQuest::OnRewardItemDialogHide);
  CacheRewardItemSelectionManager().DeselectSelectedUI();
}

void UICharacterQuest::OnSelectRewardItem(UICharacterItem& entry) {
  // Deselected even when there is no dialog, so an empty entry never stays chosen.
  if (!entry.Item()) return CacheRewardItemSelectionManager().DeselectSelectedUI();
  if (!uiRewardItemDialog) return;
  uiRewardItemDialog->selectionManager = &CacheRewardItemSelectionManager();
  uiRewardItemDialog->Setup(entry.Data(), Character(), entry.IndexOfData());
  uiRewardItemDialog->Show();
}
// Hiding it here finds nothing selected any more, and so lets nothing go twice.
void UICharacterQuest::OnDeselectRewardItem(UICharacterItem& /*entry*/) {
  if (uiRewardItemDialog) uiRewardItemDialog->Hide();
}
// Closing the dialog frees its reward, so the same one can be selected again.
void UICharacterQuest::OnRewardItemDialogHide() { CacheRewardItemSelectionManager().DeselectSelectedUI(); }

}  // namespace Kalvora
