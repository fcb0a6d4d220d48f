#include "gamedata/ItemExtension.h"

#include "character/CharacterData.h"
#include "character/CharacterItem.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/Item.h"
#include "gamedata/PlayerCharacter.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

TEST(ItemStats, GrowWithTheItemsLevel) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& fire = game.Make<DamageElement>("Fire");
  auto& shield = game.Make<ShieldItem>("Shield");
  shield.increaseStats = {.baseStats = {.hp = 10}, .statsIncreaseEachLevel = {.hp = 2}};
  shield.increaseAttributes = {{&strength, {5, 1}}, {&strength, {1, 0}}};
  shield.armorAmount = {&fire, {8, 2}};
  for (const int16_t level : {1, 3}) {
    EXPECT_EQ(ItemExtension::GetIncreases(&shield, level, 0).stats.hp, 8 + 2 * level);
    EXPECT_EQ(ItemExtension::GetIncreases(&shield, level, 0).attributes, (AttributeMap{{&strength, 5.0f + level}}));
    EXPECT_EQ(ItemExtension::GetArmorAmount(&shield, level, 0.5f), (std::pair{&fire, 3.0f + level}));
  }
}

TEST(ItemStats, ThisPiecesLuckIsAdded) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& ring = game.Make<ArmorItem>("Ring");
  ring.increaseAttributes = {{&strength, {5, 0}}};
  ring.randomBonus.randomAttributeAmounts = {{&strength, 2, 2, 1}};
  EXPECT_EQ(ItemExtension::GetIncreases(&ring, 1, 7).attributes.Get(&strength), 7);
}

// The old `Item` class has the fields of all kinds of items. Its type decides which of them count.
TEST(ItemStats, APotionGivesNothing) {
  TestGame game;
  auto& potion = game.Make<Item>("Potion");
  potion.itemType = LegacyItemType::Potion;
  potion.increaseStats.baseStats.hp = 10;
  potion.armorAmount = {nullptr, {8, 2}};
  EXPECT_EQ(ItemExtension::GetIncreases(&potion, 1, 0).stats, CharacterStats::Empty);
  EXPECT_EQ(ItemExtension::GetArmorAmount(&potion, 1, 1), (std::pair<DamageElement*, float>{}));
  EXPECT_EQ(ItemExtension::GetIncreases(nullptr, 1, 0).stats, CharacterStats::Empty);
}

TEST(ItemStats, SocketsCountOnlyWhatEnhances) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  auto& ruby = game.Make<SocketEnhancerItem>("Ruby");
  ruby.socketEnhanceEffect.stats.hp = 7;
  ruby.socketEnhanceEffect.attributes = {{&strength, 2}};
  auto& stone = game.Make<JunkItem>("Stone");
  auto& helmet = game.Make<ArmorItem>("Helmet");
  GameInstance::AddItems({&ruby, &stone, &helmet});

  const CharacterItemPtr worn = CharacterItem::Create(helmet);
  worn->sockets = {ruby.DataId(), 0, stone.DataId(), 12345, ruby.DataId()};
  EXPECT_EQ(worn->GetSocketsIncreases().stats.hp, 14);
  EXPECT_EQ(worn->GetSocketsIncreases().attributes, (AttributeMap{{&strength, 4}}));
  EXPECT_EQ(worn->GetGift().stats.at(0).hp, 14);
  worn->sockets.pop_back();
  EXPECT_EQ(worn->GetGift().stats.at(0).hp, 7);
  const CharacterItemPtr carried = CharacterItem::Create(stone);
  carried->sockets = worn->sockets;
  EXPECT_EQ(carried->GetSocketsIncreases().stats, CharacterStats::Empty);
}

TEST(Equipment, SaysWhyItCantBeWorn) {
  TestGame game;
  auto& knight = game.Make<PlayerCharacter>("Knight");
  auto& mage = game.Make<PlayerCharacter>("Mage");
  GameInstance::AddCharacters({&knight, &mage});
  auto& helmet = game.Make<ArmorItem>("Helmet");
  helmet.requirement.level = 6;
  helmet.requirement.availableClasses = {nullptr, &knight};
  PlayerCharacterData hero;
  const auto answer = [&] {
    UITextKeys message = UITextKeys::NONE;
    return std::pair{ItemExtension::CanEquip(&helmet, hero, message), message};
  };
  hero.SetDataId(mage.DataId());
  hero.SetLevel(5);
  EXPECT_EQ(answer(), std::pair(false, UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL));
  hero.SetLevel(6);
  EXPECT_EQ(answer(), std::pair(false, UITextKeys::UI_ERROR_NOT_MATCH_CHARACTER_CLASS));

  hero.SetDataId(knight.DataId());
  auto& strength = game.Make<Attribute>("Strength");
  GameInstance::AddAttributes({&strength});
  hero.Attributes().Add(CharacterAttribute::Create(strength, 5));
  helmet.requirement.attributeAmounts = {{&strength, 2}, {&strength, 3}};
  EXPECT_EQ(answer(), std::pair(true, UITextKeys::NONE));
  auto& crown = game.Make<ArmorItem>("Crown");
  crown.requirement.attributeAmounts = {{&strength, 5.5f}};
  UITextKeys message{};
  EXPECT_FALSE(ItemExtension::CanEquip(&crown, hero, message));
  EXPECT_EQ(message, UITextKeys::UI_ERROR_NOT_ENOUGH_ATTRIBUTE_AMOUNTS);
}

TEST(Weapons, NeedWhatTheyShoot) {
  TestGame game;
  auto& arrows = game.Make<AmmoType>("Arrows");
  auto& arrow = game.Make<AmmoItem>("Arrow");
  arrow.ammoType = &arrows;
  auto& bows = game.Make<WeaponType>("Bows");
  auto& bow = game.Make<WeaponItem>("Bow");
  GameInstance::AddItems({&arrow, &bow});
  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  EXPECT_TRUE(ItemExtension::CanAttack(&bow, &hero)) << "without a type it asks for nothing";
  bow.weaponType = &bows;
  EXPECT_TRUE(ItemExtension::CanAttack(&bow, &hero));
  bows.requireAmmoType = &arrows;
  EXPECT_FALSE(ItemExtension::CanAttack(&bow, &hero));
  hero.NonEquipItems().Add(CharacterItem::Create(arrow));
  EXPECT_TRUE(ItemExtension::CanAttack(&bow, &hero));
  EXPECT_FALSE(ItemExtension::CanAttack(nullptr, &hero));
}

TEST(Attributes, GrowUntilTheirMaximumWhilePointsRemain) {
  TestGame game;
  auto& strength = game.Make<Attribute>("Strength");
  PlayerCharacterData hero;
  struct {
    int16_t maxAmount, amount;
    float points;
    bool checkStatPoint;
    UITextKeys message;
  } const cases[] = {
      {0, 500, 0.5f, true, UITextKeys::NONE},
      {10, 9, 1, true, UITextKeys::NONE},
      {10, 10, 1, true, UITextKeys::UI_ERROR_ATTRIBUTE_REACHED_MAX_AMOUNT},
      {0, 1, 0, true, UITextKeys::UI_ERROR_NOT_ENOUGH_STAT_POINT},
      {0, 1, 0, false, UITextKeys::NONE},
  };
  for (const auto& [maxAmount, amount, points, checkStatPoint, expected] : cases) {
    strength.maxAmount = maxAmount;
    hero.SetStatPoint(points);
    UITextKeys message{};
    EXPECT_EQ(strength.CanIncreaseAmount(hero, amount, message, checkStatPoint), expected == UITextKeys::NONE);
    EXPECT_EQ(message, expected);
  }
}
