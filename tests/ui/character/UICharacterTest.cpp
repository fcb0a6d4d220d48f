#include "ui/character/UICharacter.h"

#include <gmock/gmock.h>

#include "character/CharacterData.h"
#include "engine/ui/Button.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/PlayerCharacter.h"
#include "net/messages/CharacterMessages.h"
#include "tests/kit/GameWindow.h"
#include "tests/kit/KeptRequests.h"
#include "ui/character/UIAmountLists.h"

using namespace Kalvora;
using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

namespace {

// A character sheet with only those parts that a test gives it.
struct BareSheet : TestGame {
  BareSheet() { sheet.SetNotForOwningCharacter(true); }
  static TextWrapper* Text() { return &engine::CreateObject("Text").AddComponent<TextWrapper>(); }

  UICharacter& sheet = engine::CreateObject("Sheet").AddComponent<UICharacter>();
  std::shared_ptr<PlayerCharacterData> hero = std::make_shared<PlayerCharacterData>();
};

struct Sheet : GameWindow {
  Sheet() : GameWindow("ui/character/Sheet") {
    GameInstance::AddAttributes({&strength});
    GameInstance::AddCharacters({&warrior});
    warrior.stats.baseStats.hp = 90;
    hero.SetCharacterName("Marigold");
    hero.SetDataId(warrior.DataId());
    hero.SetLevel(3);
    hero.SetCurrentHp(45);
    hero.SetStatPoint(1);
  }
  Attribute& strength = *assets.Load<Attribute>("data/attributes/Strength");
  PlayerCharacter& warrior = Make<PlayerCharacter>("Warrior");
};

}  // namespace

TEST(UICharacter, TheExperienceGaugeIsFullAtTheHighestLevel) {
  const std::vector<int32_t> four{10, 20, 30, 40};
  struct Case {
    int16_t level;
    std::vector<int32_t> expTree;
    const char* gauge;
  };
  BareSheet game;
  game.sheet.uiGageExp.textValue = game.Text();
  game.hero->SetExp(7);
  for (const Case& one : std::vector<Case>{{1, four, "7/10"},
                                           {4, four, "7/40"},
                                           {5, four, "40/40"},
                                           {6, four, "0/0"},
                                           {2, {10}, "0/0"},
                                           {0, four, "0/0"}}) {
    game.instance.expTree = one.expTree;
    game.hero->SetLevel(one.level);
    game.sheet.SetData(game.hero.get());
    EXPECT_EQ(game.sheet.uiGageExp.textValue->GetText(), one.gauge) << "level " << one.level;
  }
}

TEST(UICharacter, EachHandHasADamageOfItsOwn) {
  BareSheet game;
  WeaponItem &sword = game.Make<WeaponItem>("Sword"), &dagger = game.Make<WeaponItem>("Dagger");
  sword.damageAmount.amount.baseAmount = {10, 20};
  dagger.damageAmount.amount.baseAmount = {1, 2};
  for (WeaponItem* weapon : {&sword, &dagger}) weapon->weaponType = game.instance.defaultWeaponType;
  GameInstance::AddItems({&sword, &dagger});
  UICharacter& sheet = game.sheet;
  sheet.uiTextWeaponDamages = game.Text();
  sheet.uiRightHandDamages = &engine::CreateObject("Right").AddComponent<UIDamageElementAmounts>();
  sheet.uiLeftHandDamages = &engine::CreateObject("Left").AddComponent<UIDamageElementAmounts>();
  sheet.uiCharacterElementalDamages = &engine::CreateObject("All").AddComponent<UIDamageElementAmounts>();
  const auto take = [&](const WeaponItem* right, const WeaponItem* left) {
    auto hands = std::make_shared<EquipWeapons>();
    if (right) hands->rightHand = CharacterItem::Create(*right);
    if (left) hands->leftHand = CharacterItem::Create(*left);
    game.hero->SetEquipWeapons(hands);
    sheet.SetData(game.hero.get());
    return sheet.uiTextWeaponDamages->GetText();
  };
  EXPECT_EQ(take(&sword, &dagger), "10~20\n1~2");
  EXPECT_EQ(sheet.uiLeftHandDamages->Data().Get(game.instance.defaultDamageElement), (MinMaxFloat{1, 2}));
  EXPECT_TRUE(sheet.uiCharacterElementalDamages->Data().Empty());  // doesn't include weapons
  EXPECT_EQ(take(nullptr, &dagger), "1~2");
  EXPECT_FALSE(sheet.uiRightHandDamages->IsVisible());
  EXPECT_TRUE(sheet.uiLeftHandDamages->IsVisible());
  EXPECT_THAT(take(nullptr, nullptr), testing::MatchesRegex("[0-9]+~[0-9]+"));  // bare hands
  EXPECT_FALSE(sheet.uiLeftHandDamages->IsVisible());
}

TEST(UICharacter, AsksForOnePointAtEachClickAndForManyWhereThatIsWanted) {
  Sheet window;
  const KeptRequests raises(GameNetworkingConsts::INCREASE_ATTRIBUTE_AMOUNT);
  window.Open();
  window.hand.Click("Add");
  window.Frames(2);
  ASSERT_EQ(raises.asked.size(), 1u);
  EXPECT_EQ(raises.asked[0].dataId, window.strength.DataId());

  auto& eager = engine::CreateObject("Eager").AddComponent<UI_Attributes_Buttons_Add>();
  eager.OnClickAdd_100();  // does nothing yet
  eager.Setup({window.strength, 0}, &window.hero, -1);
  eager.OnClickAdd_100();
  window.Frames(2);
  EXPECT_EQ(raises.asked.size(), 501u);
}

TEST(UICharacter, FollowsThePlayerAndLetsHimRaiseWhatHeHasPointsFor) {
  Sheet window;
  window.warrior.stats.baseStats.mp = 40;
  window.hero.SetCurrentMp(8);
  window.hero.SetSkillPoint(2);
  window.Open();
  EXPECT_THAT(window.Texts(), IsSupersetOf({"Marigold", "Lv: 3", "Warrior", "Hp: 45/90", "Stat Points: 1", "Mp: 8/40",
                                            "Skill Points: 2"}));
  const GameObject& add = *window.Get<engine::Button>("Add").gameObject;  // beside strength, the first attribute
  EXPECT_TRUE(add.IsActiveInHierarchy());

  window.hero.attributes.Add(CharacterAttribute::Create(window.strength, 5));  // the server's answer
  window.hero.SetStatPoint(0);
  window.Seconds(0.6f);
  EXPECT_THAT(window.Texts(), IsSupersetOf({"5", "Hp: 45/100", "Stat Points: 0"}));
  EXPECT_FALSE(add.IsActiveInHierarchy());

  engine::DestroyNow(*window.hero.gameObject);  // the sheet outlives its hero
  window.Seconds(0.6f);
  EXPECT_THAT(window.Texts(), Not(Contains("Marigold")));
}

TEST(UICharacter, TheOpenSheetKnowsANewLevel) {
  Sheet window;
  window.warrior.stats.baseStats.hpRecovery = 1;
  window.warrior.stats.statsIncreaseEachLevel.hpRecovery = 1;
  window.warrior.stats.baseStats.weightLimit = 50;
  window.hero.SetGold(1234);
  window.hero.SetLevel(1);
  window.Open();
  window.Click("Fight");
  window.Seconds(1);
  EXPECT_THAT(window.Texts(), IsSupersetOf({"1.0", "1,234", "0.00/50.00"}));
  window.hero.SetLevel(7);
  window.Seconds(1);
  EXPECT_THAT(window.Texts(), Contains("7.0"));
}

TEST(UICharacter, SaysWhatPointsBring) {
  Sheet window;
  engine::CreateObject("Languages").AddComponent<LanguageManager>();
  WeaponItem& sword = window.Make<WeaponItem>("Sword");
  sword.weaponType = window.assets.Load<WeaponType>("data/weaponTypes/Mace");
  GameInstance::AddItems({&sword});
  auto hands = std::make_shared<EquipWeapons>();
  hands->rightHand = CharacterItem::Create(sword);
  window.hero.SetEquipWeapons(hands);
  window.Open();
  EXPECT_THAT(window.Texts(), Contains("Ten more points bring\nHp: +20\nWeight: +20.00\nWeapon damage: +4.5"));
}
