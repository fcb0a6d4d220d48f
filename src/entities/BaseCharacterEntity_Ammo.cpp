#include "entities/BaseCharacterEntity.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/IItem.h"
#include "inventory/ItemStacks.h"

namespace Kalvora {

// What a weapon shoots; none for one that needs nothing.
static const AmmoType* RequiredAmmo(const CharacterItemPtr& weapon) {
  const IWeaponItem* item = weapon ? weapon->GetWeaponItem() : nullptr;
  return item && item->WeaponType() ? item->WeaponType()->requireAmmoType : nullptr;
}

bool BaseCharacterEntity::ValidateAmmo(const CharacterItemPtr& weapon, int16_t amount, bool validIfNoRequireAmmoType) const {
  const AmmoType* ammoType = RequiredAmmo(weapon);
  if (!ammoType) return validIfNoRequireAmmoType;
  if (weapon->GetWeaponItem()->AmmoCapacity() > 0) return weapon->ammo >= amount;
  return CharacterDataExtension::CountAmmos(*this, ammoType) >= amount;
}

bool BaseCharacterEntity::DecreaseAmmos(const CharacterItemPtr& weapon, bool isLeftHand, int16_t amount, DamageMap& increaseDamages,
                                        bool validIfNoRequireAmmoType) {
  increaseDamages.Clear();
  const AmmoType* ammoType = RequiredAmmo(weapon);
  if (!ammoType) return validIfNoRequireAmmoType;
  if (weapon->GetWeaponItem()->AmmoCapacity() > 0) {
    if (weapon->ammo < amount) return false;
    weapon->ammo = static_cast<int16_t>(weapon->ammo - amount);
    const EquipWeaponsPtr weapons = EquipWeapons();
    (isLeftHand ? weapons->leftHand : weapons->rightHand) = weapon;
    SetEquipWeapons(weapons);
    return true;
  }
  if (!CharacterDataExtension::DecreaseAmmos(*this, ammoType, amount, increaseDamages)) return false;
  CharacterDataExtension::FillEmptySlots(*this);
  return true;
}

}  // namespace Kalvora
