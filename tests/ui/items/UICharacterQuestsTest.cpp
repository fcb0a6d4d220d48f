// The quest log: its list, its texts, and that the selected quest stays selected.
#include "ui/items/UICharacterQuests.h"

#include <gmock/gmock.h>

#include "gamedata/Attributes.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/Quest.h"
#include "tests/kit/HeroWindow.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UIQuestTask.h"

using namespace Kalvora;
using testing::Contains;

namespace {

struct Log : HeroWindow {
  Log() : HeroWindow("ui/items/Quests") {
    slimes.tasks = {{.taskType = QuestTaskType::KillMonster, .monsterCharacterAmount = {&slime, 5}}};
    stones.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&stone, 9}}};
    GameInstance::AddQuests({&slimes, &stones, &supper});
    UIQuestTask& task = *list.uiDialog->uiQuestTaskPrefab;  // uses the built-in texts
    task.formatKeyTaskKillMonster = UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER;
    task.formatKeyTaskKillMonsterComplete = UIFormatKeys::UI_FORMAT_QUEST_TASK_KILL_MONSTER_COMPLETE;
    task.formatKeyTaskCollectItemComplete = UIFormatKeys::UI_FORMAT_QUEST_TASK_COLLECT_ITEM_COMPLETE;
    for (const Quest* quest : {&slimes, &stones, &supper}) hero.Quests().Add(CharacterQuest::Create(*quest));
  }
  std::string Listed() {
    std::string all;
    for (const auto* entry : list.uiContainer->GetComponentsInChildren<UICharacterQuest>())
      all += entry->Quest()->Id() + " ";
    return all;
  }
  template <class Change>
  void ChangeQuest(int index, Change change) {
    const CharacterQuestPtr record = hero.Quests()[index];
    change(*record);
    hero.Quests().Set(index, record);
    Frames(2);
  }
  std::string Chosen() { return list.uiDialog->IsVisible() ? list.uiDialog->Quest()->Id() : "nothing"; }

  MonsterCharacter& slime = Make<MonsterCharacter>("Slime");
  Quest &slimes = Make<Quest>("Slimes"), &stones = Make<Quest>("Stones"), &supper = Make<Quest>("Supper");
  UICharacterQuests& list = Get<UICharacterQuests>("Window");
};

}  // namespace

TEST(UICharacterQuests, ListWhatIsWanted) {
  Log log;
  log.Open();
  log.list.SetHideCompleteQuest(false);
  const struct {
    bool hideComplete, onlyTracking;
    int tracked, complete;  // index of a quest, or -1
    const char* listed;
  } cases[] = {
      {false, false, 1, 0, "Slimes Stones Supper "},
      {false, true, -1, -1, "Supper Stones Slimes "},
      {false, true, 1, -1, "Stones "},
      {true, false, -1, 0, "Stones Supper "},
      {true, true, 0, 0, "Supper Stones "},
  };
  for (const auto& each : cases) {
    for (int i = 0; i < 3; ++i)
      log.ChangeQuest(i, [&](CharacterQuest& quest) {
        quest.isTracking = i == each.tracked;
        quest.isComplete = i == each.complete;
      });
    log.list.SetHideCompleteQuest(each.hideComplete);
    log.list.SetShowOnlyTrackingQuests(each.onlyTracking);
    EXPECT_EQ(log.Listed(), each.listed);
  }
  log.hero.Quests().Clear();
  log.Frame();
  EXPECT_TRUE(log.list.listEmptyObject->IsActive());
  EXPECT_EQ(log.Chosen(), "nothing");
}

TEST(UICharacterQuests, FollowTheChosenQuest) {
  Log log;
  log.Open();
  EXPECT_EQ(log.Chosen(), "Slimes") << "one is always chosen";
  EXPECT_THAT(log.Texts(), Contains("Kills Slime: 0/5"));
  log.ChangeQuest(0, [&](CharacterQuest& quest) { quest.AddKillMonster(log.slime.DataId(), 4); });
  EXPECT_THAT(log.Texts(), Contains("Kills Slime: 4/5"));
  log.ChangeQuest(0, [&](CharacterQuest& quest) { quest.AddKillMonster(log.slime.DataId(), 1); });
  EXPECT_THAT(log.Texts(), Contains("Kills Slime: Complete"));

  log.Click("Stones");
  log.ChangeQuest(0, [&](CharacterQuest& quest) { quest.isTracking = true; });
  EXPECT_EQ(log.Chosen(), "Stones") << "whatever happens to others";
  log.hero.NonEquipItems().Add(log.Piece(log.stone, 4));  // five are there already
  log.Seconds(0.6);
  EXPECT_THAT(log.Texts(), Contains("Collects Stone: Complete"));
  EXPECT_FALSE(log.hero.Quests()[1]->isTracking);
  log.Click("Pin to the screen, hide the rest");
  log.Frames(2);
  EXPECT_TRUE(log.hero.Quests()[1]->isTracking);
  log.Click("Pin to the screen, hide the rest");
  log.Frames(2);
  EXPECT_FALSE(log.hero.Quests()[1]->isTracking);
}

TEST(UICharacterQuests, ExplainRewards) {
  Log log;
  log.slimes.rewardItems = {{&log.potion, 3}, {}};
  log.slimes.selectableRewardItems = {{&log.dagger, 1}};
  log.slimes.rewardCurrencies = {{&log.Make<Currency>("Tokens"), 7}};
  log.slimes.randomRewardItems = {{&log.ruby, 1, 1}};
  log.Speak();
  log.slimes.rewardExp = 1500, log.slimes.rewardGold = 60;
  log.slimes.defaultDescription = "They eat the cabbages.";
  log.Open();
  EXPECT_THAT(log.Texts(), testing::IsSupersetOf({"They eat the cabbages.", "1,500 exp", "60", "Tokens: 7"}));
  EXPECT_TRUE(log.list.uiDialog->uiRandomRewardItemContainer->GetComponentInChildren<UICharacterItem>());
  const auto rewards = log.list.uiDialog->uiRewardItemContainer->GetComponentsInChildren<UICharacterItem>();
  ASSERT_EQ(rewards.size(), 2u);
  log.hand.Click(Hand::MiddleOf(*rewards[0]->gameObject));
  EXPECT_TRUE(log.list.uiDialog->uiRewardItemDialog->IsVisible());
  EXPECT_THAT(log.Texts(), Contains("Potion"));
  log.hand.Click(Hand::MiddleOf(*rewards[1]->gameObject));
  EXPECT_FALSE(log.list.uiDialog->uiRewardItemDialog->IsVisible()) << "there is nothing to explain";
  log.Click("Supper");
  EXPECT_FALSE(log.list.uiDialog->uiRewardItemRoot->IsActive());
}
