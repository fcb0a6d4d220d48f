#include "world/objects/HarvestableEntity.h"

#include "gamedata/EquipmentItems.h"
#include "gamedata/Harvestable.h"
#include "gamedata/Skill.h"
#include "inventory/ItemStacks.h"
#include "net/server/DefaultServerMessages.h"
#include "tests/combat/Monsters.h"
#include "world/objects/ItemDropEntity.h"

using namespace Kalvora;

namespace {

class Messages : public Described<Messages, DefaultServerGameMessageHandlers> {
 public:
  void SendGameMessage(engine::ConnectionId, UITextKeys) override { ++sent; }
  void NotifyRewardItem(engine::ConnectionId, int32_t, int16_t amount) override { given += amount; }
  int sent = 0, given = 0;
};

// A tree that gives different items to axes and to a splitting spell.
class Harvesting : public testing::Test, public Glade {
 protected:
  Harvesting() {
    axe.weaponType = &game.Make<WeaponType>("Axes");
    sword.weaponType = &game.Make<WeaponType>("Swords");
    axe.harvestDamageAmount = {.baseAmount = {10, 10}, .amountIncreaseEachLevel = {5, 5}};
    sword.harvestDamageAmount = axe.harvestDamageAmount;
    split.harvestType = HarvestType::BasedOnSkill;
    split.harvestDamageAmount = {.baseAmount = {40, 40}};
    chop.harvestType = HarvestType::BasedOnWeapon;
    log.maxStack = sap.maxStack = 99;
    GameInstance::AddItems({&axe, &sword, &log, &sap});
    data.harvestEffectivenesses = {{axe.weaponType, 2, {{&log, 0.1f, 1}}}};
    data.skillHarvestEffectivenesses = {{&split, 1, {{&sap, 0.05f, 1}}}};
    data.expPerDamage = 3;

    GameObject& object = game.assets.CreateTemplate("entities/Drop");
    object.AddComponent<engine::SphereCollider>().SetTrigger(true);
    game.instance.itemDropEntityPrefab = &object.AddComponent<ItemDropEntity>();
    tree.harvestable = &data;
  }
  void Hit(const HitWith& with) { tree.ApplyDamage({}, hero.GetInfo(), {}, with, 1); }
  static CharacterItemPtr Held(const BaseItem& item, int16_t level = 1) { return CharacterItem::Create(item, level); }
  int32_t Carried(const BaseItem& item) const {
    return CharacterDataExtension::CountNonEquipItems(hero, item.DataId());
  }
  static std::vector<const ItemDropEntity*> Drops() {
    std::vector<const ItemDropEntity*> drops;
    for (const engine::NetworkObject* object : Host().SpawnedObjects())
      if (const auto* drop = object->gameObject->GetComponent<ItemDropEntity>()) drops.push_back(drop);
    return drops;
  }

  WeaponItem &axe = game.Make<WeaponItem>("Axe"), &sword = game.Make<WeaponItem>("Sword");
  Skill &split = game.Make<Skill>("Split"), &chop = game.Make<Skill>("Chop"), &dance = game.Make<Skill>("Dance");
  JunkItem &log = game.Make<JunkItem>("Log"), &sap = game.Make<JunkItem>("Sap");
  Harvestable& data = game.Make<Harvestable>("Tree");
  HarvestableEntity& tree = game.Spawn<HarvestableEntity>("Tree");
};

}  // namespace

TEST_F(Harvesting, GivesByWhatItIsHitWith) {
  const struct {
    const char* what;
    HitWith with;
    int32_t damage, logs, sap;
  } cases[] = {
      {"an axe", {.weapon = Held(axe)}, 20, 2, 0},
      {"a better axe", {.weapon = Held(axe, 3)}, 40, 4, 0},
      {"a sword", {.weapon = Held(sword)}, 0, 0, 0},
      {"nothing", {}, 0, 0, 0},
      {"a spell", {Held(sword), &split, 5}, 40, 0, 2},
      {"a stroke of the axe", {Held(axe), &chop, 5}, 20, 2, 0},
      {"a dance with an axe", {Held(axe), &dance, 5}, 0, 0, 0},
  };
  size_t seen = 0;
  tree.onReceivedDamage.Add(nullptr,
                            [&](const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&) { ++seen; });
  for (const auto& each : cases) {
    tree.SetCurrentHp(100);
    hero.NonEquipItems().Clear();
    hero.SetExp(0);
    Hit(each.with);
    EXPECT_EQ(tree.CurrentHp(), 100 - each.damage) << each.what;
    EXPECT_EQ(Carried(log), each.logs) << each.what;
    EXPECT_EQ(Carried(sap), each.sap) << each.what;
    EXPECT_EQ(hero.Exp(), 3 * each.damage) << each.what;
  }
  EXPECT_TRUE(Drops().empty());
  EXPECT_EQ(seen, std::size(cases));
}

TEST_F(Harvesting, WearsTheTool) {
  axe.maxDurability = 10;
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = Held(axe);
  hero.SetEquipWeapons(hands);
  Hit({.weapon = hands->rightHand});
  EXPECT_EQ(hero.EquipWeapons()->rightHand->durability, 9.5f);
}

TEST_F(Harvesting, LiesOnTheGroundForEverybodyWhenItIsNotCollected) {
  tree.collectType = HarvestableCollectType::DropToGround;
  Hit({.weapon = Held(axe)});
  ASSERT_EQ(Drops().size(), 1u);
  EXPECT_EQ(Drops()[0]->DropItems()[0]->amount, 2);
  EXPECT_TRUE(Drops()[0]->Looters().empty());
  EXPECT_EQ(hero.Exp(), 60);

  tree.collectType = HarvestableCollectType::CollectToInventory;
  game.instance.inventorySystem = InventorySystem::LimitSlots;  // the hero's bag has no place
  game.instance.baseSlotLimit = 0;
  hero.ForceMakeCaches();
  Hit({.weapon = Held(axe)});
  EXPECT_EQ(Carried(log), 0);
  EXPECT_EQ(Drops().size(), 2u);

  data.harvestEffectivenesses[0].items[0].amountPerDamage = 0.04f;  // gives less than one log
  Hit({.weapon = Held(axe)});
  EXPECT_EQ(Drops().size(), 2u);
}

TEST_F(Harvesting, TellsWhoeverHasTheWrongToolOrAFullBag) {
  auto& messages = Host().gameObject->AddComponent<Messages>();
  GameInstance::ServerGameMessageHandlers() = Ref<IServerGameMessageHandlers>(&messages);
  const auto toldAfterTwoHits = [&](const HitWith& with, const MonsterCharacterEntity* enemy = nullptr) {
    game.Seconds(3.1);
    hero.SetTargetEntity(enemy);
    messages.sent = 0;
    Hit(with);
    Hit(with);
    return messages.sent;
  };
  EXPECT_EQ(toldAfterTwoHits({.weapon = Held(sword)}), 1) << "once is enough for a while";
  EXPECT_EQ(toldAfterTwoHits({.weapon = Held(sword)}), 1);
  EXPECT_EQ(toldAfterTwoHits({.weapon = Held(axe)}), 0);
  EXPECT_EQ(messages.given, 4);
  EXPECT_EQ(toldAfterTwoHits({Held(sword), &dance, 5}), 0) << "a spell meets whatever stands around";
  EXPECT_EQ(toldAfterTwoHits({.weapon = Held(sword)}, &MakeMonster({.position = {6, 0, 0}})), 0)
      << "he fights beside it";
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  game.instance.baseSlotLimit = 0;
  hero.NonEquipItems().Clear();
  hero.ForceMakeCaches();
  EXPECT_EQ(toldAfterTwoHits({.weapon = Held(axe)}), 1) << "his bag is full";
}

TEST_F(Harvesting, UsesUpTheTree) {
  for (int blows = 0; blows < 7; ++blows)
    if (!tree.IsDead()) Hit({.weapon = Held(axe)});
  EXPECT_EQ(Carried(log), 10);
  EXPECT_EQ(tree.CurrentHp(), 0);
  const uint32_t id = tree.ObjectId();
  game.Seconds(2.1);
  EXPECT_FALSE(BaseGameEntity::FindByObjectId(id));
}
