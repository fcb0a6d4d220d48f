#include "gamedata/MonsterCharacter.h"

#include <map>
#include <set>

#include "combat/BaseMonsterCharacterEntity.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/ItemDropTable.h"
#include "gamedata/Skill.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using testing::ElementsAre;
using testing::Pair;

TEST(Monsters, NumbersHoldAtTheLevelTheyWereWrittenFor) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& fire = game.Make<DamageElement>("Fire");
  auto& wolf = game.Make<MonsterCharacter>("Wolf");
  wolf.defaultLevel = 5;
  wolf.stats.baseStats.hp = 100;
  wolf.stats.statsIncreaseEachLevel.hp = 10;
  wolf.damageAmount = {nullptr, {{50, 60}, {5, 6}}};
  wolf.randomExp = {{100, 200}, {9, 11}};
  wolf.randomGold = {{10, 10}, {5, 5}};
  EXPECT_EQ(wolf.Stats().baseStats.hp, 60);
  EXPECT_EQ(wolf.GetCharacterStats(5).hp, 100);
  EXPECT_EQ(wolf.DamageAmount().amount.GetAmount(5), (MinMaxFloat{50, 60}));
  EXPECT_EQ(wolf.AdjustedRandomExp().baseAmount, (MinMaxInt{64, 156}));
  EXPECT_EQ(wolf.RandomGold(1), 0) << "a kill costs nothing";

  auto& bear = game.Make<MonsterCharacter>("Bear");
  bear.defaultLevel = 3;
  bear.attributes = {{&strength, {0.5f, 0.1f}}};
  bear.resistances = {{&fire, {0.5f, 0.1f}}};
  bear.armors = {{&fire, {7.5f, 1}}};
  EXPECT_FLOAT_EQ(bear.Attributes()[0].amount.baseAmount, 0.3f);
  EXPECT_EQ(bear.Resistances()[0].amount.baseAmount, 0) << "defences are cut to whole numbers";
  EXPECT_EQ(bear.GetCharacterArmors(3).Get(&fire), 7);

  auto& rat = game.Make<MonsterCharacter>("Rat");
  rat.resistances = {{&fire, {0.5f, 0.1f}}};
  EXPECT_EQ(rat.Resistances()[0].amount.baseAmount, 0.5f);
}

namespace {

class MonsterDrops : public testing::Test {
 protected:
  JunkItem& Junk(const char* name) { return game.Make<JunkItem>(name); }
  std::vector<std::pair<std::string, int>> Kill() {
    std::vector<std::pair<std::string, int>> drops;
    wolf.RandomItems([&](BaseItem* item, int16_t amount) { drops.emplace_back(item->Id(), amount); });
    return drops;
  }
  TestGame game;
  MonsterCharacter& wolf = game.Make<MonsterCharacter>("Wolf");
};

}  // namespace

TEST_F(MonsterDrops, AmountsStayBelowTheirUpperBound) {
  wolf.randomItems = {
      {&Junk("Fang"), 1, 3, 1}, {&Junk("Hide"), 0, 1, 1}, {&Junk("Never"), 1, 0, 1}, {nullptr, 1, 2, 1}};
  std::map<std::string, std::set<int>> seen;
  for (int i = 0; i < 100; ++i)
    for (const auto& [id, amount] : Kill()) seen[id].insert(amount);
  EXPECT_THAT(seen, ElementsAre(Pair("Fang", std::set{1, 2}), Pair("Hide", std::set{1})));
}

TEST_F(MonsterDrops, CertainOnesGoBeforeTheOthersAndNeverTooMany) {
  auto& shared = game.Make<ItemDropTable>("Shared");
  shared.randomItems = {{&Junk("C"), 1, 1, 1}, {&Junk("Rare"), 1, 1, 0.999f}};
  wolf.randomItems = {{&Junk("A"), 1, 1, 1}, {&Junk("B"), 1, 1, 2}};
  wolf.itemDropTable = &shared;  // a field of older data
  EXPECT_TRUE(wolf.Validate());
  EXPECT_FALSE(wolf.Validate());
  wolf.maxDropItems = 2;
  std::set<std::string> seen;
  for (int i = 0; i < 100; ++i) {
    const auto drops = Kill();
    EXPECT_EQ(drops.size(), 2u);
    for (const auto& drop : drops) seen.insert(drop.first);
  }
  EXPECT_THAT(seen, ElementsAre("A", "B", "C")) << "each has its turn, but no uncertain one";
  wolf.maxDropItems = 4;
  size_t most = 0;
  for (int i = 0; i < 20; ++i) most = std::max(most, Kill().size());
  EXPECT_EQ(most, 4u);
}

TEST_F(MonsterDrops, OldRewardsMoveToTheirNewPlace) {
  wolf.randomExpMin = 5;
  wolf.randomExpMax = 10;
  wolf.randomGoldMin = 3;
  wolf.randomGold.baseAmount = {7, 8};
  EXPECT_TRUE(wolf.Validate());
  EXPECT_EQ(wolf.randomExp.baseAmount, (MinMaxInt{5, 10}));
  EXPECT_EQ(wolf.randomGold.baseAmount, (MinMaxInt{7, 8})) << "what the new field says holds";
  EXPECT_EQ(wolf.RandomGold(1), 7);
}

TEST(Monsters, ChooseAmongTheSkillsTheyMayUse) {
  TestGame game;
  auto& bite = game.Make<Skill>("Bite");
  auto& wolf = game.Make<MonsterCharacter>("Wolf");
  wolf.stats.baseStats.hp = 100;
  GameInstance::AddCharacters({&wolf});
  auto& entity = game.Spawn<BaseMonsterCharacterEntity>("Wolf");
  entity.characterDatabase = &wolf;
  entity.SetLevel(1);
  const auto uses = [&](int32_t hp) {
    entity.SetCurrentHp(hp);
    BaseSkill* skill = nullptr;
    int16_t level = 0;
    const bool found = wolf.RandomSkill(entity, skill, level);
    EXPECT_EQ(skill, found ? &bite : nullptr);
    EXPECT_EQ(level, found ? 3 : 1);
    return found;
  };
  EXPECT_FALSE(uses(100));
  wolf.skills = {{nullptr, 1, 1, 0}, {&bite, 3, 1, 0.3f}};
  EXPECT_FALSE(uses(31));
  EXPECT_TRUE(uses(30));
  EXPECT_FALSE(uses(0)) << "the dead use none";
}
