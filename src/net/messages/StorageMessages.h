// Requests about a storage, and updates of the open one. storageType and storageOwnerId name it, as
// NotifyStorageOpenedMessage has announced it.
#pragma once

#include "core/Names.h"
#include "net/messages/Responses.h"

namespace Kalvora {

enum class InventoryType : uint8_t;
enum class StorageType : uint8_t;

struct RequestOpenStorageMessage {
  StorageType storageType{};
  auto WireFields() { return std::tie(storageType); }
};
struct ResponseOpenStorageMessage : ResponseMessage {};
struct ResponseCloseStorageMessage : ResponseMessage {};

struct RequestMoveItemFromStorageMessage {
  StorageType storageType{};
  std::string storageOwnerId;
  int16_t storageItemIndex = 0, storageItemAmount = 0;
  int16_t inventoryItemIndex = -1;  // -1: wherever there is room
  InventoryType inventoryType{};
  uint8_t equipSlotIndexOrWeaponSet = 0;
  auto WireFields() {
    return WireTie(storageType, storageOwnerId, Packed(storageItemIndex), Packed(storageItemAmount),
                   Packed(inventoryItemIndex), inventoryType, equipSlotIndexOrWeaponSet);
  }
};
struct ResponseMoveItemFromStorageMessage : ResponseMessage {};

struct RequestMoveItemToStorageMessage {
  StorageType storageType{};
  std::string storageOwnerId;
  int16_t inventoryItemIndex = 0, inventoryItemAmount = 0;
  int16_t storageItemIndex = -1;  // -1: wherever there is room
  InventoryType inventoryType{};
  uint8_t equipSlotIndexOrWeaponSet = 0;
  auto WireFields() {
    return WireTie(storageType, storageOwnerId, Packed(inventoryItemIndex), Packed(inventoryItemAmount),
                   Packed(storageItemIndex), inventoryType, equipSlotIndexOrWeaponSet);
  }
};
struct ResponseMoveItemToStorageMessage : ResponseMessage {};

struct RequestSwapOrMergeStorageItemMessage {
  StorageType storageType{};
  std::string storageOwnerId;
  int16_t fromIndex = 0, toIndex = 0;
  auto WireFields() { return WireTie(storageType, storageOwnerId, Packed(fromIndex), Packed(toIndex)); }
};
struct ResponseSwapOrMergeStorageItemMessage : ResponseMessage {};

struct NotifyStorageOpenedMessage {
  StorageType storageType{};
  std::string storageOwnerId;
  uint32_t objectId = 0;  // of the building; 0 for any other storage
  int16_t weightLimit = 0, slotLimit = 0;
  auto WireFields() {
    return WireTie(storageType, storageOwnerId, Packed(objectId), Packed(weightLimit), Packed(slotLimit));
  }
};

// One change of what is in it, as it was made to the list: the program of a player who looks into it makes the same.
struct StorageItemChange : InSteps {
  engine::ListOperation operation{};
  int32_t index = -1;
  CharacterItemPtr item;  // what is there now, if anything is

  bool HasItem() const {
    using enum engine::ListOperation;
    return operation == Add || operation == Insert || operation == Set || operation == Dirty;
  }
  void WireSteps(auto&& fields) {
    fields(operation, Packed(index));
    if (HasItem()) fields(item);
  }
};

}  // namespace Kalvora
