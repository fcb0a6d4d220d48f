/*
 * Moves pieces between the bag, the weapon sets and the worn armour of a character. Each way onto
 * the body first asks CanEquipWeapon or CanEquipItem, which answer whether the piece may go there
 * and what has to come off for it. After the last check the body changes first and the bag after
 * it, so a refusal leaves every piece where it was. What comes off takes the bag place of the new
 * piece where it can, so that a plain swap needs no free slot. The weapon sets may be created
 * along the way, even by a mere check.
 */
#include "character/CharacterDataExtension.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "gamedata/ItemExtension.h"
#include "inventory/CharacterInventoryExtension.h"

namespace Kalvora::CharacterInventoryExtension {

using namespace CharacterDataExtension;

// ---------------------------------------------------------------- back into the bag

// The first thing that was in a carried piece's place moves to where that was carried, the second one to a free slot.
static void TakePlaceOfCarried(ICharacterData& character, int32_t nonEquipIndex,
                               const std::vector<CharacterItemPtr>& displaced) {
  CharacterItemList& carried = character.NonEquipItems();
  // The entry goes onto the body as a whole, so its full amount leaves the bag, not one piece of
  // it.
  if (displaced.empty()) DecreaseItemsByIndex(character, nonEquipIndex, carried[nonEquipIndex]->amount);
  else carried.Set(nonEquipIndex, displaced[0]);
  // Two pieces come off when, for example, a two-handed weapon replaces a sword and a shield: the
  // sword gets the place in the bag and the shield a free slot. EquipWeapon has checked the room
  // for that second one.
  if (displaced.size() > 1) AddOrSetNonEquipItems(character, displaced[1]);
  FillEmptySlots(character, true);
}

// Reports where the piece ended up, which need not be expectedIndex. The search comes last because
// adding and filling slots may both change places, and it compares pointers, so an equal piece
// elsewhere isn't taken for this one.
static void PutBack(ICharacterData& character, const CharacterItemPtr& item, int32_t expectedIndex, int32_t* index) {
  AddOrSetNonEquipItems(character, item, expectedIndex);
  FillEmptySlots(character, true);
  const CharacterItemList& carried = character.NonEquipItems();
  if (index) *index = static_cast<int32_t>(std::ranges::find(carried, item) - carried.begin());
}

// ---------------------------------------------------------------- hands

// A character gets its weapon sets when it first uses them, as many as the game has: more would be a second bag.
static bool HasWeaponSet(ICharacterData& character, uint8_t equipWeaponSet) {
  if (equipWeaponSet < GameInstance::Singleton()->maxEquipWeaponSet) FillWeaponSetsIfNeeded(character, equipWeaponSet);
  // The list has the last word: a set number at or above the limit creates nothing, but counts if
  // the list already has it.
  return character.SelectableWeaponSets().HasIndex(equipWeaponSet);
}

// One-handed weapons go with a shield; only those made for it go with each other.
static bool GoTogether(const CharacterItem& right, const CharacterItem& left) {
  const WeaponItemEquipType rightType = ItemExtension::GetEquipType(right.GetWeaponItem());
  // The left piece is asked for a shield first, because the type of its weapon means nothing for a
  // shield.
  if (left.GetShieldItem()) return rightType != WeaponItemEquipType::TwoHand;
  return rightType == WeaponItemEquipType::DualWieldable &&
         ItemExtension::GetEquipType(left.GetWeaponItem()) == WeaponItemEquipType::DualWieldable;
}

// Takes no piece off itself; the two flags tell the caller which hands have to be emptied. They
// start as false, so a refused call asks for nothing.
bool CanEquipWeapon(ICharacterData& character, const CharacterItemPtr& equippingItem, uint8_t equipWeaponSet,
                    bool isLeftHand, UITextKeys& gameMessage, bool& shouldUnequipRightHand,
                    bool& shouldUnequipLeftHand) {
  shouldUnequipRightHand = shouldUnequipLeftHand = false;
  const Refusal refuse(gameMessage);
  const IWeaponItem* weapon = IsEmptySlot(equippingItem) ? nullptr : equippingItem->GetWeaponItem();
  const bool isShield = NotEmptySlot(equippingItem) && equippingItem->GetShieldItem();
  if (!weapon && !isShield) return refuse(UITextKeys::UI_ERROR_CANNOT_EQUIP);
  // This check gets gameMessage itself, so its own reason is passed on instead of a general one.
  if (!ItemExtension::CanEquip(equippingItem->GetEquipmentItem(), character, gameMessage)) return false;
  if (!HasWeaponSet(character, equipWeaponSet)) return refuse(UITextKeys::UI_ERROR_CANNOT_EQUIP);

  // For a shield, weapon is null here, which is why both lines below ask isShield before they rely
  // on the type.
  const WeaponItemEquipType type = ItemExtension::GetEquipType(weapon);
  const bool isForLeftHand = isShield || type == WeaponItemEquipType::OffHandOnly;
  const bool isForBothHands = !isShield && type == WeaponItemEquipType::DualWieldable;
  // DualWieldable weapons fit either hand, all others just one. A shield meant for the right hand
  // gives false != true and is refused with the message that names the left hand.
  if (!isForBothHands && isLeftHand != isForLeftHand)
    return refuse(isForLeftHand ? UITextKeys::UI_ERROR_INVALID_EQUIP_POSITION_LEFT_HAND
                                : UITextKeys::UI_ERROR_INVALID_EQUIP_POSITION_RIGHT_HAND);

  const EquipWeaponsPtr hands = character.SelectableWeaponSets()[equipWeaponSet];
  // The hand that gets the piece is emptied whenever it holds something, the other one only if the
  // two don't go together. A one-handed sword for the right hand leaves a shield on the left
  // alone; a two-handed one sends it off. The test for a free slot stands before the dereference
  // and has to stay there.
  shouldUnequipRightHand =
      hands && !IsFreeSlot(hands->rightHand) && (!isLeftHand || !GoTogether(*hands->rightHand, *equippingItem));
  shouldUnequipLeftHand =
      hands && !IsFreeSlot(hands->leftHand) && (isLeftHand || !GoTogether(*equippingItem, *hands->leftHand));
  return true;
}

bool EquipWeapon(ICharacterData& character, int32_t nonEquipIndex, uint8_t equipWeaponSet, bool isLeftHand,
                 UITextKeys& gameMessage) {
  const Refusal refuse(gameMessage);
  if (!character.NonEquipItems().HasIndex(nonEquipIndex)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  const CharacterItemPtr item = character.NonEquipItems()[nonEquipIndex];
  bool rightGoes = false, leftGoes = false;
  if (!CanEquipWeapon(character, item, equipWeaponSet, isLeftHand, gameMessage, rightGoes, leftGoes)) return false;
  // The piece leaves room for one of them.
  if (rightGoes && leftGoes && UnEquipItemWillOverwhelming(character, 1))
    return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);

  // Nothing is refused from here on, so every new check belongs above this line.
  const EquipWeaponsPtr hands = character.SelectableWeaponSets()[equipWeaponSet];
  std::vector<CharacterItemPtr> displaced;
  // The right hand is pushed first and so gets the bag place if both are emptied. Each hand is
  // left with an empty record, not with null.
  if (rightGoes) displaced.push_back(std::exchange(hands->rightHand, std::make_shared<CharacterItem>()));
  if (leftGoes) displaced.push_back(std::exchange(hands->leftHand, std::make_shared<CharacterItem>()));
  // For a weapon this field holds the number of its set, for armour the slot on the body.
  item->equipSlotIndex = equipWeaponSet;
  (isLeftHand ? hands->leftHand : hands->rightHand) = item;
  character.SelectableWeaponSets().Set(equipWeaponSet, hands);
  // The bag hasn't been touched up to here, so nonEquipIndex still names the piece that was put
  // on.
  TakePlaceOfCarried(character, nonEquipIndex, displaced);
  gameMessage = UITextKeys::NONE;
  return true;
}

// An empty hand is no error: the call succeeds and the reported index stays -1. doNotValidate
// skips the check for room in the bag, but not the one for the weapon set.
bool UnEquipWeapon(ICharacterData& character, uint8_t equipWeaponSet, bool isLeftHand, bool doNotValidate,
                   UITextKeys& gameMessage, int32_t expectedUnequippedIndex, int32_t* unEquippedIndex) {
  if (unEquippedIndex) *unEquippedIndex = -1;
  const Refusal refuse(gameMessage);
  if (!HasWeaponSet(character, equipWeaponSet)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  const EquipWeaponsPtr hands = character.SelectableWeaponSets()[equipWeaponSet];
  // A reference into the set, so that the exchange below empties the hand itself. What it holds is
  // noted before that, since afterwards it looks empty in any case.
  CharacterItemPtr& hand = isLeftHand ? hands->leftHand : hands->rightHand;
  const bool holdsItem = !IsFreeSlot(hand);
  if (!doNotValidate && holdsItem && UnEquipItemWillOverwhelming(character, 1))
    return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);

  const CharacterItemPtr item = std::exchange(hand, std::make_shared<CharacterItem>());
  character.SelectableWeaponSets().Set(equipWeaponSet, hands);
  if (holdsItem) PutBack(character, item, expectedUnequippedIndex, unEquippedIndex);
  gameMessage = UITextKeys::NONE;
  return true;
}

// ---------------------------------------------------------------- armour

bool CanEquipItem(const ICharacterData& character, const CharacterItemPtr& equippingItem, uint8_t equipSlotIndex,
                  UITextKeys& gameMessage, int32_t& unEquippingIndex) {
  // Stays -1 both on refusal and when the place on the body is free; the return value tells the
  // two apart.
  unEquippingIndex = -1;
  const Refusal refuse(gameMessage);
  const IArmorItem* armor = IsEmptySlot(equippingItem) ? nullptr : equippingItem->GetArmorItem();
  if (!armor) return refuse(UITextKeys::UI_ERROR_CANNOT_EQUIP);
  if (!ItemExtension::CanEquip(equippingItem->GetEquipmentItem(), character, gameMessage)) return false;
  if (!ItemExtension::HasEquipSlot(armor, equipSlotIndex)) return refuse(UITextKeys::UI_ERROR_CANNOT_EQUIP);
  // Armour without a type shares a place too: the one without a name.
  const std::string position = ItemExtension::GetEquipPosition(armor);
  // Slot and position must both match. With two pieces of the same position in slots 0 and 1, a
  // new one for slot 1 replaces the second and leaves the first on.
  unEquippingIndex = IndexOf(character.EquipItems(), [&](const CharacterItem& worn) {
    return worn.GetArmorItem() && worn.equipSlotIndex == equipSlotIndex &&
           ItemExtension::GetEquipPosition(worn.GetArmorItem()) == position;
  });
  return true;
}

bool EquipArmor(ICharacterData& character, int32_t nonEquipIndex, uint8_t equipSlotIndex, UITextKeys& gameMessage) {
  if (!character.NonEquipItems().HasIndex(nonEquipIndex))
    return Refusal(gameMessage)(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  const CharacterItemPtr item = character.NonEquipItems()[nonEquipIndex];
  int32_t wornIndex = -1;
  if (!CanEquipItem(character, item, equipSlotIndex, gameMessage, wornIndex)) return false;

  CharacterItemList& worn = character.EquipItems();
  // One piece at most comes off, and it goes where the new one was carried. That is why no room is
  // checked here, unlike in EquipWeapon.
  std::vector<CharacterItemPtr> displaced;
  if (wornIndex >= 0) {
    displaced.push_back(worn[wornIndex]);
    worn.RemoveAt(wornIndex);
  }
  // CanEquipItem finds worn pieces by this index, so it has to be set for a later swap to find
  // this one.
  item->equipSlotIndex = equipSlotIndex;
  worn.Add(item);
  TakePlaceOfCarried(character, nonEquipIndex, displaced);
  gameMessage = UITextKeys::NONE;
  return true;
}

bool UnEquipArmor(ICharacterData& character, int32_t index, bool doNotValidate, UITextKeys& gameMessage,
                  int32_t expectedUnequippedIndex, int32_t* unEquippedIndex) {
  if (unEquippedIndex) *unEquippedIndex = -1;
  const Refusal refuse(gameMessage);
  CharacterItemList& worn = character.EquipItems();
  if (!worn.HasIndex(index)) return refuse(UITextKeys::UI_ERROR_INVALID_ITEM_INDEX);
  const CharacterItemPtr item = worn[index];
  if (!doNotValidate && !IsFreeSlot(item) && UnEquipItemWillOverwhelming(character, 1))
    return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);

  worn.RemoveAt(index);
  // An entry that is a free slot is just dropped from the worn list: nothing goes to the bag and
  // the reported index stays -1.
  if (!IsFreeSlot(item)) PutBack(character, item, expectedUnequippedIndex, unEquippedIndex);
  gameMessage = UITextKeys::NONE;
  return true;
}

}  // namespace Kalvora::CharacterInventoryExtension
