// The texts of stats, amounts, bonuses and requirements.
#include <gtest/gtest.h>

#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/PlayerCharacter.h"
#include "gamedata/Skill.h"
#include "gamedata/UsableItems.h"
#include "tests/kit/TestGame.h"
#include "ui/character/UIAmountLists.h"
#include "ui/character/UICharacterStats.h"
#include "ui/character/UIDamageElementAmount.h"
#include "ui/character/UIEquipmentItemRequirement.h"
#include "ui/character/UIEquipmentSet.h"
#include "ui/character/UIEquipmentSockets.h"

using namespace Kalvora;

namespace {

TextWrapper* MakeText() { return &engine::CreateObject("Text").AddComponent<TextWrapper>(); }

// A view with a single text. Say fills it with data and returns the text.
template <class View>
struct Speaker {
  View& view = engine::CreateObject("View").AddComponent<View>();
  TextWrapper* text = MakeText();

  explicit Speaker(Ref<TextWrapper> View::* field) { view.*field = text; }
  std::string Say(typename View::DataType data) {
    view.SetData(std::move(data));
    return text->gameObject->IsActive() ? text->GetText() : "hidden";
  }
};

struct WordsForNumbers : testing::Test, TestGame {
  WordsForNumbers() {
    for (BaseGameData* data : std::initializer_list<BaseGameData*>{&strength, &shard, &fire, &stoneSkin, &apple})
      data->defaultTitle = data->Id();
    instance.defaultDamageElement->defaultTitle = "Physical";
    GameInstance::AddAttributes({&strength});
    GameInstance::AddCurrencies({&shard});
    GameInstance::AddItems({&apple});
    GameInstance::SetPlayingCharacter(hero);
  }
  std::shared_ptr<PlayerCharacterData> hero = std::make_shared<PlayerCharacterData>();
  Attribute& strength = Make<Attribute>("Strength");
  Currency& shard = Make<Currency>("Shard");
  DamageElement& fire = Make<DamageElement>("Fire");
  Skill& stoneSkin = Make<Skill>("Stone Skin");
  PotionItem& apple = Make<PotionItem>("Apple");
};

}  // namespace

// ---------------------------------------------------------------- stats

TEST_F(WordsForNumbers, StatsHaveTheirOrderTheirScaleAndTheirDecimals) {
  CharacterStats all;
  for (size_t i = 0; i < STATS; ++i) (&all.hp)[i] = 1.234f;
  Speaker<UICharacterStats> stats(&UICharacterStats::uiTextStats);
  EXPECT_EQ(stats.Say(all),
            "Hp: 1\nHp Recovery: 1.2\nHp Leech Rate: 123.4%\nMp: 1\nMp Recovery: 1.2\nMp Leech Rate: 123.4%\n"
            "Stamina: 1\nStamina Recovery: 1\nStamina Leech Rate: 123.40%\nFood: 1\nWater: 1\nAccuracy: 1\n"
            "Evasion: 1.2\nCri. Rate: 123.4%\nCri. Damage: 123.4%\nBlock Rate: 123.4%\nBlock Damage: 123.4%\n"
            "Move Speed: 20.6\nAttack Speed: 123.4\nWeight: 1.23\nSlot: 1\nGold Rate: 123.4%\nExp Rate: 123.4%");
  stats.view.displayType = UICharacterStats::DisplayType::Rate;
  EXPECT_EQ(stats.Say(all),
            "Hp: 123.4%\nHp Recovery Rate: 123.4%\n% of Hp Leech Rate: 123.4%\nMp: 123.4%\nMp Recovery Rate: 123.4%\n"
            "% of Mp Leech Rate: 123.4%\nStamina: 123.40%\nStamina Recovery Rate: 123.40%\n"
            "% of Stamina Leech Rate: 123.40%\nFood: 123.40%\nWater: 123.40%\nAccuracy: 123.40%\nEvasion: 123.4%\n"
            "% of Cri. Rate: 123.4%\n% of Cri. Damage: 123.4%\n% of Block Rate: 123.4%\n% of Block Damage: 123.4%\n"
            "Move Speed: 123.4%\nAttack Speed: 123.4%\n\n\n% of Gold Rate: 123.4%\n% of Exp Rate: 123.4%");
}

TEST_F(WordsForNumbers, ABonusHasASignAndNothingIsSaidOfZero) {
  Speaker<UICharacterStats> stats(&UICharacterStats::uiTextStats);
  stats.view.uiTextHp = MakeText();
  stats.view.isBonus = true;
  EXPECT_EQ(stats.Say({.hp = 250, .blockRate = -0.05f, .moveSpeed = 6, .weightLimit = 12.5f}),
            "Hp: +250\nBlock Rate: -5.0%\nMove Speed: +100.0\nWeight: +12.50");
  EXPECT_EQ(stats.Say({}), "hidden");
  EXPECT_EQ(stats.view.uiTextHp->GetText(), "Hp: +0");
}

// ---------------------------------------------------------------- amounts

TEST_F(WordsForNumbers, WhatIsRequiredIsComparedWithWhatTheHeroHas) {
  hero->Attributes().Add(CharacterAttribute::Create(strength, 12));
  hero->Currencies().Add(CharacterCurrency::Create(shard, 4));
  for (int i = 0; i < 2; ++i) hero->NonEquipItems().Add(CharacterItem::Create(apple, 1, 3));

  Speaker<UIAttributeAmounts> attributes(&UIAttributeAmounts::uiTextAllAmounts);
  Speaker<UIItemAmounts> items(&UIItemAmounts::uiTextAllAmounts);
  Speaker<UICurrencyAmounts> currencies(&UICurrencyAmounts::uiTextAllAmounts);
  attributes.view.displayType = UIAttributeAmounts::DisplayType::Requirement;
  items.view.displayType = UIItemAmounts::DisplayType::Requirement;
  currencies.view.displayType = UICurrencyAmounts::DisplayType::Requirement;
  const auto say = [&](float strengthNeeded, int32_t applesNeeded, int32_t shardsNeeded) {
    return attributes.Say({{&strength, strengthNeeded}}) + ", " + items.Say({{&apple, applesNeeded}}) + ", " +
           currencies.Say({{&shard, shardsNeeded}});
  };
  EXPECT_EQ(say(12, 5, 4), "Strength: 12, Apple: 5, Shard: 4");
  EXPECT_EQ(say(15, 7, 5),
            "Strength: <color=red>12/15</color>, Apple: <color=red>6/7</color>, Shard: <color=red>4/5</color>");
  attributes.view.useSimpleFormatIfAmountEnough = items.view.useSimpleFormatIfAmountEnough =
      currencies.view.useSimpleFormatIfAmountEnough = false;
  EXPECT_EQ(say(10, 5, 4), "Strength: 12/10, Apple: 6/5, Shard: 4/4");
  GameInstance::SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData>());
  EXPECT_EQ(say(10, 5, 4),
            "Strength: <color=red>0/10</color>, Apple: <color=red>0/5</color>, Shard: <color=red>0/4</color>");
}

TEST_F(WordsForNumbers, RatesAndDamagesHaveTheirOwnForms) {
  Speaker<UIAttributeAmounts> rates(&UIAttributeAmounts::uiTextAllAmounts);
  rates.view.displayType = UIAttributeAmounts::DisplayType::Rate;
  EXPECT_EQ(rates.Say({{&strength, 0.25f}}), "Strength: 25.00%");
  rates.view.isBonus = true;
  EXPECT_EQ(rates.Say({{&strength, 0.25f}}), "Strength: +25.00%");

  DamageElement* plain = instance.defaultDamageElement;
  EXPECT_EQ(Speaker<UIResistanceAmounts>(&UIResistanceAmounts::uiTextAllAmounts).Say({{&fire, 0.105f}, {plain, 0}}),
            "Fire Resistance: 10.5%");
  EXPECT_EQ(Speaker<UIArmorAmounts>(&UIArmorAmounts::uiTextAllAmounts).Say({{nullptr, 1234}}), "Physical Armor: 1,234");
  EXPECT_EQ(Speaker<UIDamageElementInflictions>(&UIDamageElementInflictions::uiTextAllInflictions)
                .Say({{plain, 1.5f}, {&fire, 0.5f}}),
            "Inflict 150% damage\nInflict 50% as Fire damage");
  EXPECT_EQ(Speaker<UIDamageElementInfliction>(&UIDamageElementInfliction::uiTextInfliction).Say({&fire, 0.5f}),
            "Inflict 50% as Fire damage");
  EXPECT_EQ(Speaker<UIDamageElementAmount>(&UIDamageElementAmount::uiTextAmount).Say({&fire, {2, 5}}),
            "Fire Damage: 2~5");

  Speaker<UIDamageElementAmounts> damages(&UIDamageElementAmounts::uiTextAllDamages);
  damages.view.uiTextSumDamage = MakeText();
  damages.view.isBonus = true;
  EXPECT_EQ(damages.Say({{plain, {1, 3}}, {&fire, {2, 4.5f}}}), "Physical Damage: +1.0~3.0\nFire Damage: +2.0~4.5");
  EXPECT_EQ(damages.view.uiTextSumDamage->GetText(), "+3~8");
}

TEST_F(WordsForNumbers, RowsShowWhatTheyAreForAlsoWhenThereIsNone) {
  Speaker<UIDamageElementAmounts> damages(&UIDamageElementAmounts::uiTextAllDamages);
  damages.view.inactiveIfAmountZero = true;
  for (DamageElement* element : {static_cast<DamageElement*>(nullptr), &fire}) {
    TextWrapper* text = MakeText();
    damages.view.textDamages.push_back({{.uiText = text, .root = text->gameObject}, element});
  }
  const auto rows = [&] {
    std::string rows;
    for (const auto& row : damages.view.textDamages)
      rows += (row.root->IsActive() ? "" : "off ") + row.uiText->GetText() + "; ";
    return rows;
  };
  // A damage from 0 to 5 is in the summary, but its own row stays off.
  EXPECT_EQ(damages.Say({{&fire, {0, 5}}}), "Fire Damage: 0.0~5.0");
  EXPECT_EQ(rows(), "off Physical Damage: 0.0~0.0; off Fire Damage: 0.0~5.0; ");
  EXPECT_EQ(damages.Say({{nullptr, {1, 2}}, {&fire, {}}}), "Physical Damage: 1.0~2.0");
  EXPECT_EQ(rows(), "Physical Damage: 1.0~2.0; off Fire Damage: 0.0~0.0; ");
  EXPECT_EQ(damages.Say({{&fire, {}}}), "hidden");
  damages.view.inactiveIfAmountZero = false;
  damages.view.ForceUpdate();
  EXPECT_EQ(rows(), "Physical Damage: 0.0~0.0; Fire Damage: 0.0~0.0; ");
}

// ---------------------------------------------------------------- equipment

TEST_F(WordsForNumbers, ASetMarksTheStepsThatAreReached) {
  EquipmentSet& set = Make<EquipmentSet>("Garb");
  set.defaultTitle = "Garb";
  set.effects.resize(4);
  set.effects[0].stats.hp = 40;
  set.effects[2] = {.statsRate = {.hp = 0.08f},
                    .attributes = {{&strength, 3}, {nullptr, 9}},
                    .attributesRate = {{&strength, 0.1f}},
                    .resistances = {{&fire, 0.05f}},
                    .armors = {{nullptr, 10}},
                    .damages = {{&fire, {1, 2}}},
                    .skills = {{&stoneSkin, 1}}};
  set.effects[3].stats.goldRate = 0.1f;
  Speaker<UIEquipmentSet> steps(&UIEquipmentSet::uiTextAllBonus);
  EXPECT_EQ(steps.Say({&set, 1}),
            "<color=#ffa500ff>Garb</color>\n"
            "<color=#ffa500ff>(2) Hp: +40</color>\n"
            "(4) Hp: +8.0%\nStrength: +3\nStrength: +10.00%\nFire Resistance: +5.0%\nFire Damage: +1~2\n"
            "Physical Armor: +10\nStone Skin: +1\n"
            "(5) Gold Rate: +10.0%");
  EXPECT_EQ(steps.Say({}), "hidden");
}

TEST_F(WordsForNumbers, SocketsTellWhatIsInThemAndWhatThatGives) {
  SocketEnhancerItem& ruby = Make<SocketEnhancerItem>("Ruby");
  ruby.defaultTitle = "Ruby";
  ruby.socketEnhanceEffect.stats.hp = 20;
  GameInstance::AddItems({&ruby});
  EXPECT_EQ(
      Speaker<UIEquipmentSockets>(&UIEquipmentSockets::uiTextAllBonus).Say({{ruby.DataId(), apple.DataId(), 12345}, 4}),
      "<color=#800080ff>(1) - Ruby\nHp: +20</color>\n<color=#800080ff>(2) - Empty</color>\n"
      "<color=#800080ff>(3) - Empty</color>\n<color=#800080ff>(4) - Empty</color>");
}

TEST_F(WordsForNumbers, RequirementsSayWhatTheHeroLacks) {
  PlayerCharacter &warrior = Make<PlayerCharacter>("Warrior"), &mage = Make<PlayerCharacter>("Mage");
  warrior.defaultTitle = "Warrior";
  mage.defaultTitle = "Mage";
  GameInstance::AddCharacters({&warrior, &mage});
  ArmorItem& robe = Make<ArmorItem>("Robe");
  robe.requirement = {.availableClasses = {&warrior, &mage}, .level = 5, .attributeAmounts = {{&strength, 3}}};
  Speaker<UIEquipmentItemRequirement> level(&UIEquipmentItemRequirement::uiTextRequireLevel);
  Speaker<UIAttributeAmounts> attributes(&UIAttributeAmounts::uiTextAllAmounts);
  TextWrapper* classes = level.view.uiTextRequireClasses = MakeText();
  level.view.uiRequireAttributeAmounts = &attributes.view;
  const auto say = [&](IEquipmentItem* item) {
    return level.Say(item) + "; " + (classes->gameObject->IsActive() ? classes->GetText() : "hidden") + "; " +
           (attributes.view.IsVisible() ? attributes.text->GetText() : "hidden");
  };
  hero->SetDataId(mage.DataId());
  hero->SetLevel(4);
  EXPECT_EQ(say(&robe),
            "Require Level: <color=red>4/5</color>; Require Class: Warrior/Mage; "
            "Strength: <color=red>0/3</color>");
  hero->SetLevel(5);
  hero->Attributes().Add(CharacterAttribute::Create(strength, 3));
  EXPECT_EQ(say(&robe), "Require Level: 5; Require Class: Warrior/Mage; Strength: 3");
  GameInstance::SetPlayingCharacter(std::shared_ptr<IPlayerCharacterData>());
  EXPECT_EQ(say(&robe),
            "Require Level: <color=red>1/5</color>; Require Class: <color=red>Warrior/Mage</color>; "
            "Strength: <color=red>0/3</color>");
  EXPECT_EQ(say(nullptr), "hidden; hidden; hidden");
}
