// Talks between players and townspeople: quests, shops, and the marks above their heads.
#include "engine/physics/Colliders3D.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/NpcDialog.h"
#include "gamedata/Quest.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientGenericActions.h"
#include "tests/net/Town.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;
using engine::Str;

namespace {

// A smith with a quest for ore, who sells nails for 10 gold.
void MakeSmith() {
  engine::Assets& assets = engine::App::Current().assets;
  const auto dialog = [&](const char* name, NpcDialogType type = NpcDialogType::Normal) -> NpcDialog& {
    auto& made = assets.Create<NpcDialog>(name);
    made.type = type;
    return made;
  };
  NpcDialog &hello = dialog("Hello"), &offer = dialog("Offer", NpcDialogType::Quest), &luck = dialog("Luck");
  NpcDialog &where = dialog("Where"), &shop = dialog("Shop", NpcDialogType::Shop);
  auto &ore = assets.Create<JunkItem>("Ore"), &nail = assets.Create<JunkItem>("Nail");
  auto& quest = assets.Create<Quest>("Errand");
  ore.maxStack = nail.maxStack = 10;
  GameInstance::AddItems({&ore, &nail});
  GameInstance::AddQuests({&quest});

  auto& villager = assets.Create<PlayerCharacter>("Villager");
  villager.stats.baseStats = {.hp = 100};
  GameInstance::AddCharacters({&villager});

  engine::GameObject& smith = assets.CreateTemplate("Smith");
  auto& entity = smith.AddComponent<NpcEntity>();
  smith.AddComponent<engine::CapsuleCollider>();
  hello.menus = {{.dialog = &offer}, {.dialog = &shop}};
  offer.quest = &quest;
  offer.questAcceptedDialog = &luck;
  shop.sellItems = {{.item = &nail, .sellPrice = 10}};
  quest.tasks = {{.taskType = QuestTaskType::CollectItem, .itemAmount = {&ore, 2}},
                 {.taskType = QuestTaskType::TalkToNpc,
                  .npcEntity = &entity,
                  .talkToNpcDialog = &where,
                  .completeAfterTalked = true}};
  quest.selectableRewardItems = {{&ore, 1}, {&nail, 5}};
  quest.rewardExp = 30;
  quest.rewardGold = 7;
  GameInstance::AddNpcDialogs({&hello});
}

class Talk : public testing::Test {
 protected:
  Talk() {
    smith.transform->SetPosition({2, 0, 0});
    town.host.Run([&] {
      hero.SetDataId(engine::App::Current().assets.Load<PlayerCharacter>("Villager")->DataId());
      hero.ForceMakeCaches();
      hero.SetCurrentHp(hero.MaxHp());
      for (const char* name : {"Hello", "Offer", "Luck", "Where", "Shop"}) names[Dialog(name).DataId()] = name;
    });
    town.Seconds(0.2);
    town.At(0, [&] {
      PlayerCharacterNpcActionComponent& talk = Mine();
      talk.onShowNpcDialog.Add(nullptr, [&](int32_t id) { seen += id ? names[id] + "; " : "-; "; });
      talk.onShowQuestRewardItemSelection.Add(nullptr, [&](int32_t) { seen += "choose; "; });
      talk.onShowNpcRepairItem.Add(nullptr, [&] { seen += "repair; "; });
      ClientGenericActions::OnNotifyRewardExp().Add(nullptr, [&](int32_t exp) { seen += Str(exp, " exp; "); });
      ClientGenericActions::OnNotifyRewardGold().Add(nullptr, [&](int32_t gold) { seen += Str(gold, " gold; "); });
      ClientGenericActions::OnClientReceiveGameMessage().Add(
          nullptr, [&](UITextKeys message) { seen += Str("message ", static_cast<int>(message), "; "); });
    });
  }
  static NpcDialog& Dialog(const char* name) { return *engine::App::Current().assets.Load<NpcDialog>(name); }
  PlayerCharacterNpcActionComponent& Mine() { return town.GameNet::At(0, hero)->NpcAction(); }
  // What the player's program shows after `work`.
  template <class Work>
  std::string After(const Work& work) {
    seen.clear();
    town.clients[0]->Run([&] { work(Mine()); });
    town.Seconds(0.2);
    return seen;
  }
  std::string Greet() {
    return After([&](auto& talk) { talk.CallServerNpcActivate(smith.ObjectId()); });
  }
  std::string Choose(uint8_t menu) {
    return After([&](auto& talk) { talk.CallServerSelectNpcDialogMenu(menu); });
  }
  void FindOre() {
    town.host.Run([&] {
      CharacterDataExtension::IncreaseItems(
          hero, CharacterItem::Create(*engine::App::Current().assets.Load<JunkItem>("Ore"), 1, 2));
    });
  }
  int Count(const char* item) {
    return town.host.Run([&] {
      return CharacterDataExtension::CountNonEquipItems(hero,
                                                        engine::App::Current().assets.Load<JunkItem>(item)->DataId());
    });
  }

  Town town{{{"Mia", 0}}, MakeSmith};
  Town::Hero& hero = *town.heroes[0];
  // Only the server knows the dialog that its map gives the NPC.
  NpcEntity& smith =
      town.Spawn<NpcEntity>("Smith", Town::NOBODY, [](NpcEntity& made) { made.startDialog = &Dialog("Hello"); });
  std::map<int32_t, std::string> names;
  std::string seen;
};

}  // namespace

TEST_F(Talk, TakesAQuestAndHandsItIn) {
  EXPECT_EQ(Greet(), "Hello; ");
  EXPECT_EQ(Choose(0), "Offer; ");
  EXPECT_EQ(Choose(NpcDialog::QUEST_ACCEPT_MENU_INDEX), "Luck; ");
  EXPECT_EQ(Greet(), "Where; ") << "the quest sends her here, but the ore is missing";
  EXPECT_EQ(hero.Quests()[0]->completedTasks, std::vector{1});
  for (const bool isTracking : {true, false}) {
    town.At(0, [&] {
      GameInstance::PlayingCharacterEntity()->CallServerChangeQuestTracking(hero.Quests()[0]->dataId, isTracking);
    });
    town.Seconds(0.2);
    EXPECT_EQ(town.GameNet::At(0, hero)->Quests()[0]->isTracking, isTracking);
  }
  FindOre();
  const auto greetAndWalkOn = [&](auto& talk) {
    talk.CallServerNpcActivate(smith.ObjectId());
    talk.CallServerHideNpcDialog();
  };
  EXPECT_EQ(After(greetAndWalkOn), "-; ") << "the choice would do nothing";
  EXPECT_EQ(Greet(), "-; choose; ");
  const auto take = [&](uint8_t reward) {
    return After([&](auto& talk) { talk.CallServerSelectQuestRewardItem(reward); });
  };
  EXPECT_EQ(take(2), "message 37; ") << "she may choose again";
  EXPECT_EQ(take(1), "30 exp; 7 gold; Where; ");
  EXPECT_EQ(take(1), "");
  EXPECT_TRUE(hero.Quests()[0]->isComplete);
  EXPECT_EQ(std::pair(Count("Ore"), Count("Nail")), std::pair(0, 5));
  FindOre();
  EXPECT_FALSE(town.host.Run([&] { return hero.CompleteQuest(hero.Quests()[0]->dataId, 1); })) << "it is done";
  EXPECT_EQ(Greet(), "Hello; ");
  const auto walk = [&] { return After([](auto& talk) { talk.CallServerHideNpcDialog(); }); };
  EXPECT_EQ(walk(), "-; ");
  EXPECT_EQ(walk(), "") << "the host knows";
  EXPECT_EQ(Choose(0), "") << "nobody listens";
  Greet();
  EXPECT_EQ(walk(), "-; ");
}

TEST_F(Talk, BuysWhatThePurseAllows) {
  town.host.Run([&] { hero.SetGold(25); });
  const auto buy = [&](int16_t index, int16_t amount) {
    return After([&](auto& talk) { talk.CallServerBuyNpcItem(index, amount); });
  };
  EXPECT_EQ(buy(0, 1), "");
  Greet();
  EXPECT_EQ(buy(0, 1), "") << "not in the shop yet";
  EXPECT_EQ(Choose(1), "Shop; ");
  EXPECT_EQ(buy(0, 3), "message 24; ");
  for (const auto& [index, amount] : {std::pair(0, 0), {0, -1}, {0, -32768}, {1, 1}, {-1, 1}})
    EXPECT_EQ(buy(static_cast<int16_t>(index), static_cast<int16_t>(amount)), "");
  EXPECT_EQ(buy(0, 32767), "message 24; ");
  EXPECT_EQ(std::pair(hero.Gold(), Count("Nail")), std::pair(25, 0));
  buy(0, 2);
  EXPECT_EQ(std::pair(hero.Gold(), Count("Nail")), std::pair(5, 2));
  town.host.Run([&] { hero.SetGold(2'000'000'000); });
  EXPECT_EQ(buy(0, 32767), "message 7; ") << "everybody would wait for so many stacks";
  EXPECT_EQ(Count("Nail"), 2);
}

TEST_F(Talk, MakesRoomForTheSmithsTools) {
  using Npc = PlayerCharacterNpcActionComponent;
  for (const auto show :
       {&Npc::CallOwnerShowNpcRefineItem, &Npc::CallOwnerShowNpcDismantleItem, &Npc::CallOwnerShowNpcRepairItem}) {
    seen.clear();
    town.host.Run([&] { (hero.NpcAction().*show)(); });
    town.Seconds(0.2);
    EXPECT_TRUE(seen.starts_with("-; ")) << seen;
  }
}

TEST_F(Talk, NeedsBothToBeThere) {
  smith.transform->SetPosition({4, 0, 0});
  EXPECT_EQ(Greet(), "message 96; ");
  smith.transform->SetPosition({1, 0, 0});
  EXPECT_EQ(After([&](auto& talk) { talk.CallServerNpcActivate(hero.ObjectId()); }), "");
  EXPECT_EQ(After([](auto& talk) { talk.CallServerNpcActivate(9999); }), "");
  EXPECT_EQ(Greet(), "Hello; ");
  town.host.Run([&] { hero.SetCurrentHp(0); });
  town.Seconds(0.2);
  EXPECT_EQ(Greet(), "");
}

// Whether the player's program knows of new, running and finished quests, for the marks above heads.
TEST_F(Talk, PeopleKnowWhatTheirQuestsAreToSomebody) {
  const auto marks = [&] {
    town.Seconds(0.2);
    const NpcEntity& seen = *town.GameNet::At(0, smith);
    return town.At(0, [&] {
      BasePlayerCharacterEntity* me = GameInstance::PlayingCharacterEntity().Get();
      return Str(int{seen.HaveNewQuests(me)}, int{seen.HaveInProgressQuests(me)}, int{seen.HaveTasksDoneQuests(me)});
    });
  };
  EXPECT_EQ(marks(), "100");
  town.At(0, [] { Dialog("Hello").menus[0].showConditions = {{.level = 99}}; });
  EXPECT_EQ(marks(), "000") << "the smith doesn't offer it yet";
  town.At(0, [] { Dialog("Hello").menus[0].showConditions.clear(); });
  town.host.Run([&] {
    EXPECT_FALSE(smith.HaveNewQuests(nullptr));
    hero.AcceptQuest(engine::App::Current().assets.Load<Quest>("Errand")->DataId());
  });
  EXPECT_EQ(marks(), "010");
  town.host.Run([] { engine::App::Current().assets.Load<Quest>("Errand")->tasks[1].talkToNpcDialog = nullptr; });
  EXPECT_EQ(Greet(), "Hello; ") << "a task without words of its own leaves the usual ones";
  FindOre();
  EXPECT_EQ(marks(), "011");
  town.host.Run([&] { hero.CompleteQuest(hero.Quests()[0]->dataId, 0); });
  EXPECT_EQ(marks(), "000");
}
