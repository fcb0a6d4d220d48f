// The windows for loot in bags and on the ground. Each click takes the item that the player saw.
#include <gmock/gmock.h>

#include "engine/physics/Colliders3D.h"
#include "gamedata/Quest.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/kit/HeroWindow.h"
#include "tests/kit/ItemLists.h"
#include "ui/character/UICharacterStats.h"
#include "ui/framework/UIBlockController.h"
#include "ui/hud/UIItemsContainer.h"
#include "ui/hud/UIPickupItemList.h"
#include "ui/hud/UIQuestRewardItemSelection.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/PlayerCharacterNpcActionComponent.h"

using namespace Kalvora;

namespace {

struct Bag : HeroWindow {
  explicit Bag(const char* layout = "ui/hud/ItemsContainer") : HeroWindow(layout) { hero.NonEquipItems().Clear(); }
  ItemsContainerEntity& Leave(const std::string& items) {
    CharacterItemList left;
    Fill(left, items);
    for (const CharacterItemPtr& item : left) item->id = item->GetItem()->Id();
    ItemsContainerEntity* made = ItemsContainerEntity::DropItems(&corpse, hero, left.Items(), {}, 60);
    Frame();
    return *made;
  }
  template <class T>
  T& MakePrefab(const char* path) {
    engine::GameObject& object = assets.CreateTemplate(path);
    object.AddComponent<engine::SphereCollider>().SetTrigger(true);
    return object.AddComponent<T>();
  }
  std::string Carried() {
    Frames(2);
    return Show(hero.NonEquipItems());
  }
  ItemsContainerEntity& corpse = MakePrefab<ItemsContainerEntity>("entities/Corpse");
};

}  // namespace

TEST(UIItemsContainer, TakesWhatIsClickedOrEverything) {
  Bag bag;
  ItemsContainerEntity& corpse = bag.Leave("Letter Stone*20 Potion*3 Ruby");
  auto& window = bag.Get<UIItemsContainer>("Window");
  window.Show(corpse);
  bag.Frames(2);
  EXPECT_EQ(bag.Carried(), "") << "nothing is taken that nobody has clicked";
  bag.Click("Stone");
  EXPECT_EQ(bag.Carried(), "Stone*20");
  bag.Click("Letter");
  EXPECT_EQ(bag.Carried(), "Stone*20 Letter");
  bag.Click("Take all");
  EXPECT_EQ(bag.Carried(), "Stone*20 Letter Potion*3 Ruby");

  ItemsContainerEntity& other = bag.Leave("Potion");
  window.Show(other);
  bag.hero.transform->SetPosition({50, 0, 0});
  bag.Frames(2);
  EXPECT_FALSE(window.IsVisible());
  window.Show(other);
  bag.Frames(2);
  EXPECT_FALSE(window.IsVisible()) << "it is too far";
}

// On a slow connection, clicks made while a request is under way are carried out when the list has changed.
TEST(UIItemsContainer, LosesNoClickOfQuickHands) {
  Bag bag;
  ItemsContainerEntity& corpse = bag.Leave("Letter Stone*20 Potion*3 Ruby");
  auto& window = bag.Get<UIItemsContainer>("Window");
  window.Show(corpse);
  bag.Frames(2);
  const auto entries = window.uiContainer->GetComponentsInChildren<UICharacterItem>();
  for (const size_t clicked : {0u, 2u, 3u}) entries[clicked]->OnClickSelect();
  bag.Frames(5);
  EXPECT_EQ(bag.Carried(), "Letter Potion*3 Ruby");
}

TEST(UIItemsContainer, TakesAfterABlowAndAtTheFirstClickAfterARefusal) {
  Bag bag;
  ItemsContainerEntity& corpse = bag.Leave("Letter Stone*20 Ruby");
  bag.Get<UIItemsContainer>("Window").Show(corpse);
  bag.Frames(2);
  bag.hero.animActionType = AnimActionType::AttackRightHand;
  bag.Click("Ruby");
  EXPECT_EQ(bag.Carried(), "");
  bag.hero.animActionType = AnimActionType::None;
  EXPECT_EQ(bag.Carried(), "Ruby");

  bag.instance.inventorySystem = InventorySystem::LimitSlots;  // and the hero has none
  bag.Click("Stone");
  EXPECT_EQ(bag.Carried(), "Ruby");
  bag.instance.inventorySystem = InventorySystem::Simple;
  corpse.items.RemoveAt(0);  // another player takes the letter
  bag.Frames(2);
  bag.Click("Stone");
  EXPECT_EQ(bag.Carried(), "Ruby Stone*20");
}

TEST(UIItemsContainer, AsksHowManyOfTheStackThatWasClicked) {
  Bag bag;
  ItemsContainerEntity& corpse = bag.Leave("Letter Stone*20 Potion*9");
  auto& window = bag.Get<UIItemsContainer>("Window");
  window.doNotAskForAmount = false;
  window.Show(corpse);
  bag.Frames(2);
  auto& question = *UISceneGlobal::Singleton()->uiInputDialog;
  bag.Click("Stone");
  ASSERT_TRUE(question.IsVisible());
  EXPECT_EQ(question.InputFieldText(), "20");
  question.SetInputFieldText("12");
  corpse.items.RemoveAt(0);  // another player takes the letter, and the list moves up
  question.OnClickConfirm();
  EXPECT_EQ(bag.Carried(), "Stone*12");

  bag.Click("Potion");
  corpse.items.RemoveAt(1);
  question.OnClickConfirm();
  EXPECT_EQ(bag.Carried(), "Stone*12") << "they are gone";
}

TEST(UIPickupItemList, ShowsTheNearestFirst) {
  Bag bag("ui/hud/PickupItems");
  bag.hero.gameObject->AddComponent<engine::CapsuleCollider>();
  bag.instance.pickUpItemDistance = 3;
  engine::CreateObject("Controller").AddComponent<BasePlayerCharacterController>();
  auto& window = bag.Get<UIPickupItemList>("Window");
  engine::GameObject& object = engine::CreateObject("Manager");
  object.SetActive(false);
  object.AddComponent<UIPickupItemManager>().uiList = &window;
  object.SetActive(true);
  EXPECT_FALSE(window.IsVisible());
  bag.instance.itemDropEntityPrefab = &bag.MakePrefab<ItemDropEntity>("entities/Drop");
  for (const auto& [item, distance] : {std::pair<BaseItem*, float>{&bag.potion, 2}, {&bag.stone, 1}, {&bag.ruby, 9}})
    ItemDropEntity::DropItem(bag.instance.itemDropEntityPrefab, LootPlace{.position = {distance, 0, 0}},
                             bag.Piece(*item), {}, 60);
  bag.Seconds(0.2);
  ASSERT_TRUE(window.IsVisible());
  std::string listed;
  for (const auto* entry : window.uiContainer->GetComponentsInChildren<UICharacterItem>())
    listed += entry->Item()->Id() + " ";
  EXPECT_EQ(listed, "Stone Potion ");
  bag.instance.inventorySystem = InventorySystem::LimitSlots;  // the hero's bag is full
  bag.Click("Potion");
  bag.Seconds(0.2);
  EXPECT_EQ(bag.Carried(), "");
  bag.instance.inventorySystem = InventorySystem::Simple;
  bag.Click("Potion");
  bag.Seconds(0.2);
  EXPECT_EQ(bag.Carried(), "Potion");
  bag.Click("Take all");
  bag.Seconds(0.2);
  EXPECT_EQ(bag.Carried(), "Potion Stone");
  EXPECT_FALSE(window.IsVisible());

  // Attackers can drop thousands of items around a player. Only the nearest are listed, or each frame would be slow.
  constexpr size_t LISTED = 50;
  for (size_t i = 0; i < 2 * LISTED; ++i)
    ItemDropEntity::DropItem(bag.instance.itemDropEntityPrefab, LootPlace{.position = {1, 0, 0}}, bag.Piece(bag.stone),
                             {}, 60);
  bag.Seconds(0.2);
  EXPECT_EQ(window.uiContainer->GetComponentsInChildren<UICharacterItem>().size(), LISTED);
}

// What luck adds to a piece is only known once somebody has it.
TEST(UIQuestRewardItemSelection, PromisesNothingThatLuckMayRefuse) {
  Bag bag("ui/hud/QuestReward");
  bag.dagger.increaseStats.baseStats.mp = 5;
  auto& stats = bag.dagger.randomBonus.randomCharacterStats;
  stats.minHp = 10, stats.maxHp = 30, stats.hpApplyRate = 1;
  auto& quest = bag.Make<Quest>("Errand");
  quest.selectableRewardItems = {{&bag.dagger, 1}};
  GameInstance::AddQuests({&quest});
  auto& window = bag.Get<UIQuestRewardItemSelection>("Window");
  window.UpdateData(quest.DataId());
  bag.Open();
  const auto told = [&] {
    bag.Frames(2);
    const auto& dialog = *window.uiDialog;
    return dialog.uiIncreaseStats->IsVisible() ? dialog.uiIncreaseStats->Data() : CharacterStats();
  };
  EXPECT_EQ(told(), (CharacterStats{.mp = 5}));
  window.uiDialog->SetData({bag.Piece(bag.dagger), InventoryType::Unknow});
  EXPECT_GE(told().hp, 10) << "of a piece that is there, all is told";
}

TEST(UIQuestRewardItemSelection, HasTheWeaponOfHisKindChosen) {
  Bag bag("ui/hud/QuestReward");
  auto& quest = bag.Make<Quest>("Errand");
  quest.selectableRewardItems = {{&bag.potion, 1}, {&bag.bow, 1}, {&bag.dagger, 1}, {&bag.sword, 1}};
  GameInstance::AddQuests({&quest});
  auto& window = bag.Get<UIQuestRewardItemSelection>("Window");
  for (const char* time : {"the first time", "again, after closing it"}) {
    window.UpdateData(quest.DataId());
    bag.Open();
    EXPECT_EQ(window.CacheSelectionManager().SelectedUI()->Item(), &bag.dagger) << time;
    window.Hide();
  }
}

TEST(UIQuestRewardItemSelection, AlwaysHasOneChosen) {
  Bag bag("ui/hud/QuestReward");
  auto& quest = bag.Make<Quest>("Errand");
  quest.selectableRewardItems = {{&bag.dagger, 1}, {}, {&bag.potion, 5}};
  GameInstance::AddQuests({&quest});
  bag.hero.AcceptQuest(quest.DataId());
  auto& window = bag.Get<UIQuestRewardItemSelection>("Window");
  window.UpdateData(quest.DataId());
  bag.Open();
  ASSERT_TRUE(window.CacheSelectionManager().SelectedUI());
  EXPECT_EQ(window.CacheSelectionManager().SelectedUI()->Item(), &bag.dagger);
  bag.Click("Potion");
  bag.Click("Potion");
  const auto choose = [&](engine::KeyCode key) {
    bag.hand.Key(key);
    bag.Frame();
    return window.CacheSelectionManager().SelectedUI()->Item();
  };
  EXPECT_EQ(choose(engine::KeyCode::Alpha1), &bag.dagger);
  EXPECT_EQ(choose(engine::KeyCode::Alpha9), &bag.dagger);
  EXPECT_EQ(choose(engine::KeyCode::Alpha2), &bag.potion);
  EXPECT_TRUE(UIBlockController::IsBlockController()) << "the keys use no skills meanwhile";
  bag.hero.NpcAction().completingQuest = &quest;
  bag.Click("I'll take this");
  EXPECT_EQ(bag.Carried(), "Potion*5");
  EXPECT_FALSE(window.IsVisible());
}
