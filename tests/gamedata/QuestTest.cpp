#include "gamedata/Quest.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/server/ServerNotices.h"
#include "tests/kit/TestGame.h"
#include "world/objects/NpcEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class Messages : public engine::Described<Messages, Component>, public IServerGameMessageHandlers {
 public:
  void SendGameMessage(int64_t, UITextKeys message) override { sent.push_back(message); }
  void NotifyRewardExp(int64_t, int32_t) override {}
  void NotifyRewardGold(int64_t, int32_t) override {}
  void NotifyRewardCurrency(int64_t, int32_t, int32_t) override {}
  void NotifyRewardItem(int64_t, int32_t dataId, int16_t amount) override { rewards.emplace_back(dataId, amount); }
  std::vector<UITextKeys> sent;
  std::vector<std::pair<int32_t, int>> rewards;
};

class QuestTest : public testing::Test {
 protected:
  QuestTest() {
    GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(&messages);
    GameInstance::AddCharacters({&knight});
    hero.SetDataId(knight.DataId());
    hero.SetLevel(1);
    hero.SetCurrentHp(1);
  }
  Quest& MakeQuest(const char* name) {
    auto& quest = game.Make<Quest>(name);
    GameInstance::AddQuests({&quest});
    return quest;
  }
  JunkItem& MakeItem(const char* name) {
    auto& item = game.Make<JunkItem>(name);
    item.maxStack = 99;
    GameInstance::AddItems({&item});
    return item;
  }
  int Carried(const BaseItem& item) const { return CharacterDataExtension::CountNonEquipItems(hero, item.DataId()); }
  void Give(const BaseItem& item, int16_t amount) {
    CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(item, 1, amount));
  }

  TestGame game;
  PlayerCharacter& knight = game.Make<PlayerCharacter>("Knight");
  Messages& messages = engine::CreateObject("Messages").AddComponent<Messages>();
  BasePlayerCharacterEntity& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
};

}  // namespace

TEST_F(QuestTest, IsForWhoMeetsItsRequirements) {
  Quest &first = MakeQuest("First"), &second = MakeQuest("Second");
  second.requirement = {.character = &knight, .level = 5, .completedQuests = {&first}};
  EXPECT_TRUE(first.CanReceiveQuest(hero));
  hero.SetLevel(5);
  EXPECT_FALSE(second.CanReceiveQuest(hero));
  hero.AcceptQuest(first.DataId());
  EXPECT_TRUE(first.CanReceiveQuest(hero)) << "its dialog stays within reach while it is under way";
  EXPECT_FALSE(second.CanReceiveQuest(hero));
  EXPECT_TRUE(hero.CompleteQuest(first.DataId(), 0));
  EXPECT_FALSE(first.CanReceiveQuest(hero));
  EXPECT_TRUE(second.CanReceiveQuest(hero));
  hero.SetLevel(4);
  EXPECT_FALSE(second.CanReceiveQuest(hero));
  hero.SetLevel(5);
  hero.SetDataId(1);
  EXPECT_FALSE(second.CanReceiveQuest(hero));
  hero.AcceptQuest(second.DataId());
  EXPECT_TRUE(second.CanReceiveQuest(hero)) << "whoever has begun it may hand it in";
}

TEST_F(QuestTest, TakingOneGivesUpWhatItReplaces) {
  Quest &done = MakeQuest("Done"), &running = MakeQuest("Running"), &replacing = MakeQuest("Replacing");
  replacing.abandonQuests = {&done, nullptr, &running};
  hero.AcceptQuest(done.DataId());
  hero.CompleteQuest(done.DataId(), 0);
  for (int i = 0; i < 2; ++i) {
    hero.AcceptQuest(running.DataId());
    hero.AcceptQuest(12345);
    EXPECT_EQ(hero.Quests().Count(), 2);
  }
  hero.AcceptQuest(replacing.DataId());
  ASSERT_EQ(hero.Quests().Count(), 2);
  EXPECT_EQ(hero.Quests()[0]->dataId, done.DataId()) << "what is complete stays";
  EXPECT_EQ(hero.Quests()[1]->dataId, replacing.DataId());
}

TEST_F(QuestTest, IsPaidForAndRewardsOnce) {
  JunkItem &fang = MakeItem("Fang"), &sword = MakeItem("Sword"), &bow = MakeItem("Bow"), &bread = MakeItem("Bread");
  auto& paladin = game.Make<PlayerCharacter>("Paladin");
  GameInstance::AddCharacters({&paladin});
  Quest& hunt = MakeQuest("Hunt");
  hunt.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&fang, 5}}};
  hunt.selectableRewardItems = {{&sword, 1}, {&bow, 1}};
  hunt.randomRewardItems = {{nullptr, 1, 100}, {&sword, 1, 0}, {&bread, 2, 1}};
  hunt.rewardItems = {{&bread, 1}};
  hunt.rewardGold = 70;
  hunt.changeCharacterClass = &paladin;
  hero.AcceptQuest(hunt.DataId());
  Give(fang, 4);
  EXPECT_FALSE(hero.CompleteQuest(hunt.DataId(), 0));
  EXPECT_THAT(messages.sent, IsEmpty());
  Give(fang, 4);
  EXPECT_FALSE(hero.CompleteQuest(hunt.DataId(), 2));
  EXPECT_THAT(messages.sent, ElementsAre(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX));
  EXPECT_EQ(Carried(fang), 8);
  EXPECT_TRUE(hero.CompleteQuest(hunt.DataId(), 1));
  EXPECT_EQ(Carried(fang), 3);
  EXPECT_THAT(messages.rewards, ElementsAre(Pair(bow.DataId(), 1), Pair(bread.DataId(), 2), Pair(bread.DataId(), 1)));
  EXPECT_EQ(Carried(bread), 3);
  EXPECT_EQ(hero.Gold(), 70);
  EXPECT_EQ(hero.DataId(), paladin.DataId());
  EXPECT_FALSE(hero.CompleteQuest(hunt.DataId(), 1)) << "it is complete";
  hero.AbandonQuest(hunt.DataId());
  EXPECT_EQ(hero.Quests().Count(), 1);
}

TEST_F(QuestTest, ANewClassCountsAtOnce) {
  auto& paladin = game.Make<PlayerCharacter>("Paladin");
  paladin.stats.baseStats.hp = 500;
  GameInstance::AddCharacters({&paladin});
  Quest& oath = MakeQuest("Oath");
  oath.changeCharacterClass = &paladin;
  hero.AcceptQuest(oath.DataId());
  EXPECT_LT(hero.MaxHp(), 500);
  EXPECT_TRUE(hero.CompleteQuest(oath.DataId(), 0));
  EXPECT_EQ(hero.MaxHp(), 500);
}

TEST_F(QuestTest, TakesNothingWhenItsRewardsDoNotFit) {
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  game.instance.baseSlotLimit = 1;
  JunkItem &fang = MakeItem("Fang"), &sword = MakeItem("Sword");
  fang.weight = 1;
  knight.stats.baseStats.weightLimit = 4;
  hero.ForceMakeCaches();
  Quest& hunt = MakeQuest("Hunt");
  hunt.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&fang, 5}}};
  hunt.rewardItems = {{&sword, 1}};
  hero.AcceptQuest(hunt.DataId());
  Give(fang, 6);
  EXPECT_FALSE(hero.CompleteQuest(hunt.DataId(), 0)) << "one fang keeps the place";
  EXPECT_THAT(messages.sent, ElementsAre(UITextKeys::UI_ERROR_WILL_OVERWHELMING));
  EXPECT_EQ(Carried(fang), 6);
  CharacterDataExtension::DecreaseItems(hero, fang.DataId(), 1);
  EXPECT_TRUE(hero.CompleteQuest(hunt.DataId(), 0)) << "what is handed in makes room";
  EXPECT_EQ(std::pair(Carried(fang), Carried(sword)), std::pair(0, 1));
}

// A random reward needs room for each possible item. Otherwise players with a full bag could try again until they get
// the one they want.
TEST_F(QuestTest, NobodyRefusesWhatLuckGives) {
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  game.instance.baseSlotLimit = 2;
  JunkItem &ruby = MakeItem("Ruby"), &glass = MakeItem("Glass"), &fang = MakeItem("Fang");
  Quest& hunt = MakeQuest("Hunt");
  hunt.randomRewardItems = {{&ruby, 1, 1}, {&glass, 1, 1}};
  hunt.canRepeat = true;
  hero.AcceptQuest(hunt.DataId());
  Give(ruby, 1);  // has room for more rubies, but not for glass
  Give(fang, 1);
  for (int i = 0; i < 20; ++i) ASSERT_FALSE(hero.CompleteQuest(hunt.DataId(), 0));
  CharacterDataExtension::DecreaseItems(hero, fang.DataId(), 1);
  for (int i = 0; i < 20; ++i) {
    ASSERT_TRUE(hero.CompleteQuest(hunt.DataId(), 0));
    hero.AcceptQuest(hunt.DataId());
  }
  EXPECT_EQ(Carried(ruby) + Carried(glass), 21);
  EXPECT_GT(Carried(glass), 0);
}

TEST_F(QuestTest, TwoTasksDoNotShareTheSameItems) {
  JunkItem& fang = MakeItem("Fang");
  Quest& hunt = MakeQuest("Hunt");
  hunt.canRepeat = true;
  hunt.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&fang, 5}},
                {.taskType = QuestTaskType::CollectItem, .itemAmount = {&fang, 3}}};
  hero.AcceptQuest(hunt.DataId());
  Give(fang, 7);
  EXPECT_FALSE(hero.CompleteQuest(hunt.DataId(), 0));
  EXPECT_THAT(messages.sent, ElementsAre(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS));
  EXPECT_EQ(Carried(fang), 7);
  Give(fang, 1);
  EXPECT_TRUE(hero.CompleteQuest(hunt.DataId(), 0));
  EXPECT_EQ(Carried(fang), 0);
  EXPECT_TRUE(hero.Quests().Empty()) << "it can be taken again";
}

TEST_F(QuestTest, KnowsWhomToKillAndWhomToTalkTo) {
  auto &wolf = game.Make<MonsterCharacter>("Wolf"), &bear = game.Make<MonsterCharacter>("Bear");
  auto &firstTalk = game.Make<NpcDialog>("FirstTalk"), &secondTalk = game.Make<NpcDialog>("SecondTalk");
  auto& smith = game.Spawn<NpcEntity>("Smith");
  Quest& quest = MakeQuest("Errand");
  quest.tasks = {{.monsterCharacterAmount = {&wolf, 1}},
                 {.monsterCharacterAmount = {&bear, 0}},
                 {.monsterCharacterAmount = {nullptr, 1}},
                 {.taskType = QuestTaskType::TalkToNpc, .talkToNpcDialog = &secondTalk},
                 {.taskType = QuestTaskType::TalkToNpc,
                  .npcEntity = Ref<NpcEntity>(&smith),
                  .talkToNpcDialog = &firstTalk,
                  .completeAfterTalked = true},
                 {.taskType = QuestTaskType::TalkToNpc, .npcEntity = Ref<NpcEntity>(&smith)}};
  EXPECT_THAT(quest.CacheKillMonsterIds(), ElementsAre(wolf.DataId()));

  int32_t task = 0;
  BaseNpcDialog* dialog = &secondTalk;
  bool completes = false;
  EXPECT_FALSE(quest.HaveToTalkToNpc(hero, smith, task, dialog, completes));
  EXPECT_EQ(task, -1);
  EXPECT_EQ(dialog, nullptr);
  hero.AcceptQuest(quest.DataId());
  EXPECT_TRUE(quest.HaveToTalkToNpc(hero, smith, task, dialog, completes));
  EXPECT_EQ(task, 4);
  EXPECT_EQ(dialog, &firstTalk);
  EXPECT_TRUE(completes);
  for (const int32_t done : {4, 5}) {  // both talks: the last one may still end the quest, after something else
    hero.Quests()[0]->completedTasks.push_back(done);
    EXPECT_TRUE(quest.HaveToTalkToNpc(hero, smith, task, dialog, completes));
    EXPECT_EQ(task, 5);
  }
}
