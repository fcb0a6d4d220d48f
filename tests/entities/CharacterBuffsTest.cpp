#include "character/CharacterBuff.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/StatusEffect.h"
#include "tests/character/Fighter.h"

using namespace Kalvora;

namespace {

class CharacterBuffs : public testing::Test {
 protected:
  CharacterBuffs() { hero.SetCurrentHp(1); }

  StatusEffect& Make(const char* name, int32_t maxStack, bool extends = false) {
    auto& effect = game.Make<StatusEffect>(name);
    effect.buff.duration = {.baseAmount = 5, .amountIncreaseEachLevel = 5};
    effect.buff.maxStack = {.baseAmount = maxStack};
    effect.buff.isExtendDuration = extends;
    GameInstance::AddStatusEffects({&effect});
    return effect;
  }
  void Apply(const StatusEffect& effect, int16_t level = 1) {
    hero.ApplyBuff(effect.DataId(), BuffType::StatusEffect, level, {});
  }
  std::vector<int> Levels() const {
    std::vector<int> levels;
    for (const CharacterBuffPtr& buff : hero.Buffs()) levels.push_back(buff->level);
    return levels;
  }

  TestGame game;
  BasePlayerCharacterEntity& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
};

TEST_F(CharacterBuffs, StackUntilTheOldestMakesRoom) {
  const StatusEffect &burning = Make("Burning", 3), &slow = Make("Slow", 1);
  Apply(slow, 9);
  for (const int16_t level : {1, 2, 3, 4}) Apply(burning, level);
  EXPECT_EQ(Levels(), (std::vector{9, 2, 3, 4}));
  Apply(slow, 8);
  EXPECT_EQ(Levels(), (std::vector{2, 3, 4, 8}));
  EXPECT_EQ(hero.Buffs()[3]->buffRemainsDuration, 40);
}

TEST_F(CharacterBuffs, SomeLastLongerInstead) {
  const StatusEffect& poison = Make("Poison", 3, true);
  Apply(poison);
  hero.Buffs()[0]->buffRemainsDuration = 3;
  Apply(poison, 2);
  EXPECT_EQ(Levels(), std::vector{2});
  EXPECT_EQ(hero.Buffs()[0]->buffRemainsDuration, 13);
}

TEST_F(CharacterBuffs, NothingComesOfUnknownOnesNorOverTheDead) {
  hero.ApplyBuff(12345, BuffType::SkillBuff, 1, {});
  hero.SetCurrentHp(0);
  Apply(Make("Burning", 3));
  EXPECT_TRUE(hero.Buffs().Empty());
}

TEST_F(CharacterBuffs, AWeaponShootsWhatIsInItOrElseWhatIsCarried) {
  auto& arrows = game.Make<AmmoType>("Arrows");
  auto& bows = game.Make<WeaponType>("Bows");
  bows.requireAmmoType = &arrows;
  auto& arrow = game.Make<AmmoItem>("Arrow");
  arrow.maxStack = 20;
  arrow.ammoType = &arrows;
  auto& bow = game.Make<WeaponItem>("Bow");
  auto& rifle = game.Make<WeaponItem>("Rifle");
  bow.weaponType = rifle.weaponType = &bows;
  rifle.ammoCapacity = 10;
  GameInstance::AddItems({&arrow, &bow, &rifle});
  hero.NonEquipItems().Add(CharacterItem::Create(arrow, 1, 2));
  hero.SelectableWeaponSets().Add(std::make_shared<EquipWeapons>());

  DamageMap damages;
  const CharacterItemPtr held = CharacterItem::Create(bow), loaded = CharacterItem::Create(rifle);
  EXPECT_TRUE(hero.ValidateAmmo(held, 2));
  EXPECT_TRUE(hero.DecreaseAmmos(held, false, 2, damages));
  EXPECT_TRUE(hero.NonEquipItems().Empty());
  EXPECT_FALSE(hero.DecreaseAmmos(held, false, 1, damages));

  hero.NonEquipItems().Add(CharacterItem::Create(arrow, 1, 2));
  EXPECT_FALSE(hero.ValidateAmmo(loaded, 1)) << "what is carried doesn't count for a magazine";
  loaded->ammo = 1;
  EXPECT_FALSE(hero.DecreaseAmmos(loaded, true, 1, damages)) << "it isn't in that hand";
  hero.EquipWeapons()->leftHand = loaded;
  EXPECT_TRUE(hero.DecreaseAmmos(loaded, true, 1, damages));
  EXPECT_EQ(loaded->ammo, 0);
  EXPECT_FALSE(hero.ValidateAmmo(nullptr, 1, false));
}

TEST_F(CharacterBuffs, VitalsStayWithinTheirLimits) {
  Fighter& weak = MakeFighter(game, "Weak", {.hp = -5, .mp = 20});
  weak.SetCurrentHp(10);
  weak.SetCurrentMp(30);
  weak.ValidateRecovery({});
  EXPECT_EQ(weak.CurrentHp(), 0);  // a maximum is never below 0
  EXPECT_EQ(weak.CurrentMp(), 20);
  weak.OnBuffMpRecovery({}, INT32_MAX);
  weak.ValidateRecovery({});
  EXPECT_EQ(weak.CurrentMp(), 20);
}

}  // namespace
