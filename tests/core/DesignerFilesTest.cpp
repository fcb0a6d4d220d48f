// Designers' files are read into the fields that the rules use.
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/MonsterCharacter.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(DesignerFiles, ASwordWithAllItRefersTo) {
  TestGame game({
      {"Fire", R"({ "class": "DamageElement", "defaultTitle": "Fire", "maxResistanceAmount": 0.5 })"},
      {"Strength", R"({ "class": "Attribute", "statsIncreaseEachLevel": { "hp": 3 } })"},
      {"Blade",
       R"({ "class": "WeaponType", "equipType": "DualWieldable", "damageInfo": { "damageType": "Melee", "hitDistance": 1.5 },
                     "effectivenessAttributes": [ { "attribute": "Strength", "effectiveness": 0.2 } ] })"},
      {"Sword", R"({ "class": "WeaponItem", "sellPrice": 10, "weight": 1.5, "weaponType": "Blade", "maxSocket": 2,
                     "damageAmount": { "damageElement": "Fire", "amount": { "baseAmount": { "min": 2, "max": 4 } } },
                     "increaseAttributes": [ { "attribute": "Strength", "amount": { "baseAmount": 5 } } ],
                     "randomBonus": { "maxRandomStatsAmount": 1, "randomCharacterStats": { "minHp": 1, "maxHp": 9, "hpApplyRate": 1 } },
                     "fireType": "Automatic", "fireStagger": [1, 2] })"},
      {"Wolf", R"({ "class": "MonsterCharacter", "characteristic": "Aggressive", "stats": { "baseStats": { "hp": 50 } },
                    "randomItems": [ { "item": "Sword", "minAmount": 1, "maxAmount": 1, "dropRate": 0.1 } ] })"},
  });
  const auto* wolf = game.assets.Load<MonsterCharacter>("Wolf");
  ASSERT_TRUE(wolf);
  EXPECT_EQ(game.assets.ProblemCount(), 0);
  EXPECT_EQ(wolf->characteristic, MonsterCharacteristic::Aggressive);
  const auto* sword = dynamic_cast<const IWeaponItem*>(wolf->randomItems.at(0).item);
  ASSERT_TRUE(sword);
  EXPECT_EQ(sword->WeaponType()->damageInfo.hitDistance, 1.5f);
  EXPECT_EQ(sword->DamageAmount().damageElement->maxResistanceAmount, 0.5f);
  EXPECT_EQ(sword->DamageAmount().amount.GetAmount(1), (MinMaxFloat{2, 4}));
  EXPECT_EQ(sword->IncreaseAttributes().at(0).attribute->statsIncreaseEachLevel.hp, 3);
  EXPECT_EQ(sword->RandomBonus().randomCharacterStats.maxHp, 9);
  EXPECT_EQ(sword->FireType(), FireType::Automatic);
  EXPECT_EQ(sword->MoveSpeedRateWhileCharging(), 1);
}

// Data without fields of its own can be written, too.
TEST(DesignerFiles, MayBeOfEverySmallKind) {
  for (const std::string kind : {"AmmoType", "ArmorType", "CharacterRace", "Currency", "Faction", "VehicleType"}) {
    TestGame game({{"It", R"({ "class": ")" + kind + R"(" })"}});
    EXPECT_TRUE(game.assets.Load<BaseGameData>("It")) << kind;
  }
}

// The entity and the record of a character are the same object.
TEST(CharacterEntity, IsItsOwnRecord) {
  TestGame game;
  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  IPlayerCharacterData& record = hero;
  record.SetId("hero-1");
  record.SetCurrentHp(7);
  record.SetGold(50);
  EXPECT_EQ(static_cast<DamageableEntity&>(hero).CurrentHp(), 7);
  EXPECT_EQ(hero.GetInfo().id, "hero-1");
  EXPECT_EQ(engine::Cast<ICharacterData>(&hero), static_cast<ICharacterData*>(&hero));
  GameInstance::SetPlayingCharacter(&hero);
  EXPECT_EQ(GameInstance::PlayingCharacter()->Gold(), 50);
  engine::DestroyNow(*hero.gameObject);
  EXPECT_EQ(GameInstance::PlayingCharacter(), nullptr);
}
