#include "gamedata/ItemCraft.h"

#include "character/CharacterData.h"
#include "character/CharacterDataCache.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/EquipmentItems.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

// A recipe: three ores and 10 gold for an ingot.
class Crafting : public testing::Test {
 protected:
  Crafting() {
    ore.maxStack = ingot.maxStack = 100;
    GameInstance::AddItems({&ore, &ingot});
    hero.SetGold(10);
    hero.NonEquipItems().Add(CharacterItem::Create(ore, 1, 3));
  }
  UITextKeys Ask() {
    UITextKeys message = UITextKeys::NONE;
    EXPECT_EQ(recipe.CanCraft(hero, message), message == UITextKeys::NONE);
    return message;
  }
  void GiveBagOfOneSlot() {
    game.instance.inventorySystem = InventorySystem::LimitSlots;
    auto& smith = game.Make<PlayerCharacter>("Smith");
    smith.stats.baseStats.slotLimit = 1;
    GameInstance::AddCharacters({&smith});
    hero.SetDataId(smith.DataId());
  }
  int Count(const BaseItem& item) { return CharacterDataExtension::CountNonEquipItems(hero, item.DataId()); }

  TestGame game;
  JunkItem& ore = game.Make<JunkItem>("Ore");
  JunkItem& ingot = game.Make<JunkItem>("Ingot");
  ItemCraft recipe{
      .craftingItem = &ingot, .requireGold = 10, .craftRequirements = {{&ore, 1}, {nullptr, 4}, {&ore, 2}}};
  PlayerCharacterData hero;
};

TEST_F(Crafting, TurnsMaterialsAndGoldIntoAnItem) {
  EXPECT_EQ(Ask(), UITextKeys::NONE);
  recipe.CraftItem(hero);
  EXPECT_EQ(std::tuple(Count(ingot), Count(ore), hero.Gold(), hero.NonEquipItems().Count()), std::tuple(1, 0, 0, 1));
}

TEST_F(Crafting, SaysWhyItCant) {
  hero.NonEquipItems()[0]->amount = 2;
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS) << "two lines of one ore are one requirement";
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  hero.SetGold(9);
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  recipe.craftingItem = nullptr;
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_INVALID_ITEM_DATA);
}

// Windows ask for each recipe, several times. This one names a copy of the ore's file that the game has left out.
TEST_F(Crafting, TakesNothingWhenAsked) {
  recipe.craftRequirements = {{&game.Make<JunkItem>("Ore"), 2}};
  EXPECT_EQ(Ask(), UITextKeys::NONE);
  EXPECT_EQ(Count(ore), 3);
}

TEST_F(Crafting, UsesUpWhatWasTooHeavy) {
  ore.weight = 1;  // the hero can carry nothing
  CharacterDataCacheManager::MarkToMakeCaches(hero);
  EXPECT_EQ(Ask(), UITextKeys::NONE);
  ore.weight = 2, ingot.weight = 1;
  hero.NonEquipItems().Add(CharacterItem::Create(ingot));
  CharacterDataCacheManager::MarkToMakeCaches(hero);
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_WILL_OVERWHELMING) << "too much else";
}

TEST_F(Crafting, GoesIntoTheSlotThatItsMaterialsLeave) {
  GiveBagOfOneSlot();
  hero.NonEquipItems()[0]->amount = 4;
  CharacterDataCacheManager::MarkToMakeCaches(hero);
  EXPECT_EQ(Ask(), UITextKeys::UI_ERROR_WILL_OVERWHELMING) << "one ore would be left";
  hero.NonEquipItems()[0]->amount = 3;
  EXPECT_EQ(Ask(), UITextKeys::NONE);
  recipe.CraftItem(hero);
  EXPECT_EQ(std::pair(Count(ingot), Count(ore)), std::pair(1, 0));
}

// The recipe gives back some of what it takes. In a bag of one slot, that must fit or nothing may happen.
TEST_F(Crafting, MakesMoreOfItsOwnMaterialOnlyWhereItFits) {
  GiveBagOfOneSlot();
  ore.maxStack = 5;
  const struct {
    int16_t carried, used, made;
    int left;
  } cases[] = {
      {3, 3, 5, 5},  // into the slot that is free now
      {3, 3, 7, 3},  // two wouldn't fit: neither where they lay, nor beside it
      {5, 2, 2, 5},  // onto the rest of a full stack
      {5, 2, 3, 5}, {4, 1, 2, 5}, {4, 1, 3, 4},
  };
  for (const auto& each : cases) {
    hero.NonEquipItems().Assign({CharacterItem::Create(ore, 1, each.carried)});
    CharacterDataCacheManager::MarkToMakeCaches(hero);
    const ItemCraft reforging{.craftingItem = &ore, .amount = each.made, .craftRequirements = {{&ore, each.used}}};
    UITextKeys refusal{};
    const bool canCraft = reforging.CanCraft(hero, refusal);
    reforging.CraftItem(hero);
    EXPECT_EQ(Count(ore), each.left) << each.carried << " - " << each.used << " + " << each.made;
    EXPECT_EQ(canCraft, each.left == each.carried - each.used + each.made) << each.made;
  }
}

TEST_F(Crafting, TakesNothingWhenTheItemNoLongerFits) {
  game.instance.inventorySystem = InventorySystem::LimitSlots;
  recipe.CraftItem(hero);
  EXPECT_EQ(std::tuple(Count(ingot), Count(ore), hero.Gold()), std::tuple(0, 3, 10));
}

TEST_F(Crafting, WhatIsMadeAnewIsNotTakenForItsMaterial) {
  auto& ring = game.Make<ArmorItem>("Ring");
  GameInstance::AddItems({&ring});
  const CharacterItemPtr old = CharacterItem::Create(ring);
  hero.NonEquipItems().Add(old);
  ItemCraft{.craftingItem = &ring, .craftRequirements = {{&ring, 1}}}.CraftItem(hero);
  EXPECT_EQ(Count(ring), 1);
  EXPECT_EQ(std::ranges::count(hero.NonEquipItems(), old), 0);
}

// A blade for a better one: of several the plainest goes, and what was in the sockets stays with the player.
TEST_F(Crafting, TakesThePlainestPieceAndGivesItsGemsBack) {
  auto& sword = game.Make<WeaponItem>("Sword");
  auto& ruby = game.Make<SocketEnhancerItem>("Ruby");
  GameInstance::AddItems({&sword, &ruby});
  const CharacterItemPtr plain = CharacterItem::Create(sword), refined = CharacterItem::Create(sword, 5),
                         jewelled = CharacterItem::Create(sword);
  jewelled->sockets = {0, ruby.DataId()};
  hero.NonEquipItems().Assign({jewelled, plain, refined});
  const ItemCraft forging{.craftingItem = &ingot, .craftRequirements = {{&sword, 1}}};
  for (const auto& [left, rubies] : {std::pair(std::vector{jewelled, refined}, 0), {{jewelled}, 0}, {{}, 1}}) {
    forging.CraftItem(hero);
    std::vector<CharacterItemPtr> swords;
    for (const CharacterItemPtr& item : hero.NonEquipItems())
      if (item->dataId == sword.DataId()) swords.push_back(item);
    EXPECT_EQ(swords, left);
    EXPECT_EQ(Count(ruby), rubies);
  }
}
