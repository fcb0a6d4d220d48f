#include "inventory/PlayerProgress.h"

#include "character/CharacterData.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Skill.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;
using namespace Kalvora::PlayerCharacterDataExtension;

TEST(PlayerProgress, AttributesGrowByPointsOrByAnItem) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  strength.maxAmount = 10;
  GameInstance::AddAttributes({&strength});
  auto& tonic = game.Make<JunkItem>("Tonic");
  GameInstance::AddItems({&tonic});
  PlayerCharacterData hero;
  hero.SetStatPoint(1);
  UITextKeys message = UITextKeys::NONE;

  EXPECT_FALSE(AddAttribute(hero, message, 12345));
  EXPECT_TRUE(AddAttribute(hero, message, strength.DataId(), 9));
  EXPECT_FALSE(AddAttribute(hero, message, strength.DataId(), 2));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_ATTRIBUTE_REACHED_MAX_AMOUNT);
  hero.SetStatPoint(0);
  EXPECT_FALSE(AddAttribute(hero, message, strength.DataId()));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_NOT_ENOUGH_STAT_POINT);

  EXPECT_FALSE(AddAttribute(hero, message, strength.DataId(), 1, 0)) << "no item there";
  hero.NonEquipItems().Add(CharacterItem::Create(tonic));
  EXPECT_FALSE(AddAttribute(hero, message, strength.DataId(), 2, 0));
  EXPECT_EQ(hero.NonEquipItems().Count(), 1) << "a refusal costs nothing";
  EXPECT_TRUE(AddAttribute(hero, message, strength.DataId(), 1, 0));
  EXPECT_EQ(hero.NonEquipItems().Count(), 0);
  ASSERT_EQ(hero.Attributes().Count(), 1);
  EXPECT_EQ(hero.Attributes()[0]->amount, 10);

  EXPECT_FALSE(ResetAttributes(hero, 0));
  EXPECT_TRUE(ResetAttributes(hero));
  EXPECT_EQ(std::pair(hero.StatPoint(), hero.Attributes().Count()), std::pair(10.0f, 0));
}

// Can be learned up to level 3, for points.
class ShortSkill : public Described<ShortSkill, Skill> {
 public:
  bool CanLevelUp(const IPlayerCharacterData& character, int16_t level, UITextKeys&,
                  bool checkSkillPoint) const override {
    return level < 3 && (!checkSkillPoint || character.SkillPoint() > 0);
  }
};

TEST(PlayerProgress, SkillsAreLearnedAndForgotten) {
  TestGame game;
  auto& skill = game.Make<ShortSkill>("Jump");
  GameInstance::AddSkills({&skill});
  PlayerCharacterData hero;
  UITextKeys message = UITextKeys::NONE;
  EXPECT_FALSE(AddSkill(hero, message, skill.DataId()));
  hero.SetSkillPoint(1);
  EXPECT_FALSE(AddSkill(hero, message, skill.DataId(), 4));
  EXPECT_TRUE(AddSkill(hero, message, skill.DataId(), 2));
  EXPECT_TRUE(AddSkill(hero, message, skill.DataId()));
  EXPECT_FALSE(AddSkill(hero, message, skill.DataId()));
  hero.Skills().Add(CharacterSkill::Create(4, 5));
  EXPECT_TRUE(ResetSkills(hero));
  EXPECT_EQ(std::pair(hero.SkillPoint(), hero.Skills().Count()), std::pair(9.0f, 0));
}

TEST(PlayerProgress, AFractionOfACoinIsAWholeOne) {
  TestGame game;
  auto& token = game.Make<Currency>("Token");
  GameInstance::AddCurrencies({&token});
  PlayerCharacterData hero;
  const std::vector<CurrencyAmount> price{{&token, 3}, {nullptr, 7}};
  EXPECT_FALSE(HasEnoughCurrencies(hero, price));
  IncreaseCurrencies(hero, {{&token, 4}});
  EXPECT_TRUE(HasEnoughCurrencies(hero, price));
  EXPECT_FALSE(HasEnoughCurrencies(hero, price, 1.5f));
  IncreaseCurrencies(hero, {{&token, 1}});
  EXPECT_TRUE(HasEnoughCurrencies(hero, price, 1.5f));
  DecreaseCurrencies(hero, price, 1.5f);
  EXPECT_EQ(hero.Currencies()[0]->amount, 0);
}
