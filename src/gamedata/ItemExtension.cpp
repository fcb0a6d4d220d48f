#include "gamedata/ItemExtension.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

bool ItemExtension::CanEquip(const IEquipmentItem* item, const ICharacterData& character, UITextKeys& gameMessage) {
  return Unbuilt();
}
bool ItemExtension::CanAttack(const IWeaponItem* item, const BaseCharacterEntity* character) { return Unbuilt(); }
std::string ItemExtension::GetEquipPosition(const IArmorItem* item) { return Unbuilt(); }
WeaponItemEquipType ItemExtension::GetEquipType(const IWeaponItem* item) { return Unbuilt(); }
bool ItemExtension::TryGetWeaponItemEquipType(const IWeaponItem* item, WeaponItemEquipType& equipType) {
  return Unbuilt();
}
WeaponType* ItemExtension::GetWeaponTypeOrDefault(const IWeaponItem* item) { return Unbuilt(); }

}  // namespace Kalvora
