// What a view of an item shows: the item, at which level, and where it lies.
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class InventoryType : uint8_t;

struct UICharacterItemData {
  CharacterItemPtr characterItem;  // may be an empty slot
  int16_t targetLevel = 0;         // its own, or the one it would have after refining
  InventoryType inventoryType{};

  UICharacterItemData() = default;
  UICharacterItemData(CharacterItemPtr characterItem, int16_t targetLevel, InventoryType inventoryType);
  UICharacterItemData(CharacterItemPtr characterItem, InventoryType inventoryType);             // at its own level
  UICharacterItemData(const BaseItem& item, int16_t targetLevel, InventoryType inventoryType);  // a sample
};

// An item as shops, quests and recipes show it. It doesn't exist yet, so its random bonuses are unknown. Its id marks
// that.
CharacterItemPtr SampleOf(const BaseItem& item, int16_t level = 1, int16_t amount = 1);
bool IsSample(const CharacterItem& item);

}  // namespace Kalvora
