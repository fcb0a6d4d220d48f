/*
 * Moves items between a storage and the bag, the worn armour or the hands of a character, and
 * swaps or merges entries inside one list. A move checks the source first, then either exchanges
 * two places or adds at the target before it takes from the source, so an item that finds no room
 * stays where it was. The two public move functions end in Finish, which fills free slots in both
 * lists once no index is needed any more. SwapStorageItemWithEquipmentItem doesn't do that itself;
 * MoveItemFromStorage and MoveItemToStorage do it after calling it.
 */
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "inventory/CharacterInventoryExtension.h"

namespace Kalvora::CharacterInventoryExtension {

using namespace CharacterDataExtension;

static bool IsHand(InventoryType type) {
  return type == InventoryType::EquipWeaponRight || type == InventoryType::EquipWeaponLeft;
}
static bool IsEquipment(InventoryType type) { return type == InventoryType::EquipItems || IsHand(type); }

// Requests that name no weapon set of the game mean the one in the hands.
static uint8_t WeaponSetOrCurrent(const ICharacterData& character, uint8_t equipWeaponSet) {
  // With two sets in the game, 0 and 1 are taken as they are, and 2 to 255 mean the current set.
  return equipWeaponSet < GameInstance::Singleton()->maxEquipWeaponSet ? equipWeaponSet : character.EquipWeaponSet();
}

// A record that comes to another owner is a new one, with an id of its own.
static CharacterItemPtr Renewed(const CharacterItemPtr& item) {
  // A missing record becomes an empty one, so the result is never null and can be put into a list
  // as it is.
  return item ? item->Clone(true) : std::make_shared<CharacterItem>();
}

static void Exchange(CharacterItemList& storageItems, int32_t storageIndex, CharacterItemList& carried,
                     int32_t carriedIndex) {
  // Held in a pointer of its own, because the next line overwrites its place.
  const CharacterItemPtr stored = storageItems[storageIndex];
  storageItems.Set(storageIndex, Renewed(carried[carriedIndex]));
  carried.Set(carriedIndex, Renewed(stored));
}

// Returns null with a message if there is nothing to take, and leaves the message alone otherwise.
// The index is checked first, since the amount is read from the entry.
CharacterItemPtr FindTakeable(const CharacterItemList& items, int32_t index, int16_t amount, UITextKeys& gameMessage) {
  if (!items.HasIndex(index) || IsEmptySlot(items[index])) gameMessage = UITextKeys::UI_ERROR_INVALID_ITEM_INDEX;
  else if (amount < 1 || amount > items[index]->amount) gameMessage = UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS;
  else return items[index];
  return nullptr;
}

bool HoldsOther(const CharacterItemList& items, int32_t index, const CharacterItem& item) {
  // A place without a record counts as holding something else, so an item can be exchanged
  // straight into it. Places with the same dataId and indexes outside the list give false, and the
  // item is then added in the normal way.
  return items.HasIndex(index) && (!items[index] || items[index]->dataId != item.dataId);
}

// The limits come by value: the weight is counted anew from the list as it is now, and the
// caller's copy keeps its own.
bool AddToStorage(CharacterItemList& storageItems, CarryLimits limits, const CharacterItemPtr& item,
                  UITextKeys& gameMessage) {
  limits.totalItemWeight = GetTotalItemWeight(storageItems);
  if (!IncreasingItemsWillOverwhelming(storageItems, std::vector{item}, limits) && IncreaseItems(storageItems, item))
    return true;
  gameMessage = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
  return false;
}

// To be called only after a move has succeeded, as it clears the message and may change the places
// of entries.
static bool Finish(ICharacterData& character, const CarryLimits& limits, CharacterItemList& storageItems,
                   UITextKeys& gameMessage) {
  FillEmptySlots(storageItems, limits.isLimitSlot, limits.slotLimit);
  FillEmptySlots(character);
  gameMessage = UITextKeys::NONE;
  return true;
}

// ---------------------------------------------------------------- inside one list

static bool CanMerge(const CharacterItemPtr& source, const CharacterItemPtr& target) {
  if (IsEmptySlot(source) || IsEmptySlot(target) || source->dataId != target->dataId ||
      source->expireTime != target->expireTime)
    return false;
  const int32_t maxStack = target->GetMaxStack();
  // Merging must change something: if either stack is exactly full, or both are above the limit,
  // the two swap instead. With a limit of 20, stacks of 15 and 10 merge, while 20 and 5 swap.
  return source->amount != maxStack && target->amount != maxStack &&
         std::min(source->amount, target->amount) < maxStack;
}

bool SwapOrMergeItem(CharacterItemList& items, bool isLimitSlot, int32_t fromIndex, int32_t toIndex,
                     UITextKeys& gameMessage) {
  // Equal indexes have to be refused, since a stack merged with itself would be counted twice.
  if (fromIndex == toIndex || !items.HasIndex(fromIndex) || !items.HasIndex(toIndex)) {
    gameMessage = UITextKeys::UI_ERROR_INVALID_ITEM_INDEX;
    return false;
  }
  gameMessage = UITextKeys::NONE;
  const CharacterItemPtr source = items[fromIndex], target = items[toIndex];
  // The target may be an empty place too, so this is also how an item moves to a free slot.
  if (!CanMerge(source, target)) {
    items.Set(fromIndex, target);
    items.Set(toIndex, source);
    return true;
  }
  // Added in 32 bits, because two 16-bit amounts may exceed 32767 together.
  const int32_t sum = source->amount + target->amount;
  const int32_t merged = std::min<int32_t>(sum, target->GetMaxStack());
  target->amount = static_cast<int16_t>(merged);
  items.Set(toIndex, target);
  // With 5 onto 10 and a limit of 20, the target gets 15 and the source entry goes away
  // completely.
  if (sum == merged) return DecreaseItemsByIndex(items, fromIndex, source->amount, isLimitSlot);
  // With 15 onto 10 and a limit of 20, the target is filled to 20 and 5 stay at the source.
  source->amount = static_cast<int16_t>(sum - merged);
  items.Set(fromIndex, source);
  return true;
}

// ---------------------------------------------------------------- out of a storage

bool MoveItemFromStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                         CharacterItemList& storageItems, int32_t storageItemIndex, int16_t storageItemAmount,
                         InventoryType inventoryType, int32_t inventoryItemIndex, uint8_t equipSlotIndexOrWeaponSet,
                         UITextKeys& gameMessage) {
  // For equipment the amount and inventoryItemIndex play no part: the slot or weapon set says
  // where the item goes, and what it replaces comes back.
  if (IsEquipment(inventoryType)) {
    return SwapStorageItemWithEquipmentItem(character, storageLimits, storageItems, storageItemIndex, inventoryType,
                                            equipSlotIndexOrWeaponSet, gameMessage) &&
           Finish(character, storageLimits, storageItems, gameMessage);
  }
  const CharacterItemPtr stored = FindTakeable(storageItems, storageItemIndex, storageItemAmount, gameMessage);
  if (!stored) return false;
  // An exchange moves whole entries, whatever amount was asked for.
  if (HoldsOther(character.NonEquipItems(), inventoryItemIndex, *stored)) {
    Exchange(storageItems, storageItemIndex, character.NonEquipItems(), inventoryItemIndex);
  } else {
    // A clone carries the amount that moves, so the stored record keeps its own until the bag has
    // accepted the item.
    const CharacterItemPtr moving = stored->Clone(true);
    moving->amount = storageItemAmount;
    if (IncreasingItemsWillOverwhelming(character, std::vector{moving}) || !IncreaseItems(character, moving)) {
      gameMessage = UITextKeys::UI_ERROR_WILL_OVERWHELMING;
      return false;
    }
    // Comes after the item was added: done earlier, a full bag would cost the owner the item.
    DecreaseItemsByIndex(storageItems, storageItemIndex, storageItemAmount, storageLimits.isLimitSlot);
  }
  return Finish(character, storageLimits, storageItems, gameMessage);
}

// ---------------------------------------------------------------- into a storage

static bool MoveCarriedToStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                                 CharacterItemList& storageItems, int32_t storageItemIndex, int32_t inventoryItemIndex,
                                 int16_t inventoryItemAmount, UITextKeys& gameMessage) {
  const CharacterItemPtr carried =
      FindTakeable(character.NonEquipItems(), inventoryItemIndex, inventoryItemAmount, gameMessage);
  if (!carried) return false;
  if (HoldsOther(storageItems, storageItemIndex, *carried)) {
    Exchange(storageItems, storageItemIndex, character.NonEquipItems(), inventoryItemIndex);
    return true;
  }
  const CharacterItemPtr moving = carried->Clone(true);
  moving->amount = inventoryItemAmount;
  // The && keeps the order: nothing leaves the bag unless the storage has taken it.
  return AddToStorage(storageItems, storageLimits, moving, gameMessage) &&
         DecreaseItemsByIndex(character, inventoryItemIndex, inventoryItemAmount);
}

// What lies in the storage there takes the place of what is taken off; nothing there, and the place stays free.
static bool MoveEquippedToStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                                  CharacterItemList& storageItems, int32_t storageItemIndex,
                                  InventoryType inventoryType, int32_t inventoryItemIndex,
                                  uint8_t equipSlotIndexOrWeaponSet, UITextKeys& gameMessage) {
  const Refusal refuse(gameMessage);
  const bool isHand = IsHand(inventoryType), isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  const uint8_t equipWeaponSet = WeaponSetOrCurrent(character, equipSlotIndexOrWeaponSet);
  const auto& weaponSets = character.SelectableWeaponSets();
  CharacterItemList& worn = character.EquipItems();

  // Stays null if there is no such weapon set or worn entry, and is then refused like an empty
  // slot. No weapon set is created here, as a missing one holds nothing to store.
  CharacterItemPtr item;
  if (isHand && weaponSets.HasIndex(equipWeaponSet))
    item = isLeftHand ? weaponSets[equipWeaponSet]->leftHand : weaponSets[equipWeaponSet]->rightHand;
  if (!isHand && worn.HasIndex(inventoryItemIndex)) item = worn[inventoryItemIndex];
  if (IsEmptySlot(item)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);

  if (storageItems.HasIndex(storageItemIndex) && NotEmptySlot(storageItems[storageItemIndex])) {
    // Starts as the place being emptied, so that hands, which skip the check here, pass the
    // comparison below; CanEquipWeapon judges them during the swap.
    int32_t replacedIndex = inventoryItemIndex;
    if (!isHand &&
        !CanEquipItem(character, storageItems[storageItemIndex], item->equipSlotIndex, gameMessage, replacedIndex))
      return false;
    // The stored armour must replace the very piece that is taken off. If entry 3 is taken off and
    // the stored one would replace entry 5, or nothing, which gives -1, the swap would leave entry
    // 3 on.
    if (replacedIndex != inventoryItemIndex) return refuse(UITextKeys::UI_ERROR_CANNOT_EQUIP);  // gloves are no helmet
    return SwapStorageItemWithEquipmentItem(character, storageLimits, storageItems, storageItemIndex, inventoryType,
                                            isHand ? equipWeaponSet : item->equipSlotIndex, gameMessage);
  }
  if (!AddToStorage(storageItems, storageLimits, item, gameMessage)) return false;
  // The piece comes off only now that the storage has accepted it. A worn entry is removed from
  // its list, while a hand keeps an empty record.
  if (!isHand) {
    worn.RemoveAt(inventoryItemIndex);
    return true;
  }
  const EquipWeaponsPtr hands = weaponSets[equipWeaponSet];
  (isLeftHand ? hands->leftHand : hands->rightHand) = std::make_shared<CharacterItem>();
  character.SelectableWeaponSets().Set(equipWeaponSet, hands);
  return true;
}

bool MoveItemToStorage(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                       CharacterItemList& storageItems, int32_t storageItemIndex, InventoryType inventoryType,
                       int32_t inventoryItemIndex, int16_t inventoryItemAmount, uint8_t equipSlotIndexOrWeaponSet,
                       UITextKeys& gameMessage) {
  // inventoryItemAmount counts for carried items only, as equipment moves whole. The weapon set is
  // used for the hands, where inventoryItemIndex doesn't choose the piece.
  const bool isMoved =
      IsEquipment(inventoryType)
          ? MoveEquippedToStorage(character, storageLimits, storageItems, storageItemIndex, inventoryType,
                                  inventoryItemIndex, equipSlotIndexOrWeaponSet, gameMessage)
          : MoveCarriedToStorage(character, storageLimits, storageItems, storageItemIndex, inventoryItemIndex,
                                 inventoryItemAmount, gameMessage);
  return isMoved && Finish(character, storageLimits, storageItems, gameMessage);
}

// ---------------------------------------------------------------- onto the body

// The stored item's place gets what it replaces.
static void TakePlaceOfStored(CharacterItemList& storageItems, int32_t storageItemIndex, const CarryLimits& limits,
                              const CharacterItemPtr& replaced) {
  // What was replaced may be null, when nothing was worn there. The stored entry is then taken out
  // with its full amount, since the whole of it went onto the body.
  if (!IsFreeSlot(replaced)) storageItems.Set(storageItemIndex, Renewed(replaced));
  else DecreaseItemsByIndex(storageItems, storageItemIndex, storageItems[storageItemIndex]->amount, limits.isLimitSlot);
}

bool SwapStorageItemWithEquipmentItem(IPlayerCharacterData& character, const CarryLimits& storageLimits,
                                      CharacterItemList& storageItems, int32_t storageItemIndex,
                                      InventoryType inventoryType, uint8_t equipSlotIndexOrWeaponSet,
                                      UITextKeys& gameMessage) {
  const Refusal refuse(gameMessage);
  if (!storageItems.HasIndex(storageItemIndex) || IsEmptySlot(storageItems[storageItemIndex]))
    return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  if (!IsEquipment(inventoryType)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_DATA);
  // The checks below work on this renewed copy, so a refusal leaves the storage entry as it was.
  // It also has to exist before that entry is overwritten.
  const CharacterItemPtr stored = Renewed(storageItems[storageItemIndex]);

  if (inventoryType == InventoryType::EquipItems) {
    int32_t wornIndex = -1;
    if (!CanEquipItem(character, stored, equipSlotIndexOrWeaponSet, gameMessage, wornIndex)) return false;
    CharacterItemList& worn = character.EquipItems();
    // The worn piece goes to the storage before the list entry is overwritten below, or it would
    // be lost.
    TakePlaceOfStored(storageItems, storageItemIndex, storageLimits, wornIndex < 0 ? nullptr : worn[wornIndex]);
    stored->equipSlotIndex = equipSlotIndexOrWeaponSet;
    if (wornIndex < 0) worn.Add(stored);
    else worn.Set(wornIndex, stored);
    return true;
  }

  const bool isLeftHand = inventoryType == InventoryType::EquipWeaponLeft;
  const uint8_t equipWeaponSet = WeaponSetOrCurrent(character, equipSlotIndexOrWeaponSet);
  bool rightGoes = false, leftGoes = false;
  // The flag of the target hand isn't needed, as its piece goes into the storage. For a two-handed
  // weapon that replaces a sword and a shield, the shield goes to the bag and the sword to the
  // storage.
  if (!CanEquipWeapon(character, stored, equipWeaponSet, isLeftHand, gameMessage, rightGoes, leftGoes)) return false;
  // What the other hand holds goes to the bag, if there is room.
  if ((isLeftHand ? rightGoes : leftGoes) && !UnEquipWeapon(character, equipWeaponSet, !isLeftHand, false, gameMessage))
    return false;

  // Read after the other hand was emptied, since UnEquipWeapon has written to the same set. No
  // refusal follows from here on.
  const EquipWeaponsPtr hands = character.SelectableWeaponSets()[equipWeaponSet];
  CharacterItemPtr& hand = isLeftHand ? hands->leftHand : hands->rightHand;
  // Has to come before the hand is overwritten, as `hand` refers to the place in the set and not
  // to a copy of the old piece.
  TakePlaceOfStored(storageItems, storageItemIndex, storageLimits, hand);
  stored->equipSlotIndex = equipWeaponSet;
  hand = stored;
  character.SelectableWeaponSets().Set(equipWeaponSet, hands);
  return true;
}

}  // namespace Kalvora::CharacterInventoryExtension
