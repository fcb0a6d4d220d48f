#include "gamedata/NpcDialog.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "engine/base/Log.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "server/DadEzuServerStorageHandlers.h"
#include "tests/kit/TestGame.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using testing::ElementsAre;

namespace {

class Storages : public engine::Described<Storages, DadEzuServerStorageHandlers> {
 public:
  void OpenStorage(int64_t, IPlayerCharacterData&, const StorageId& id) override { opened.push_back(id.GetId()); }
  std::vector<std::string> opened;
};

class Warper : public engine::Described<Warper, BaseGameNetworkManager> {
 public:
  void WarpCharacter(WarpPortalType, BasePlayerCharacterEntity&, const std::string& mapName, const Vector3&, bool,
                     const Vector3&) override {
    warpedTo = mapName;
  }
  std::string warpedTo;
};

class NpcDialogTest : public testing::Test {
 protected:
  NpcDialog& Make(const char* name, NpcDialogType type = NpcDialogType::Normal) {
    auto& dialog = game.Make<NpcDialog>(name);
    dialog.type = type;
    return dialog;
  }
  // The dialog after an answer; null when the talk ends.
  BaseNpcDialog* Answer(NpcDialog& dialog, uint8_t menuIndex) {
    hero.NpcAction().currentNpcDialog = &dialog;
    dialog.GoToNextDialog(hero, menuIndex);
    return hero.NpcAction().currentNpcDialog;
  }
  Quest& MakeQuest(const char* name) {
    auto& quest = game.Make<Quest>(name);
    GameInstance::AddQuests({&quest});
    return quest;
  }

  TestGame game;
  BasePlayerCharacterEntity& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  NpcDialog &yes = Make("Yes"), &no = Make("No");
};

}  // namespace

// A player's program gets the dialog's number, and must find the same dialog by it.
TEST_F(NpcDialogTest, AreNumberedByTheirPlaceInTheGraph) {
  auto& guard = game.Make<NpcDialogGraph>("Guard");
  NpcDialog &hello = Make("Guard 1"), &bye = Make("Bye");  // the graph gives this name to another one
  guard.nodes = {&hello, &bye, nullptr};
  EXPECT_THAT(guard.GetDialogs(), ElementsAre(&hello, &bye, nullptr));
  EXPECT_EQ(hello.Id(), "Guard 0");
  EXPECT_EQ(bye.DataId(), GenericUtils::GenerateHashId("Guard 1"));

  hello.SetName("Guard 1");
  GameInstance::AddMapNpcs({{&game.Make<MapInfo>("Town"), {{.startDialog = &hello, .graph = &guard}}}});
  EXPECT_EQ(GameInstance::NpcDialogs().Get(hello.DataId()), &hello);
  EXPECT_EQ(GameInstance::NpcDialogs().Get(bye.DataId()), &bye);
}

TEST_F(NpcDialogTest, MenusLeadOnOrEndTheTalk) {
  NpcDialog &hello = Make("Hello"), &broken = Make("Broken", NpcDialogType::Warp);
  hero.SetLevel(3);
  hello.menus = {{.dialog = &yes},
                 {.isCloseMenu = true, .dialog = &yes},
                 {},
                 {.showConditions = {{.level = 3}, {.level = 4}}, .dialog = &yes},
                 {.dialog = &broken}};
  const engine::LogCapture log;
  EXPECT_EQ(Answer(hello, 0), &yes);
  for (uint8_t i = 1; i < 5; ++i) EXPECT_EQ(Answer(hello, i), nullptr) << int{i};
  EXPECT_TRUE(log.Has("Warp dialog's warp map is empty"));
  EXPECT_EQ(Answer(hello, 5), &hello) << "there is no such answer: it is asked again";
}

TEST_F(NpcDialogTest, ConditionsOfMenus) {
  using enum NpcDialogConditionType;
  auto& knight = game.Make<PlayerCharacter>("Knight");
  auto& elves = game.Make<Faction>("Elves");
  auto& fang = game.Make<JunkItem>("Fang");
  GameInstance::AddItems({&fang});
  Quest& quest = MakeQuest("Hunt");
  quest.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&fang, 1}}};
  hero.SetLevel(5);
  const auto passes = [&](NpcDialogCondition condition) { return condition.IsPass(hero); };
  EXPECT_TRUE(passes({.conditionType = LevelMoreThanOrEqual, .level = 5}));
  EXPECT_FALSE(passes({.conditionType = LevelMoreThanOrEqual, .level = 6}));
  EXPECT_TRUE(passes({.conditionType = LevelLessThanOrEqual, .level = 5}));
  EXPECT_FALSE(passes({.conditionType = LevelLessThanOrEqual, .level = 4}));
  EXPECT_FALSE(passes({.conditionType = FactionIs, .faction = &elves}));
  EXPECT_TRUE(passes({.conditionType = FactionIs}));
  hero.SetFactionId(elves.DataId());
  EXPECT_TRUE(passes({.conditionType = FactionIs, .faction = &elves}));
  EXPECT_FALSE(passes({.conditionType = PlayerCharacterIs, .playerCharacter = &knight}));
  hero.SetDataId(knight.DataId());
  EXPECT_TRUE(passes({.conditionType = PlayerCharacterIs, .playerCharacter = &knight}));

  const auto questStates = [&](Quest* of) {
    std::string passed;
    for (const auto type : {QuestNotStarted, QuestOngoing, QuestTasksCompleted, QuestCompleted})
      passed += passes({.conditionType = type, .quest = of}) ? '1' : '0';
    return passed;
  };
  EXPECT_EQ(questStates(nullptr), "1000");
  EXPECT_EQ(questStates(&quest), "1000");
  hero.AcceptQuest(quest.DataId());
  EXPECT_EQ(questStates(&quest), "0100");
  CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(fang, 1, 1));
  EXPECT_EQ(questStates(&quest), "0010");
  hero.CompleteQuest(quest.DataId(), 0);
  EXPECT_EQ(questStates(&quest), "0001");
}

TEST_F(NpcDialogTest, QuestsAreTakenGivenUpAndCompleted) {
  NpcDialog &offer = Make("Offer", NpcDialogType::Quest), &hello = Make("Hello");
  Quest& quest = MakeQuest("Hunt");
  offer.quest = &quest;
  offer.questAcceptedDialog = offer.questAbandonedDialog = offer.questCompletedDialog = &yes;
  offer.questDeclinedDialog = &no;
  hello.menus = {{.dialog = &offer}};
  quest.requirement.level = 5;
  hero.SetLevel(4);
  EXPECT_EQ(Answer(hello, 0), nullptr);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_ACCEPT_MENU_INDEX), nullptr) << "also when it is the first thing said";
  EXPECT_TRUE(hero.Quests().Empty());

  hero.SetLevel(5);
  EXPECT_EQ(Answer(hello, 0), &offer);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_DECLINE_MENU_INDEX), &no);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_COMPLETE_MENU_INDEX), nullptr);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_ACCEPT_MENU_INDEX), &yes);
  EXPECT_EQ(hero.Quests().Count(), 1);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_ABANDON_MENU_INDEX), &yes);
  EXPECT_TRUE(hero.Quests().Empty());
  EXPECT_EQ(Answer(offer, 4), nullptr);

  Answer(offer, NpcDialog::QUEST_ACCEPT_MENU_INDEX);
  quest.selectableRewardItems.resize(2);
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_COMPLETE_MENU_INDEX), nullptr) << "first a reward is chosen";
  EXPECT_EQ(hero.NpcAction().completingQuest, &quest);
  EXPECT_EQ(hero.NpcAction().npcDialogAfterSelectRewardItem, &yes);
  quest.selectableRewardItems.clear();
  EXPECT_EQ(Answer(offer, NpcDialog::QUEST_COMPLETE_MENU_INDEX), &yes);
  EXPECT_EQ(hero.NpcAction().completingQuest, nullptr);
}

TEST_F(NpcDialogTest, OtherKindsDoTheirWorkOnYes) {
  auto& town = game.Make<MapInfo>("Town");
  auto& storages = engine::CreateObject("Storages").AddComponent<Storages>();
  auto& warper = engine::CreateObject("Network").AddComponent<Warper>();
  GameInstance::ServerStorageHandlers() = Ref<IServerStorageHandlers>(&storages);
  hero.SetUserId("me");

  NpcDialog& rest = Make("Rest", NpcDialogType::SaveRespawnPoint);
  rest.saveRespawnMap = &town;
  rest.saveRespawnPosition = {1, 2, 3};
  rest.saveRespawnConfirmDialog = &yes;
  rest.saveRespawnCancelDialog = &no;
  EXPECT_EQ(Answer(rest, 1), &no);
  EXPECT_EQ(hero.RespawnMapName(), "");
  EXPECT_EQ(Answer(rest, 0), &yes);
  EXPECT_EQ(hero.RespawnMapName(), "Town");
  EXPECT_EQ(hero.RespawnPosition(), Vector3(1, 2, 3));
  EXPECT_EQ(Answer(rest, 2), nullptr);

  NpcDialog& travel = Make("Travel", NpcDialogType::Warp);
  travel.warpMap = &town;
  EXPECT_EQ(Answer(travel, 0), nullptr);
  EXPECT_EQ(warper.warpedTo, "Town");

  NpcDialog &bank = Make("Bank", NpcDialogType::PlayerStorage), &vault = Make("Vault", NpcDialogType::GuildStorage);
  bank.storageCancelDialog = &no;
  EXPECT_EQ(Answer(bank, 1), &no);
  EXPECT_EQ(Answer(bank, 0), nullptr);
  EXPECT_EQ(Answer(vault, 0), nullptr) << "without a guild there is none";
  hero.SetGuildId(15);
  Answer(vault, 0);
  EXPECT_THAT(storages.opened, ElementsAre("1_me", "2_15"));

  auto &ore = game.Make<JunkItem>("Ore"), &ring = game.Make<JunkItem>("Ring");
  GameInstance::AddItems({&ore, &ring});
  NpcDialog& smith = Make("Smith", NpcDialogType::CraftItem);
  smith.itemCraft = {.craftingItem = &ring, .amount = 1, .craftRequirements = {{&ore, 1}}};
  smith.craftDoneDialog = &yes;
  smith.craftNotMeetRequirementsDialog = &no;
  EXPECT_EQ(Answer(smith, 0), &no);
  CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(ore, 1, 1));
  EXPECT_EQ(Answer(smith, 0), &yes);
  EXPECT_TRUE(CharacterDataExtension::HasOneInNonEquipItems(hero, ring.DataId()));
}
