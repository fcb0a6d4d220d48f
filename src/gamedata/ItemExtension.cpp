/*
 * Answers whether a character can wear an item or attack with it, and where the item goes. Each
 * method settles the null or wrong-kind case before it reads from the item, and then gives a
 * neutral answer such as false, an empty position or the main hand.
 */
#include "gamedata/ItemExtension.h"

#include "character/CharacterTotals.h"
#include "core/GameInstance.h"
#include "core/localisation/Refusal.h"
#include "entities/BaseCharacterEntity.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

bool ItemExtension::CanEquip(const IEquipmentItem* item, const ICharacterData& character, UITextKeys& gameMessage) {
  gameMessage = UITextKeys::NONE;
  // Something that is no equipment is refused with the message still NONE, so callers must go by
  // the result and not by the message.
  if (!IsEquipment(item)) return false;
  const Refusal refuse(gameMessage);
  const EquipmentRequirement& requirement = item->Requirement();
  if (character.Level() < requirement.level) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_LEVEL);
  if (!requirement.ClassIsAvailable(engine::Cast<PlayerCharacter>(CharacterDataExtension::GetDatabase(character))))
    return refuse(UITextKeys::UI_ERROR_NOT_MATCH_CHARACTER_CLASS);

  // Attributes gained from worn equipment and passive skills count towards the requirement.
  const AttributeMap attributes =
      CharacterDataExtension::GetStats(character, {.equipment = true, .passiveSkills = true}).attributes;
  for (const auto& [attribute, required] : item->RequireAttributeAmounts()) {
    const float* amount = attributes.Find(attribute);
    // An attribute the character lacks altogether is refused even if the required amount is 0.
    // With 10 required, 9.5 fails and 10 passes.
    if (!amount || *amount < required) return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_ATTRIBUTE_AMOUNTS);
  }
  return true;
}

bool ItemExtension::CanAttack(const IWeaponItem* item, const BaseCharacterEntity* character) {
  if (!IsWeapon(item) || !character) return false;
  const WeaponType* type = item->WeaponType();
  // A weapon without a type, or whose type names no ammunition, can attack at once. Otherwise an
  // index of 0 is already a find.
  return !type || !type->requireAmmoType ||
         CharacterDataExtension::IndexOfAmmoItem(*character, type->requireAmmoType) >= 0;
}

std::string ItemExtension::GetEquipPosition(const IArmorItem* item) {
  const ArmorType* type = item ? item->ArmorType() : nullptr;
  return type ? type->EquipPosition() : "";
}

bool ItemExtension::HasEquipSlot(const IArmorItem* item, uint8_t equipSlotIndex) {
  const ArmorType* type = item ? item->ArmorType() : nullptr;
  // Index 0 is accepted for anything, even no item. With equippableSlots at 2, indexes 0 and 1
  // pass and 2 does not.
  return equipSlotIndex == 0 || (type && equipSlotIndex < type->equippableSlots);
}

WeaponItemEquipType ItemExtension::GetEquipType(const IWeaponItem* item) {
  const WeaponType* type = IsWeapon(item) ? item->WeaponType() : nullptr;
  return type ? type->equipType : WeaponItemEquipType::MainHandOnly;
}
bool ItemExtension::TryGetWeaponItemEquipType(const IWeaponItem* item, WeaponItemEquipType& equipType) {
  // The type is written in either case, MainHandOnly for a non-weapon, so the result alone tells a
  // real answer from the fallback.
  equipType = GetEquipType(item);
  return IsWeapon(item);
}

// No item and a weapon without a type both get the game's default type. The result is null when
// there is no game instance or it has no default, so callers have to test it.
WeaponType* ItemExtension::GetWeaponTypeOrDefault(const IWeaponItem* item) {
  if (WeaponType* type = IsWeapon(item) ? item->WeaponType() : nullptr) return type;
  const GameInstance* game = GameInstance::Singleton();
  return game ? game->defaultWeaponType : nullptr;
}

}  // namespace Kalvora
