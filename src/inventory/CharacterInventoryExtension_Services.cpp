/*
 * Passes requests to refine, repair or change the sockets of an item on to the BaseItem function
 * for the place where the item is. The two lists need an index, the hands don't, and other places
 * are refused with one common message. The result and message of BaseItem go back to the caller as
 * they are. Repairing all equipment at once is the exception: it visits the pieces itself and sums
 * up their results in one message.
 */
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "inventory/CharacterInventoryExtension.h"

namespace Kalvora::CharacterInventoryExtension {

// Returns false, so that each default case below can set the message and leave in one statement.
static bool RefuseType(UITextKeys& gameMessage) {
  gameMessage = UITextKeys::UI_ERROR_INVALID_ITEM_DATA;
  return false;
}

// The index counts for the bag and the worn list and is ignored for the hands. A new inventory
// type ends in the default case until it gets a case of its own, here and in the three functions
// below.
bool RefineItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, UITextKeys& gameMessage) {
  switch (inventoryType) {
    case InventoryType::NonEquipItems:
      return BaseItem::RefineNonEquipItem(character, index, gameMessage);
    case InventoryType::EquipItems:
      return BaseItem::RefineEquipItem(character, index, gameMessage);
    case InventoryType::EquipWeaponRight:
      return BaseItem::RefineRightHandItem(character, gameMessage);
    case InventoryType::EquipWeaponLeft:
      return BaseItem::RefineLeftHandItem(character, gameMessage);
    default:
      return RefuseType(gameMessage);
  }
}

// enhancerId and socketIndex are handed on as they came, so the result of BaseItem tells whether
// they fit the item.
bool EnhanceSocketItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, int32_t enhancerId,
                       int16_t socketIndex, UITextKeys& gameMessage) {
  switch (inventoryType) {
    case InventoryType::NonEquipItems:
      return BaseItem::EnhanceSocketNonEquipItem(character, index, enhancerId, socketIndex, gameMessage);
    case InventoryType::EquipItems:
      return BaseItem::EnhanceSocketEquipItem(character, index, enhancerId, socketIndex, gameMessage);
    case InventoryType::EquipWeaponRight:
      return BaseItem::EnhanceSocketRightHandItem(character, enhancerId, socketIndex, gameMessage);
    case InventoryType::EquipWeaponLeft:
      return BaseItem::EnhanceSocketLeftHandItem(character, enhancerId, socketIndex, gameMessage);
    default:
      return RefuseType(gameMessage);
  }
}

bool RemoveEnhancerFromItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index,
                            int16_t socketIndex, UITextKeys& gameMessage) {
  const EnhancerRemoval& removal = GameInstance::Singleton()->enhancerRemoval;
  // Asked before the place is looked at, so a character that may not remove enhancers gets this
  // reason even for a place that isn't supported.
  if (!removal.CanRemove(character, gameMessage)) return false;
  // A setting of the game, not of the request: the caller can't choose whether the enhancer comes
  // back.
  const bool isReturned = removal.returnEnhancerItem;
  switch (inventoryType) {
    case InventoryType::NonEquipItems:
      return BaseItem::RemoveEnhancerFromNonEquipItem(character, index, socketIndex, isReturned, gameMessage);
    case InventoryType::EquipItems:
      return BaseItem::RemoveEnhancerFromEquipItem(character, index, socketIndex, isReturned, gameMessage);
    case InventoryType::EquipWeaponRight:
      return BaseItem::RemoveEnhancerFromRightHandItem(character, socketIndex, isReturned, gameMessage);
    case InventoryType::EquipWeaponLeft:
      return BaseItem::RemoveEnhancerFromLeftHandItem(character, socketIndex, isReturned, gameMessage);
    default:
      return RefuseType(gameMessage);
  }
}

// Doesn't ask IsDamaged first, unlike RepairEquipItems, so a whole piece is passed on as well.
bool RepairItem(IPlayerCharacterData& character, InventoryType inventoryType, int16_t index, UITextKeys& gameMessage) {
  switch (inventoryType) {
    case InventoryType::NonEquipItems:
      return BaseItem::RepairNonEquipItem(character, index, gameMessage);
    case InventoryType::EquipItems:
      return BaseItem::RepairEquipItem(character, index, gameMessage);
    case InventoryType::EquipWeaponRight:
      return BaseItem::RepairRightHandItem(character, gameMessage);
    case InventoryType::EquipWeaponLeft:
      return BaseItem::RepairLeftHandItem(character, gameMessage);
    default:
      return RefuseType(gameMessage);
  }
}

// A single piece that is whole is "repaired" for nothing; here that would hide that there was nothing to do.
static bool IsDamaged(const CharacterItemPtr& item) { return item && item->durability < item->GetMaxDurability(); }

bool RepairEquipItems(IPlayerCharacterData& character, UITextKeys& gameMessage) {
  bool isAnyRepaired = false;
  // Just this one pair of hands is repaired; the list of selectable weapon sets isn't gone
  // through.
  const EquipWeaponsPtr hands = character.EquipWeapons();
  // The |= always makes the call on its right. Written with ||, the first success would keep all
  // later pieces from being repaired.
  if (IsDamaged(hands->rightHand)) isAnyRepaired |= BaseItem::RepairRightHandItem(character, gameMessage);
  if (IsDamaged(hands->leftHand)) isAnyRepaired |= BaseItem::RepairLeftHandItem(character, gameMessage);
  for (int i = 0; i < character.EquipItems().Count(); ++i)
    if (IsDamaged(character.EquipItems()[i])) isAnyRepaired |= BaseItem::RepairEquipItem(character, i, gameMessage);
  // Each repair writes its own message and the last would win, so the sum is written over them.
  // One success among three damaged pieces counts as success; if nothing was damaged, the answer
  // is that nothing can be repaired.
  gameMessage = isAnyRepaired ? UITextKeys::UI_REPAIR_SUCCESS : UITextKeys::UI_ERROR_CANNOT_REPAIR;
  return isAnyRepaired;
}

}  // namespace Kalvora::CharacterInventoryExtension
