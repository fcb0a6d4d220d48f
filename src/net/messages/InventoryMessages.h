// Requests about the character's inventory and equipment. An index is a position in the bag (nonEquipItems), unless an
// InventoryType says which list; a weapon set is the one of the right number.
#pragma once

#include "net/messages/Responses.h"

namespace Kalvora {

// Declared ahead with its underlying type, which is enough to use it for fields here. The
// definition has to name uint8_t too, or it won't compile beside this.
enum class InventoryType : uint8_t;

// ---------------------------------------------------------------- moved about

struct RequestSwapOrMergeItemMessage {
  int16_t fromIndex = 0, toIndex = 0;
  auto WireFields() { return WireTie(Packed(fromIndex), Packed(toIndex)); }
};
struct ResponseSwapOrMergeItemMessage : ResponseMessage {};

// nonEquipIndex says where the weapon lies in the bag; the set and the hand say where it goes.
struct RequestEquipWeaponMessage {
  int16_t nonEquipIndex = 0;
  uint8_t equipWeaponSet = 0;
  bool isLeftHand = false;
  // Only the index is Packed; the set's number and the flag go as they are.
  auto WireFields() { return WireTie(Packed(nonEquipIndex), equipWeaponSet, isLeftHand); }
};
struct ResponseEquipWeaponMessage : ResponseMessage {};

struct RequestEquipArmorMessage {
  int16_t nonEquipIndex = 0;
  uint8_t equipSlotIndex = 0;
  auto WireFields() { return WireTie(Packed(nonEquipIndex), equipSlotIndex); }
};
struct ResponseEquipArmorMessage : ResponseMessage {};

struct RequestUnEquipWeaponMessage {
  uint8_t equipWeaponSet = 0;
  bool isLeftHand = false;
  int16_t nonEquipIndex = -1;  // where it goes; -1: wherever there is room
  auto WireFields() { return WireTie(equipWeaponSet, isLeftHand, Packed(nonEquipIndex)); }
};
struct ResponseUnEquipWeaponMessage : ResponseMessage {};

struct RequestUnEquipArmorMessage {
  // A worn armor is named by its position in the equipment, where a weapon is named by set and
  // hand.
  int16_t equipIndex = 0;
  // As with a weapon, -1 leaves the place in the bag open. A default of 0 would ask for the first
  // one.
  int16_t nonEquipIndex = -1;
  auto WireFields() { return WireTie(Packed(equipIndex), Packed(nonEquipIndex)); }
};
struct ResponseUnEquipArmorMessage : ResponseMessage {};

struct RequestSwitchEquipWeaponSetMessage {
  uint8_t equipWeaponSet = 0;
  auto WireFields() { return std::tie(equipWeaponSet); }
};
struct ResponseSwitchEquipWeaponSetMessage : ResponseMessage {};

// ---------------------------------------------------------------- parted with

struct ItemAmountRequest {
  // Shared by selling and dismantling a single item. amount starts at 0, so a sender has to set it
  // even for one piece.
  int16_t index = 0, amount = 0;
  auto WireFields() { return WireTie(Packed(index), Packed(amount)); }
};
struct ItemsRequest {
  // No amounts here, unlike in ItemAmountRequest: a sender can say which items, but not how many
  // of each.
  std::vector<int16_t> selectedIndexes;
  void Serialize(engine::ByteWriter& writer) const;  // uint16 count, then an int16 each
  void Deserialize(engine::ByteReader& reader);
};

// Selling and dismantling look the same on the wire, so each has types of its own by which
// handlers can tell them apart.
struct RequestDismantleItemMessage : ItemAmountRequest {};
struct ResponseDismantleItemMessage : ResponseMessage {};
struct RequestDismantleItemsMessage : ItemsRequest {};
struct ResponseDismantleItemsMessage : ResponseMessage {};
struct RequestSellItemMessage : ItemAmountRequest {};
struct ResponseSellItemMessage : ResponseMessage {};
struct RequestSellItemsMessage : ItemsRequest {};
struct ResponseSellItemsMessage : ResponseMessage {};

// ---------------------------------------------------------------- bettered

struct RequestEnhanceSocketItemMessage {
  // Names the item together with index, since the same index can exist in several lists: 2 in the
  // bag is another item than 2 in the equipment.
  InventoryType inventoryType{};
  int16_t index = 0;
  int32_t enhancerId = 0;  // the enhancer's data id
  // Starts at -1, which is no position, so a sender that chooses no socket doesn't name the first
  // one by accident.
  int16_t socketIndex = -1;
  auto WireFields() { return WireTie(inventoryType, Packed(index), Packed(enhancerId), Packed(socketIndex)); }
};
struct ResponseEnhanceSocketItemMessage : ResponseMessage {};

struct RequestRemoveEnhancerFromItemMessage {
  InventoryType inventoryType{};
  int16_t index = 0;
  // The socket alone says what is to be taken out, so no enhancerId is sent.
  int16_t socketIndex = -1;
  auto WireFields() { return WireTie(inventoryType, Packed(index), Packed(socketIndex)); }
};
struct ResponseRemoveEnhancerFromItemMessage : ResponseMessage {};

struct RequestRefineItemMessage {
  InventoryType inventoryType{};
  int16_t index = 0;
  auto WireFields() { return WireTie(inventoryType, Packed(index)); }
};
struct ResponseRefineItemMessage : ResponseMessage {};

// Laid out like RequestRefineItemMessage; only the type says that the item is to be repaired.
struct RequestRepairItemMessage {
  InventoryType inventoryType{};
  int16_t index = 0;
  auto WireFields() { return WireTie(inventoryType, Packed(index)); }
};
struct ResponseRepairItemMessage : ResponseMessage {};
struct ResponseRepairEquipItemsMessage : ResponseMessage {};

}  // namespace Kalvora
