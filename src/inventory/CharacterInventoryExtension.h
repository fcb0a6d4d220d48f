// What players do with their items: putting them on and off, moving them to a storage and back, taking them apart,
// selling them, and having one of them changed for a price. On the server; whatever numbers a request brings are tested
// here. A refusal answers false and says why, and then nothing has changed.
#pragma once

#include "character/IPlayerCharacterData.h"
#include "core/Amounts.h"
#include "inventory/ItemStacks.h"

namespace Kalvora::CharacterInventoryExtension {

using CharacterDataExtension::SwapOrMergeItem;

// ---- equipment: CharacterInventoryExtension_Equip.cpp. What it takes the place of goes where it was carried.
bool CanEquipWeapon(ICharacterData& character, const CharacterItemPtr& equippingItem, uint8_t equipWeaponSet,
                    bool isLeftHand, UITextKeys& gameMessage, bool& shouldUnequipRightHand,
                    bool& shouldUnequipLeftHand);
bool EquipWeapon(ICharacterData& character, int32_t nonEquipIndex, uint8_t equipWeaponSet, bool isLeftHand,
                 UITextKeys& gameMessage);
// unEquippingIndex: the worn piece that has to go; -1 for none.
bool CanEquipItem(const ICharacterData& character, const CharacterItemPtr& equippingItem, uint8_t equipSlotIndex,
                  UITextKeys& gameMessage, int32_t& unEquippingIndex);
bool EquipArmor(ICharacterData& character, int32_t nonEquipIndex, uint8_t equipSlotIndex, UITextKeys& gameMessage);

// Off again, into the expected place if that is free. doNotValidate: also when there is no room for it.
bool UnEquipWeapon(ICharacterData& character, uint8_t equipWeaponSet, bool isLeftHand, bool doNotValidate,
                   UITextKeys& gameMessage, int32_t expectedUnequippedIndex = -1, int32_t* unEquippedIndex = nullptr);
bool UnEquipArmor(ICharacterData& character, int32_t index, bool doNotValidate, UITextKeys& gameMessage,
                  int32_t expectedUnequippedIndex = -1, int32_t* unEquippedIndex = nullptr);

// ---- storages: CharacterInventoryExtension_Storage.cpp. An index outside its list means "anywhere"; one that holds
// something else exchanges the two entries whole, however much they weigh. Of the limits, totalItemWeight is worked out
// here.

// Inside one list.
bool SwapOrMergeItem(CharacterItemList& items, bool isLimitSlot, int32_t fromIndex, int32_t toIndex,
                     UITextKeys& gameMessage);
// Items without data in this game stay where they are: they couldn't be taken out of a storage again.
bool IsUnknown(const CharacterItemPtr& item);
// Whether a move to this place exchanges entries: equal items are stacked instead.
bool HoldsOther(const CharacterItemList& items, int32_t index, const CharacterItem& item);
// What lies at the index, to be taken out by the amount; nothing and a reason when that can't be.
CharacterItemPtr FindTakeable(const CharacterItemList& items, int32_t index, int16_t amount, UITextKeys& gameMessage);
bool AddToStorage(CharacterItemList& storageItems, CarryLimits limits, const CharacterItemPtr& item,
                  UITextKeys& gameMessage);
bool MoveItemFromStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                         CharacterItemList& storageItems, int32_t storageItemIndex, int16_t storageItemAmount,
                         InventoryType inventoryType, int32_t inventoryItemIndex, uint8_t equipSlotIndexOrWeaponSet,
                         UITextKeys& gameMessage);
bool MoveItemToStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                       CharacterItemList& storageItems, int32_t storageItemIndex, InventoryType inventoryType,
                       int32_t inventoryItemIndex, int16_t inventoryItemAmount, uint8_t equipSlotIndexOrWeaponSet,
                       UITextKeys& gameMessage);
bool SwapStorageItemWithEquipmentItem(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                                      CharacterItemList& storageItems, int32_t storageItemIndex,
                                      InventoryType inventoryType, uint8_t equipSlotIndexOrWeaponSet,
                                      UITextKeys& gameMessage);

// ---- for gold and materials: CharacterInventoryExtension_Sell.cpp
// Tries it on a copy of the carried items, which several in a row may share.
bool VerifyDismantleItem(const IPlayerCharacterData& character, int16_t index, int16_t amount,
                         CharacterItemList& simulatingNonEquipItems, UITextKeys& gameMessage, int32_t& returningGold,
                         std::vector<ItemAmount>& returningItems);
bool DismantleItem(IPlayerCharacterData& character, int16_t index, int16_t amount, UITextKeys& gameMessage);
// All or none.
bool DismantleItems(IPlayerCharacterData& character, const std::vector<int16_t>& selectedIndexes,
                    UITextKeys& gameMessage);
bool SellItem(IPlayerCharacterData& character, int16_t index, int16_t amount, UITextKeys& gameMessage);
// Those that can be sold.
bool SellItems(IPlayerCharacterData& character, const std::vector<int16_t>& selectedIndexes, UITextKeys& gameMessage);

// ---- services, wherever the item is: CharacterInventoryExtension_Services.cpp
bool RefineItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, UITextKeys& gameMessage);
bool EnhanceSocketItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, int32_t enhancerId,
                       int16_t socketIndex, UITextKeys& gameMessage);
bool RemoveEnhancerFromItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index,
                            int16_t socketIndex, UITextKeys& gameMessage);
bool RepairItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, UITextKeys& gameMessage);
bool RepairEquipItems(IPlayerCharacterData& character, UITextKeys& gameMessage);  // all that needs it and can be paid

}  // namespace Kalvora::CharacterInventoryExtension
