#include "character/PlayerCharacterDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/ItemStacks.h"
#include "tests/inventory/Adventurer.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using namespace Kalvora::CharacterInventoryExtension;

namespace {

using enum UITextKeys;
constexpr bool RIGHT = false, LEFT = true;

class Equip : public Adventurer {};

TEST_F(Equip, HandsHoldWhatGoesTogether) {
  const struct {
    std::string hands, piece;
    bool isLeftHand;
    std::string after;  // empty: refused
    UITextKeys reason = NONE;
  } cases[] = {
      {"- -", "Axe", RIGHT, "Axe -"},
      {"- Shield", "Axe", RIGHT, "Axe Shield"},
      {"Dagger Dagger", "Axe", RIGHT, "Axe -"},
      {"- -", "Axe", LEFT, "", UI_ERROR_INVALID_EQUIP_POSITION_RIGHT_HAND},
      {"Dagger -", "Rapier", LEFT, "Dagger Rapier"},
      {"Axe -", "Rapier", LEFT, "- Rapier"},
      {"- Claw", "Rapier", RIGHT, "Rapier -"},
      {"- Shield", "Rapier", RIGHT, "Rapier Shield"},
      {"Dagger Dagger", "Claymore", RIGHT, "Claymore -"},
      {"- -", "Claymore", LEFT, "", UI_ERROR_INVALID_EQUIP_POSITION_RIGHT_HAND},
      {"Dagger Dagger", "Claw", LEFT, "- Claw"},
      {"- -", "Claw", RIGHT, "", UI_ERROR_INVALID_EQUIP_POSITION_LEFT_HAND},
      {"Axe Claw", "Shield", LEFT, "Axe Shield"},
      {"Claymore -", "Shield", LEFT, "- Shield"},
      {"- -", "Shield", RIGHT, "", UI_ERROR_INVALID_EQUIP_POSITION_LEFT_HAND},
      {"- -", "Potion", RIGHT, "", UI_ERROR_CANNOT_EQUIP},
      {"- -", "-", RIGHT, "", UI_ERROR_CANNOT_EQUIP},
  };
  for (const auto& [hands, piece, isLeftHand, after, reason] : cases) {
    Hold(hands);
    Fill(carried, piece);
    EXPECT_EQ(EquipWeapon(hero, 0, 0, isLeftHand, message), !after.empty()) << piece;
    EXPECT_EQ(message, reason) << piece;
    EXPECT_EQ(Hands(), after.empty() ? hands : after) << hands << " and " << piece;
  }
}

TEST_F(Equip, WhatAWeaponReplacesTakesItsPlaceInTheBag) {
  Hold("Axe Shield");
  Fill(carried, "Ring Claymore Ring Ring - Ring");
  ASSERT_TRUE(EquipWeapon(hero, 1, 0, RIGHT, message));
  EXPECT_EQ(Show(carried), "Ring Axe Ring Ring Shield Ring");
  EXPECT_EQ(hero.SelectableWeaponSets()[0]->rightHand->equipSlotIndex, 0);

  Hold("Axe Shield");
  Fill(carried, "Ring Claymore Ring Ring Ring Ring");
  EXPECT_FALSE(EquipWeapon(hero, 1, 0, RIGHT, message));
  EXPECT_EQ(message, UI_ERROR_WILL_OVERWHELMING);
  EXPECT_EQ(Hands() + " " + Show(carried), "Axe Shield Ring Claymore Ring Ring Ring Ring");

  // Without slots, the entries behind move up. Free slots from earlier settings must not confuse that.
  game.instance.inventorySystem = InventorySystem::Simple;
  Hold("- -");
  Fill(carried, "Ring Potion Axe Helmet");
  ASSERT_TRUE(EquipWeapon(hero, 2, 0, RIGHT, message));
  EXPECT_EQ(Show(carried), "Ring Potion Helmet");
  Fill(carried, "- Ring - Dagger Helmet");
  ASSERT_TRUE(EquipWeapon(hero, 3, 0, RIGHT, message));
  EXPECT_EQ(Hands() + " " + Show(carried), "Dagger - Ring Axe Helmet");
}

// Items of an add-on that is missing must be kept: it may be back later.
TEST_F(Equip, NothingIsLostThatTheGameDoesNotKnowToday) {
  constexpr int32_t LANCE = 1001, CROWN = 1002, HONEY = 1003;
  for (const InventorySystem system : {InventorySystem::Simple, InventorySystem::LimitSlots}) {
    game.instance.inventorySystem = system;
    Hold("- -");
    hero.SelectableWeaponSets()[0]->rightHand = CharacterItem::Create(LANCE);
    worn.Assign({CharacterItem::Create(CROWN)});
    carried.Assign({CharacterItem::Create(HONEY, 1, 5), CharacterItem::Create(axe)});
    CharacterDataExtension::FillEmptySlots(hero);
    CharacterDataExtension::IncreaseItems(hero, CharacterItem::Create(potion, 1, 3));
    ASSERT_TRUE(EquipWeapon(hero, 1, 0, RIGHT, message));
    auto& entity = game.Spawn<BasePlayerCharacterEntity>("Hero");  // as a host does
    PlayerCharacterDataExtension::CloneTo(hero, entity);
    CharacterDataExtension::FillEmptySlots(entity);
    for (const int32_t id : {LANCE, CROWN, HONEY})
      EXPECT_EQ(CharacterDataExtension::CountNonEquipItems(entity, id), id == HONEY ? 5 : 1) << id;
    EXPECT_EQ(entity.EquipWeapons()->rightHand->dataId, axe.DataId());
  }
}

TEST_F(Equip, ABagThatIsTooFullStillLetsOneSwapWeapons) {
  LimitSlots(2);
  Hold("Axe -");
  Fill(carried, "Ring Dagger Ring Ring");
  EXPECT_TRUE(EquipWeapon(hero, 1, 0, RIGHT, message));
  EXPECT_EQ(Hands() + " " + Show(carried), "Dagger - Ring Axe Ring Ring");
  EXPECT_FALSE(UnEquipWeapon(hero, 0, RIGHT, false, message));
  EXPECT_EQ(message, UI_ERROR_WILL_OVERWHELMING);
  EXPECT_TRUE(UnEquipWeapon(hero, 0, RIGHT, true, message));
}

TEST_F(Equip, WeaponSetsAndPlacesOnTheBodyAreNoSecondBag) {
  Fill(carried, "Axe Ring Helmet Potion");
  EXPECT_FALSE(EquipWeapon(hero, 0, 2, RIGHT, message));
  EXPECT_FALSE(UnEquipWeapon(hero, 255, RIGHT, false, message));
  EXPECT_LE(hero.SelectableWeaponSets().Count(), 2);
  EXPECT_TRUE(EquipWeapon(hero, 0, 1, RIGHT, message));
  EXPECT_FALSE(EquipArmor(hero, 1, 4, message));
  EXPECT_FALSE(EquipArmor(hero, 2, 1, message));
  EXPECT_FALSE(EquipArmor(hero, 3, 0, message));
  EXPECT_EQ(message, UI_ERROR_CANNOT_EQUIP);
  for (const int32_t wrong : {-1, 6}) {
    EXPECT_FALSE(EquipWeapon(hero, wrong, 0, RIGHT, message));
    EXPECT_FALSE(EquipArmor(hero, wrong, 0, message));
    EXPECT_FALSE(UnEquipArmor(hero, wrong, false, message));
    EXPECT_EQ(message, UI_ERROR_INVALID_ITEM_INDEX);
  }
  // Armour without a type has a single place.
  ring.armorType = nullptr;
  Fill(carried, "Ring Ring");
  EXPECT_TRUE(EquipArmor(hero, 0, 0, message));
  EXPECT_TRUE(EquipArmor(hero, 1, 0, message));
  EXPECT_EQ(Show(worn), "Ring");
}

TEST_F(Equip, RingsHaveAPlaceEach) {
  Fill(carried, "Potion Ring Potion Ring Ring -");
  const CharacterItemPtr first = carried[1], second = carried[3], third = carried[4];
  ASSERT_TRUE(EquipArmor(hero, 1, 0, message));
  ASSERT_TRUE(EquipArmor(hero, 3, 1, message));
  EXPECT_EQ(Show(carried), "Potion - Potion - Ring -");
  ASSERT_TRUE(EquipArmor(hero, 4, 1, message));
  EXPECT_EQ(worn.Items(), (std::vector{first, third}));
  EXPECT_EQ(carried[4], second);

  int32_t index = 0;
  ASSERT_TRUE(UnEquipArmor(hero, 0, false, message, 3, &index));
  EXPECT_EQ(index, 3);
  EXPECT_EQ(carried[3], first);
  ASSERT_TRUE(UnEquipArmor(hero, 0, false, message, 0, &index)) << "a place that is taken is no place";
  EXPECT_EQ(index, 1);
}

}  // namespace
