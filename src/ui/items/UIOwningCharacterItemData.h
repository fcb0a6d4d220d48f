// One item of the player's own character, named by its place.
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class InventoryType : uint8_t;

struct UIOwningCharacterItemData {
  InventoryType inventoryType{};  // what is carried
  int32_t indexOfData = -1;       // -1: none

  UIOwningCharacterItemData() = default;
  UIOwningCharacterItemData(InventoryType inventoryType, int32_t indexOfData)
      : inventoryType(inventoryType), indexOfData(indexOfData) {}
  bool operator==(const UIOwningCharacterItemData&) const = default;
};

}  // namespace Kalvora
