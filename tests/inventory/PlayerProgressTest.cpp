#include "inventory/PlayerProgress.h"

#include "character/CharacterData.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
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

// A skill that can be learned up to level 3.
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

  const int32_t many = 16'777'217;  // a float can't hold this number
  IncreaseCurrencies(hero, {{&token, many}});
  EXPECT_TRUE(HasEnoughCurrencies(hero, {{&token, many}}));
  EXPECT_FALSE(HasEnoughCurrencies(hero, {{&token, many + 1}}));
  IncreaseCurrencies(hero, std::vector{CharacterCurrency::Create(token, 10), CharacterCurrency::Create(123, 10)},
                     0.25f);
  DecreaseCurrency(hero, &token, many + 13);
  EXPECT_EQ(hero.Currencies()[0]->amount, -10);
  EXPECT_EQ(hero.Currencies().Count(), 1);
}

// A class with a skill, a sword, a coat and arrows; the game has two attributes.
class Beginnings : public testing::Test {
 protected:
  Beginnings() {
    GameInstance::AddAttributes({&strength, &luck});
    GameInstance::AddSkills({&jump, &swim});
    GameInstance::AddItems({&sword, &coat, &arrow, &potion});
    arrow.maxStack = 100;
    town.scene.sceneName = "Town";
    town.startPosition = {1, 2, 3};
    GameInstance::AddMapInfos({&town});
    sword.weaponType = &game.Make<WeaponType>("Blade");
    ranger.skillLevels = {{&jump, 1}};
    ranger.rightHandEquipItem = &sword;
    ranger.armorItems = {nullptr, &coat};
    ranger.startItems = {{&arrow, 250}};
    ranger.stats.baseStats.hp = 50.9f;
    GameInstance::AddCharacters({&ranger});
  }

  TestGame game;
  Attribute &strength = game.Make<Attribute>("Strength"), &luck = game.Make<Attribute>("Luck");
  Skill &jump = game.Make<Skill>("Jump"), &swim = game.Make<Skill>("Swim");
  WeaponItem& sword = game.Make<WeaponItem>("Sword");
  ArmorItem& coat = game.Make<ArmorItem>("Coat");
  JunkItem &arrow = game.Make<JunkItem>("Arrow"), &potion = game.Make<JunkItem>("Potion");
  MapInfo& town = game.Make<MapInfo>("Town");
  PlayerCharacter& ranger = game.Make<PlayerCharacter>("Ranger");
  PlayerCharacterData hero;
};

TEST_F(Beginnings, ANewCharacterHasWhatFits) {
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  game.instance.baseSlotLimit = 2;
  game.instance.startGold = 9;
  SetNewPlayerCharacterData(hero, "Ann", 12345, 1);
  EXPECT_EQ(hero.CharacterName(), "") << "there is no such class";
  SetNewPlayerCharacterData(hero, "Ann", ranger.DataId(), 7);
  EXPECT_EQ(std::tuple(hero.CharacterName(), hero.Level(), hero.EntityId(), hero.Gold()), std::tuple("Ann", 1, 7, 9));
  ASSERT_EQ(hero.Attributes().Count(), 2);
  EXPECT_EQ(hero.Attributes()[1]->dataId, luck.DataId());
  ASSERT_EQ(hero.Skills().Count(), 1);
  EXPECT_EQ(hero.Skills()[0]->level, 0);
  EXPECT_EQ(hero.EquipWeapons()->rightHand->GetItem(), &sword);
  ASSERT_EQ(hero.EquipItems().Count(), 1);
  ASSERT_EQ(hero.NonEquipItems().Count(), 2) << "the last 50 don't fit";
  EXPECT_EQ(hero.NonEquipItems()[1]->amount, 100);
  EXPECT_EQ(hero.CurrentHp(), 50);
  EXPECT_EQ(hero.RespawnMapName(), "Town");
  EXPECT_EQ(hero.CurrentPosition(), Vector3(1, 2, 3));
}

TEST_F(Beginnings, ASavedCharacterIsFittedToTheDataOfToday) {
  hero.SetDataId(ranger.DataId());
  hero.Attributes() = {CharacterAttribute::Create(strength, 3), CharacterAttribute::Create(999, 10),
                       CharacterAttribute::Create(strength, 5)};
  hero.Skills() = {CharacterSkill::Create(swim, 4), CharacterSkill::Create(999, 2)};
  auto weapons = std::make_shared<EquipWeapons>();
  weapons->rightHand = CharacterItem::Create(sword);
  weapons->leftHand = CharacterItem::Create(potion, 1, 3);
  hero.SetEquipWeapons(weapons);
  hero.EquipItems() = {CharacterItem::Create(coat), CharacterItem::Create(arrow), CharacterItem::Create(999)};

  for (int time = 0; time < 2; ++time) {  // loading again gives no more points
    ValidateCharacterData(hero);
    EXPECT_EQ(hero.StatPoint(), 13);
    EXPECT_EQ(hero.SkillPoint(), 6);
    ASSERT_EQ(hero.Attributes().Count(), 2);
    EXPECT_EQ(hero.Attributes()[0]->amount, 5);
    ASSERT_EQ(hero.Skills().Count(), 1);
    EXPECT_EQ(hero.Skills()[0]->GetSkill(), &jump);
    EXPECT_EQ(hero.EquipWeapons()->rightHand->GetItem(), &sword);
    EXPECT_EQ(hero.EquipWeapons()->leftHand->dataId, 0);
    ASSERT_EQ(hero.EquipItems().Count(), 1);
    ASSERT_EQ(hero.NonEquipItems().Count(), 3) << "also what nobody knows today";
    EXPECT_EQ(hero.NonEquipItems()[0]->amount, 3);
  }
}
