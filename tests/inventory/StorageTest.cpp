#include "character/CharacterDataExtension.h"
#include "core/localisation/UITextKeys.h"
#include "tests/inventory/Adventurer.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using namespace Kalvora::CharacterInventoryExtension;

namespace {

using enum UITextKeys;
using enum InventoryType;

class StorageMoves : public Adventurer {
 protected:
  std::string All() const { return Show(carried) + " | " + Show(stored); }

  CharacterItemList stored;
  CarryLimits limits{.isLimitSlot = true, .slotLimit = 3};
};

TEST_F(StorageMoves, StacksAreSplitAndOtherEntriesExchanged) {
  LimitSlots(3);
  const struct {
    std::string carriedItems, storedItems;
    bool isToStorage;
    int32_t storageIndex, carriedIndex;
    int16_t amount;
    std::string after;  // empty: refused
    UITextKeys reason = NONE;
  } cases[] = {
      {"- - -", "Potion*20 - -", false, 0, -1, 5, "Potion*5 - - | Potion*15 - -"},
      {"Potion*18 - -", "Potion*20 - -", false, 0, 0, 5, "Potion*20 Potion*3 - | Potion*15 - -"},
      {"- - -", "Potion*20 - -", false, 0, 1, 5, "- Potion*20 - | - - -"},
      {"Axe Ring Ring", "Potion*20 - -", false, 0, 0, 5, "Potion*20 Ring Ring | Axe - -"},
      {"Axe Ring Ring", "Potion*20 - -", false, 0, -1, 5, "", UI_ERROR_WILL_OVERWHELMING},
      {"Potion*5 - -", "- Potion*2 -", true, 1, 0, 3, "Potion*2 - - | - Potion*5 -"},
      {"Potion*5 - -", "Axe Ring -", true, -1, 0, 5, "- - - | Axe Ring Potion*5"},
      {"Potion*5 - -", "Axe Ring -", true, 1, 0, 2, "Ring - - | Axe Potion*5 -"},
      {"Potion*5 - -", "Axe Ring Ring", true, 7, 0, 5, "", UI_ERROR_WILL_OVERWHELMING},
      // Values that only a changed program sends.
      {"- - -", "Potion*20 - -", false, 0, -1, 21, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Axe - -", "Potion*20 - -", false, 0, 0, 0, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"- - -", "Potion*20 - -", false, 0, -1, -5, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"- - -", "Potion*20 - -", false, 3, -1, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
      {"- - -", "Potion*20 - -", false, -1, -1, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
      {"Potion*5 - -", "- - -", true, 0, 0, 6, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", "- - -", true, -1, 0, -6, "", UI_ERROR_NOT_ENOUGH_ITEMS},
      {"Potion*5 - -", "Axe - -", true, 0, 1, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
      {"Potion*5 - -", "Axe - -", true, 0, 9, 1, "", UI_ERROR_INVALID_ITEM_INDEX},
  };
  for (const auto& each : cases) {
    Fill(carried, each.carriedItems);
    Fill(stored, each.storedItems);
    const std::string before = All();
    const bool isMoved = each.isToStorage ? MoveItemToStorage(hero, limits, stored, each.storageIndex, NonEquipItems,
                                                              each.carriedIndex, each.amount, 0, message)
                                          : MoveItemFromStorage(hero, limits, stored, each.storageIndex, each.amount,
                                                                NonEquipItems, each.carriedIndex, 0, message);
    EXPECT_EQ(isMoved, !each.after.empty()) << before;
    EXPECT_EQ(message, each.reason) << before;
    EXPECT_EQ(All(), each.after.empty() ? before : each.after);
  }
}

// A guest may bring an item that the host's game doesn't know. It can't be stored, since nobody could take it out
// again.
TEST_F(StorageMoves, WhatTheGameDoesntKnowIsNotStored) {
  LimitSlots(3);
  Fill(carried, "- - -");
  carried.Set(0, CharacterItem::Create(7));
  Fill(stored, "Potion*20 Axe -");
  EXPECT_TRUE(MoveItemFromStorage(hero, limits, stored, 0, 20, NonEquipItems, 0, 0, message));
  EXPECT_EQ(carried[0]->dataId, 7);
  Hold("- -");
  hero.SelectableWeaponSets()[0]->rightHand = CharacterItem::Create(7);
  EXPECT_FALSE(MoveItemFromStorage(hero, limits, stored, 1, 1, EquipWeaponRight, -1, 0, message));
  EXPECT_EQ(message, UI_ERROR_CANNOT_EQUIP);
  EXPECT_EQ(Show(stored), "- Axe -");
}

TEST_F(StorageMoves, StoredEquipmentIsPutOnAndWhatItReplacesIsStored) {
  Fill(carried, "- - - - - -");
  const auto take = [&](const std::string& piece, InventoryType place, uint8_t slot) {
    Fill(stored, piece + " - -");
    return MoveItemFromStorage(hero, limits, stored, 0, 1, place, -1, slot, message);
  };
  Hold("Axe Shield");
  EXPECT_TRUE(take("Dagger", EquipWeaponRight, 0));
  EXPECT_EQ(Hands() + " | " + All(), "Dagger Shield | - - - - - - | Axe - -");

  // What was in the other hand is in the bag afterwards, and only there.
  EXPECT_TRUE(take("Claymore", EquipWeaponRight, 0));
  EXPECT_EQ(Hands() + " | " + All(), "Claymore - | Shield - - - - - | Dagger - -");
  Fill(carried, "Ring Ring Ring Ring Ring Ring");
  Hold("Dagger Rapier");
  EXPECT_FALSE(take("Claw", EquipWeaponLeft, 0));
  EXPECT_EQ(message, UI_ERROR_WILL_OVERWHELMING);
  EXPECT_EQ(Hands() + " | " + All(), "Dagger Rapier | Ring Ring Ring Ring Ring Ring | Claw - -");

  // The request names a weapon set that doesn't exist. The item must know its real place.
  hero.SetEquipWeaponSet(1);
  EXPECT_TRUE(take("Axe", EquipWeaponRight, 200));
  EXPECT_EQ(Hands(1) + " | " + Show(stored), "Axe - | - - -");
  EXPECT_EQ(hero.EquipWeapons()->rightHand->equipSlotIndex, 1);

  // There are more places for rings than weapon sets.
  Fill(worn, "Ring Ring");
  worn[1]->equipSlotIndex = 3;
  const CharacterItemPtr first = worn[0];
  EXPECT_TRUE(take("Ring", EquipItems, 3));
  EXPECT_EQ(worn[0], first);
  EXPECT_EQ(std::pair(worn.Count(), worn[1]->equipSlotIndex), std::pair(2, uint8_t{3}));
  EXPECT_EQ(Show(stored), "Ring - -");
  EXPECT_FALSE(take("Ring", EquipItems, 4));
  EXPECT_FALSE(take("-", EquipItems, 0));
}

TEST_F(StorageMoves, WhatIsTakenOffIsStoredOrExchanged) {
  const auto put = [&](const std::string& storedItems, int32_t storageIndex, InventoryType place, int32_t index = -1) {
    Fill(stored, storedItems);
    return MoveItemToStorage(hero, limits, stored, storageIndex, place, index, 1, 0, message);
  };
  Hold("Axe -");
  EXPECT_FALSE(put("Shield - -", 0, EquipWeaponRight));
  EXPECT_EQ(message, UI_ERROR_INVALID_EQUIP_POSITION_LEFT_HAND);
  EXPECT_FALSE(put("Ring Ring Ring", -1, EquipWeaponRight));
  EXPECT_EQ(message, UI_ERROR_WILL_OVERWHELMING);
  EXPECT_FALSE(put("- - -", 0, EquipWeaponLeft)) << "nothing in it";
  EXPECT_TRUE(put("Dagger - -", 0, EquipWeaponRight));
  EXPECT_EQ(Hands() + " | " + Show(stored), "Dagger - | Axe - -");
  EXPECT_TRUE(put("Ring - -", 1, EquipWeaponRight));
  EXPECT_EQ(Hands() + " | " + Show(stored), "- - | Ring Dagger -");

  Fill(worn, "Helmet Ring");
  EXPECT_FALSE(put("Ring - -", 0, EquipItems, 0)) << "a ring is no helmet";
  EXPECT_FALSE(put("- - -", 0, EquipItems, 2));
  EXPECT_TRUE(put("Helmet - -", 0, EquipItems, 0));
  EXPECT_TRUE(put("- - -", 0, EquipItems, 1));
  EXPECT_EQ(Show(worn) + " | " + Show(stored), "Helmet | Ring - -");
}

// They see nothing of a change that the list of weapon sets doesn't tell.
TEST_F(StorageMoves, OthersSeeWhatTheHandsHold) {
  auto& seen = game.Spawn<BasePlayerCharacterEntity>("Seen");
  CharacterDataExtension::FillWeaponSetsIfNeeded(seen, 0);
  int told = 0;
  seen.onSelectableWeaponSetsOperation.Add(nullptr, [&](engine::ListOperation, int) { ++told; });
  Fill(stored, "Axe");
  const std::function<bool()> changes[] = {
      [&] { return MoveItemFromStorage(seen, limits, stored, 0, 1, EquipWeaponRight, 0, 0, message); },
      [&] { return UnEquipWeapon(seen, 0, false, false, message); },
      [&] { return EquipWeapon(seen, 0, 0, false, message); },
      [&] { return MoveItemToStorage(seen, limits, stored, 0, EquipWeaponRight, 0, 1, 0, message); }};
  for (const auto& change : changes) {
    game.Frame();
    told = 0;
    EXPECT_TRUE(change());
    game.Frame();
    EXPECT_EQ(told, 1) << &change - changes;
  }
}

TEST_F(StorageMoves, AStorageThatIsTooHeavyTakesNoMore) {
  limits = {.isLimitWeight = true, .weightLimit = 10};
  potion.weight = 3;
  Fill(carried, "Potion*4 Potion*4");
  const auto put = [&](int16_t amount) {
    return MoveItemToStorage(hero, limits, stored, -1, NonEquipItems, 0, amount, 0, message);
  };
  EXPECT_TRUE(put(3));
  EXPECT_TRUE(put(1));
  EXPECT_FALSE(MoveItemToStorage(hero, limits, stored, -1, NonEquipItems, 1, 1, 0, message));
  EXPECT_EQ(Show(stored), "Potion*4");
}

}  // namespace
