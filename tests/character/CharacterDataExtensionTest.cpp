// Small functions about a character: its weapon, its next level, its looks.
#include "character/CharacterDataExtension.h"

#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "gamedata/StatusEffect.h"
#include "presentation/models/BaseCharacterModel.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;
using namespace Kalvora::CharacterDataExtension;

TEST(CharacterWeapons, TheAskedHandThenTheOtherThenTheGamesOwn) {
  TestGame game;
  auto &fists = game.Make<WeaponItem>("Fists"), &sword = game.Make<WeaponItem>("Sword");
  auto& shield = game.Make<ShieldItem>("Shield");
  GameInstance::AddItems({&fists, &sword, &shield});
  game.instance.defaultWeaponItem = &fists;

  const struct {
    BaseItem *right, *left;
    bool askLeft;
    BaseItem* weapon;
    bool isLeft;
  } cases[] = {{&sword, nullptr, false, &sword, false}, {&sword, nullptr, true, &sword, false},
               {nullptr, &sword, true, &sword, true},   {nullptr, &sword, false, &sword, true},
               {nullptr, &shield, true, &fists, false}, {nullptr, nullptr, false, &fists, false}};
  for (const auto& each : cases) {
    PlayerCharacterData hero;
    auto hands = std::make_shared<EquipWeapons>();
    if (each.right) hands->rightHand = CharacterItem::Create(*each.right);
    if (each.left) hands->leftHand = CharacterItem::Create(*each.left);
    hero.SelectableWeaponSets().Add(hands);
    bool isLeftHand = each.askLeft;
    EXPECT_EQ(GetAvailableWeapon(hero, isLeftHand)->GetItem(), each.weapon);
    EXPECT_EQ(isLeftHand, each.isLeft);
  }
}

TEST(CharacterWeapons, AMonsterFightsAsItsKindDoes) {
  TestGame game;
  auto& wolf = game.Make<MonsterCharacter>("Wolf");
  wolf.damageInfo.hitDistance = 3;
  wolf.moveSpeedRateWhileAttacking = 0.5f;
  auto& entity = game.Spawn<BaseMonsterCharacterEntity>("Wolf");
  entity.characterDatabase = &wolf;
  auto& sword = game.Make<WeaponItem>("Sword");
  sword.moveSpeedRateWhileReloading = sword.moveSpeedRateWhileCharging = 0.1f;
  bool isLeftHand = true;
  EXPECT_EQ(&GetWeaponDamageInfo(entity, isLeftHand), &wolf.damageInfo);
  EXPECT_FALSE(isLeftHand);
  EXPECT_EQ(GetMoveSpeedRateWhileAttacking(entity, sword), 0.5f);
  EXPECT_EQ(GetMoveSpeedRateWhileReloading(entity, sword), 1);
  EXPECT_EQ(GetMoveSpeedRateWhileCharging(entity, sword), 1);
}

TEST(CharacterDataExtension, TheHighestLevelHasNoNext) {
  TestGame game;
  game.instance.expTree = {10, 20};
  PlayerCharacterData hero;
  const std::pair<int16_t, int32_t> cases[] = {{-1, 0}, {0, 0}, {1, 10}, {2, 20}, {3, 0}};
  for (const auto& [level, exp] : cases) {
    hero.SetLevel(level);
    EXPECT_EQ(GetNextLevelExp(hero), exp) << level;
  }
}

TEST(CharacterDataExtension, WeaponSetsAreAddedUpToTheOneAskedFor) {
  TestGame game;
  PlayerCharacterData hero;
  FillWeaponSetsIfNeeded(hero, 0);
  EXPECT_EQ(hero.SelectableWeaponSets().Count(), 1);
  FillWeaponSetsIfNeeded(hero, 2);
  EXPECT_EQ(hero.SelectableWeaponSets().Count(), 3);
  EXPECT_NE(hero.SelectableWeaponSets()[1], hero.SelectableWeaponSets()[2]);
  FillWeaponSetsIfNeeded(hero, 0);
  EXPECT_EQ(hero.SelectableWeaponSets().Count(), 3);
}

TEST(CharacterDataExtension, OnlyTheServerAddsWeaponSets) {
  TestGame game;
  Fighter& hero = engine::CreateObject("Hero").AddComponent<Fighter>();  // no server runs
  const engine::LogCapture log;
  hero.SetEquipWeapons(std::make_shared<EquipWeapons>());
  EXPECT_TRUE(log.Has("Client can't fill weapon sets"));
  EXPECT_EQ(hero.SelectableWeaponSets().Count(), 0);
}

TEST(CharacterDataExtension, StatusEffectsHitByTheirChanceAtTheLevel) {
  TestGame game;
  auto& hero = MakeFighter(game, "Hero");
  auto& burn = game.Make<StatusEffect>("Burn");
  int hits = 0;
  hero.onBuff = [&](int32_t dataId) { hits += dataId == burn.DataId(); };
  const struct {
    IncrementalFloat chance;
    int16_t level;
    int hits;
  } cases[] = {{{1}, 0, 0}, {{1}, 1, 100}, {{-1}, 1, 0}, {{-1, 1}, 3, 100}, {{0.5f}, 1, -1}};
  for (const auto& each : cases) {
    hits = 0;
    for (int i = 0; i < 100; ++i)
      ApplyStatusEffect({{nullptr, {}, {1}}, {&burn, {1}, each.chance}}, each.level, {}, &hero);
    if (each.hits >= 0) EXPECT_EQ(hits, each.hits);
    else EXPECT_TRUE(hits > 20 && hits < 80) << hits;
  }
  ApplyStatusEffect({{&burn, {1}, {1}}}, 1, {}, nullptr);
}

// A model that is only shown, as in menus: without the parts for its owner or for others, and on the characters' layer.
TEST(CharacterDataExtension, AModelToLookAt) {
  TestGame game(
      {{"Knight", R"({ "BasePlayerCharacterEntity": { "ownerObjects": ["#Arrow"], "nonOwnerObjects": ["#Name"] },
                                 "BaseCharacterModel": {}, "position": [1, 2, 3],
                                 "children": [ { "name": "Arrow" }, { "name": "Name" }, { "name": "Body" } ] })"}});
  auto* knight = game.assets.Load<BasePlayerCharacterEntity>("Knight");
  ASSERT_TRUE(knight);
  EXPECT_EQ(game.assets.ProblemCount(), 0);
  GameInstance::AddCharacterEntities({knight});
  engine::GameObject& shelf = engine::CreateObject("Shelf");

  PlayerCharacterData hero;
  const engine::LogCapture log;
  EXPECT_EQ(InstantiateModel(hero, &shelf), nullptr);
  EXPECT_TRUE(log.Has("[InstantiateModel] Cannot find character entity with id: 0"));
  hero.SetEntityId(knight->EntityId());
  const BaseCharacterModel* model = InstantiateModel(hero, &shelf);
  ASSERT_TRUE(model);
  const engine::GameObject& copy = *model->gameObject;
  EXPECT_TRUE(copy.IsActiveInHierarchy());
  EXPECT_EQ(copy.Parent(), &shelf);
  EXPECT_EQ(copy.transform.LocalPosition(), Vector3());
  EXPECT_FALSE(copy.FindChild("Arrow")->IsActive());
  EXPECT_FALSE(copy.FindChild("Name")->IsActive());
  EXPECT_TRUE(copy.FindChild("Body")->IsActive());
  EXPECT_EQ(copy.FindChild("Arrow")->layer, game.instance.characterLayer);
}
