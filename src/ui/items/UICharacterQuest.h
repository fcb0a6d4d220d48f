// One quest of the player's character: description, tasks, progress, and rewards. Also for an offered one. The only
// action is to track it.
#pragma once

#include "character/CharacterQuest.h"
#include "core/localisation/LanguageManager.h"
#include "engine/ui/Toggle.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/framework/Wrappers.h"

namespace Kalvora {

class UICharacterItem;
class UICharacterItemSelectionManager;
class UICurrencyAmounts;
class UIList;
class UIQuestTask;

class UICharacterQuest : public Described<UICharacterQuest, UIDataForCharacter<CharacterQuestPtr>> {
 public:
  static void Describe(ClassBuilder<UICharacterQuest>& view);

  // ---- how it says things. The title's format tells how far the quest is.
  UILocaleKeySetting formatKeyTitleOnGoing = UIFormatKeys::UI_FORMAT_QUEST_TITLE_ON_GOING;
  UILocaleKeySetting formatKeyTitleTasksComplete = UIFormatKeys::UI_FORMAT_QUEST_TITLE_TASKS_COMPLETE;
  UILocaleKeySetting formatKeyTitleComplete = UIFormatKeys::UI_FORMAT_QUEST_TITLE_COMPLETE;
  UILocaleKeySetting formatKeyDescription = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyRewardExp = UIFormatKeys::UI_FORMAT_REWARD_EXP;
  UILocaleKeySetting formatKeyRewardGold = UIFormatKeys::UI_FORMAT_REWARD_GOLD;
  Ref<TextWrapper> uiTextTitle, uiTextDescription, uiTextRewardExp, uiTextRewardGold;
  Ref<TextWrapper> uiTextWhoWaits;  // once all is done: the NPC that ends it

  // ---- what it brings: the root of each list is there only when the list has something
  Ref<UICharacterItem> uiRewardItemDialog;  // explains the one that is selected
  Ref<UICharacterItem> uiRewardItemPrefab;
  bool showRewardItemList = false, showSelectableRewardItemList = false, showRandomRewardItemList = false;
  Ref<GameObject> uiRewardItemRoot, uiRewardItemContainer;                      // the player gets them all,
  Ref<GameObject> uiSelectableRewardItemRoot, uiSelectableRewardItemContainer;  // chooses one,
  Ref<GameObject> uiRandomRewardItemRoot, uiRandomRewardItemContainer;          // gets one by luck
  bool showRewardCurrencies = false;
  Ref<UICurrencyAmounts> uiRewardCurrencies;

  // ---- what there is to do
  bool showQuestTaskList = false;
  Ref<GameObject> uiQuestTaskRoot, uiQuestTaskContainer;
  Ref<UIQuestTask> uiQuestTaskPrefab;

  // ---- its state
  Ref<engine::Toggle> toggleQuestTracking;
  Ref<GameObject> questOnGoingStatusObject, questTasksCompleteStatusObject, questCompleteStatusObject;
  Ref<GameObject> questIsTrackingObject, questIsNotTrackingObject;

  const CharacterQuestPtr& CharacterQuest() const { return Data(); }
  class Quest* Quest() const;  // none for one that the game doesn't know

  void OnToggleTracking(bool isOn);

  UICharacterItemSelectionManager& CacheRewardItemSelectionManager();  // of all three lists

  void OnEnable() override;
  void OnDisable() override;

 protected:
  void UpdateData() override;
  void UpdateUI() override;  // tasks go on by themselves: what is collected isn't in the record

  virtual void OnRewardItemDialogHide();
  virtual void OnSelectRewardItem(UICharacterItem& entry);
  virtual void OnDeselectRewardItem(UICharacterItem& entry);

 private:
  bool IsAllTasksDone() const;
  void ShowState(bool isDone);
  template <class Rewards>
  void ShowRewards(Ref<UIList>& list, bool isWanted, const Ref<GameObject>& root, const Ref<GameObject>& container,
                   const Rewards& rewards);

  Ref<UIList> rewardItemList_, selectableRewardItemList_, randomRewardItemList_, questTaskList_;
  Ref<UICharacterItemSelectionManager> rewardItemSelectionManager_;
  bool isShownDone_ = false;
};

class UICharacterQuestSelectionManager
    : public Described<UICharacterQuestSelectionManager, UISelectionManagerOf<UICharacterQuest>> {};

}  // namespace Kalvora
