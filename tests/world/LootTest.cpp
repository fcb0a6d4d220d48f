#include "core/localisation/LanguageManager.h"
#include "gamedata/EquipmentItems.h"
#include "inventory/ItemStacks.h"
#include "tests/combat/Monsters.h"
#include "tests/kit/TestNet.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/WorldSpawnAreas.h"

using namespace Kalvora;

namespace {

class Loot : public testing::Test, public Glade {
 protected:
  Loot() {
    for (JunkItem* item : {&apple, &pear}) item->maxStack = 99;
    GameInstance::AddItems({&apple, &pear});
    game.instance.itemDropEntityPrefab = &MakePrefab<ItemDropEntity>("entities/Drop");
    engine::CreateObject("Ground").AddComponent<engine::BoxCollider>().SetSize({100, 0.01f, 100});
    bag = &MakePrefab<ItemsContainerEntity>("entities/Bag");
  }
  template <class T>
  T& MakePrefab(const std::string& path) {
    GameObject& object = game.assets.CreateTemplate(path);
    object.AddComponent<engine::SphereCollider>().SetTrigger(true);
    return object.AddComponent<T>();
  }
  static CharacterItemPtr Some(const BaseItem& item, int16_t amount) { return CharacterItem::Create(item, 1, amount); }

  JunkItem &apple = game.Make<JunkItem>("Apple"), &pear = game.Make<JunkItem>("Pear");
  ItemsContainerEntity* bag = nullptr;
};

}  // namespace

TEST_F(Loot, IsKeptForThoseWhoHaveEarnedItForAWhile) {
  Fighter& other = MakeHero("Other");
  const auto expect = [&](auto& loot) {
    EXPECT_TRUE(loot.IsAbleToLoot(hero));
    EXPECT_FALSE(loot.IsAbleToLoot(other));
    game.Seconds(5.1);
    EXPECT_TRUE(loot.IsAbleToLoot(other));
  };
  expect(*ItemDropEntity::DropItem(hero, Some(apple, 3), {"Hero"}));
  expect(*ItemsContainerEntity::DropItems(bag, hero, {Some(apple, 3)}, {"Hero"}, 60));
  EXPECT_TRUE(ItemDropEntity::DropItem(hero, Some(apple, 3), {})->IsAbleToLoot(other));
}

TEST_F(Loot, IsTakenOnce) {
  Ref<ItemDropEntity> drop = ItemDropEntity::DropItem(hero, Some(apple, 3), {});
  EXPECT_EQ(drop->Title(), apple.Title());
  EXPECT_LE(Distance(drop->transform->Position(), hero.transform->Position()), 1.5f);
  hero.transform->SetPosition({9, 0, 0});
  game.Frame();
  hero.CallServerPickupItem(drop->ObjectId());
  game.Frames(3);
  ASSERT_TRUE(drop) << "too far away";
  hero.transform->SetPosition({});
  hero.CallServerPickupItem(drop->ObjectId());
  hero.CallServerPickupItem(drop->ObjectId());
  game.Frames(3);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, apple.DataId()), 3);
  EXPECT_FALSE(drop);
}

TEST_F(Loot, WaitsForAHandThatIsStillStriking) {
  const Ref<ItemDropEntity> drop = ItemDropEntity::DropItem(hero, Some(apple, 3), {});
  game.Frame();
  hero.animActionType = AnimActionType::AttackRightHand;
  hero.CallServerPickupItem(drop->ObjectId());
  game.Frames(30);
  EXPECT_TRUE(drop);
  hero.animActionType = AnimActionType::None;
  game.Frames(3);
  EXPECT_FALSE(drop);
}

TEST_F(Loot, IsInReachHoweverMuchLiesAround) {
  std::vector<const ItemDropEntity*> heap;
  for (int i = 0; i < 600; ++i) heap.push_back(ItemDropEntity::DropItem(hero, Some(apple, 1), {}));
  game.Frame();
  EXPECT_EQ(std::ranges::count_if(heap, [&](const auto* drop) { return hero.IsGameEntityInDistance(*drop, 3, true); }),
            600);
}

// Loot that is kept for a player comes first when the player picks up everything around, however much else lies there.
TEST_F(Loot, ThatIsKeptForSomebodyComesFirstHoweverMuchLiesAround) {
  for (int i = 0; i < 300; ++i) ItemDropEntity::DropItem(hero, Some(apple, 1), {});
  ItemDropEntity::DropItem(hero, Some(pear, 1), {hero.Id()});
  game.Frame();
  hero.CallServerPickupNearbyItems();
  game.Frames(2);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, pear.DataId()), 1);
}

// Picking up all around is limited to as often as a person clicks: each time takes the host a search among thousands of
// items.
TEST_F(Loot, IsGatheredNoOftenerThanAnybodyClicks) {
  for (int i = 0; i < 120; ++i) hero.CallServerPickupNearbyItems();
  game.Frame();
  ItemDropEntity::DropItem(hero, Some(apple, 3), {});
  const auto applesAfter = [&](double seconds) {
    game.Seconds(seconds);
    hero.CallServerPickupNearbyItems();
    game.Frames(2);
    return CharacterDataExtension::CountNonEquipItems(hero, apple.DataId());
  };
  EXPECT_EQ(applesAfter(0.05), 0);
  EXPECT_EQ(applesAfter(0.4), 3);
}

TEST_F(Loot, GoesWhenNobodyComes) {
  game.instance.itemAppearDuration = 10;
  const Ref<ItemDropEntity> drop = ItemDropEntity::DropItem(hero, Some(apple, 3), {});
  const Ref<ItemsContainerEntity> corpse = ItemsContainerEntity::DropItems(bag, hero, {Some(apple, 3)}, {}, 10);
  game.Seconds(9.8);
  EXPECT_TRUE(drop && corpse);
  game.Seconds(0.4);
  EXPECT_FALSE(drop || corpse);
}

TEST_F(Loot, IsTakenOutOfCorpsesOneByOne) {
  const Ref<ItemsContainerEntity> corpse =
      ItemsContainerEntity::DropItems(bag, hero, {Some(apple, 3), Some(pear, 1)}, {}, 60);
  hero.SetTitle("Hero");
  EXPECT_EQ(corpse->Title(), bag->EntityTitle());
  game.Frame();
  hero.CallServerPickupItemFromContainer(corpse->ObjectId(), 0, 2);
  game.Frames(2);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, apple.DataId()), 2);
  EXPECT_EQ(corpse->items.Count(), 2);
  hero.CallServerPickupAllItemsFromContainer(corpse->ObjectId());
  game.Frames(2);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, apple.DataId()), 3);
  EXPECT_FALSE(corpse);
  const Ref<ItemsContainerEntity> next = ItemsContainerEntity::DropItems(bag, hero, {Some(pear, 1)}, {}, 60);
  EXPECT_EQ(next->Title(), "Hero's corpse");
  game.Frame();
  hero.CallServerPickupItemFromContainer(next->ObjectId(), 0, 1);
  game.Frames(2);
  EXPECT_FALSE(next) << "nothing is left in it";
}

TEST_F(Loot, LiesWhereItsDropperStandsNotOnTheRoof) {
  for (const float roof : {2.5f, 3.0f, 4.5f}) {
    GameObject& above = engine::CreateObject("Roof");
    above.transform.SetPosition({0, roof, 0});
    above.AddComponent<engine::BoxCollider>().SetSize({100, 0.2f, 100});
    game.Frames(2);
    const ItemDropEntity* drop = ItemDropEntity::DropItem(hero, Some(apple, 1), {});
    ASSERT_TRUE(drop);
    EXPECT_LT(drop->transform->Position().y, 0.1f) << roof;
    engine::Destroy(above);
  }
}

TEST_F(Loot, WithoutATemplateStaysInTheBag) {
  game.instance.itemDropEntityPrefab = nullptr;
  hero.NonEquipItems().Add(Some(apple, 3));
  hero.CallServerDropItem(0, 2);
  game.Frames(2);
  EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(hero, apple.DataId()), 3);
}

TEST_F(Loot, IsNotSownByOnePlayer) {
  hero.NonEquipItems().Add(Some(apple, 500));
  for (int i = 0; i < 500; ++i) hero.CallServerDropItem(0, 1);
  game.Frames(2);
  EXPECT_GT(CharacterDataExtension::CountNonEquipItems(hero, apple.DataId()), 350);
}

TEST_F(Loot, OfAPlaceIsDrawnAndComesBack) {
  auto& basket = MakePrefab<ItemDropEntity>("entities/Basket");
  basket.randomItems = {{.item = &apple, .minAmount = 0, .maxAmount = 1, .dropRate = 0},
                        {.item = &pear, .minAmount = 2, .maxAmount = 3, .dropRate = 0}};
  auto& area = engine::CreateObject("Area").AddComponent<ItemDropSpawnArea>();
  area.entityTemplate = &basket;
  area.SpawnAll();
  const auto find = [&]() -> ItemDropEntity* {
    for (const engine::NetworkObject* object : Host().SpawnedObjects())
      if (auto* drop = object->gameObject->GetComponent<ItemDropEntity>()) return drop;
    return nullptr;
  };
  game.Frame();
  ASSERT_TRUE(find());
  ASSERT_EQ(find()->DropItems().size(), 1u) << "never empty";
  const CharacterItem& drawn = *find()->DropItems()[0];
  EXPECT_EQ(drawn.amount, drawn.dataId == apple.DataId() ? 1 : 2);
  game.Seconds(70);
  ASSERT_TRUE(find()) << "it waits";
  find()->PickedUp();
  game.Seconds(4.8);
  EXPECT_FALSE(find());
  game.Seconds(0.4);
  EXPECT_TRUE(find());
}
