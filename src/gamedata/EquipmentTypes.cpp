#include "gamedata/EquipmentTypes.h"

#include "core/Amounts.h"
#include "core/Unbuilt.h"
#include "entities/DamageInfo.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Equipment.h"
#include "presentation/models/GameEffect.h"

namespace Kalvora {

static const engine::Register<ArmorType, WeaponType, DamageElement, EquipmentSet> registered;

void ArmorType::Describe(ClassBuilder<ArmorType>& type) {
  type.Fields<&ArmorType::equippableSlots, &ArmorType::equipPosition>();
}
void WeaponType::Describe(ClassBuilder<WeaponType>& type) {
  type.Fields<&WeaponType::equipType, &WeaponType::damageInfo, &WeaponType::effectivenessAttributes,
              &WeaponType::requireAmmoType>();
}
void DamageElement::Describe(ClassBuilder<DamageElement>& element) {
  element.Fields<&DamageElement::maxResistanceAmount, &DamageElement::damageHitEffects>();
}
void EquipmentSet::Describe(ClassBuilder<EquipmentSet>& set) { set.Fields<&EquipmentSet::effects>(); }

std::string ArmorType::EquipPosition() const { return Unbuilt(); }
ArmorType& ArmorType::GenerateDefaultArmorType() { return Neutral<ArmorType>(); }
const AttributeMap& WeaponType::CacheEffectivenessAttributes() const { return Neutral<const AttributeMap>(); }
WeaponType& WeaponType::GenerateDefaultWeaponType() { return Neutral<WeaponType>(); }
void WeaponType::PrepareRelatesData() { Unbuilt(); }
float DamageElement::GetDamageReducedByResistance(const ElementMap& resistances, const ElementMap& armors,
                                                  float damageAmount) const {
  return Unbuilt();
}
DamageElement& DamageElement::GenerateDefaultDamageElement(
    const std::vector<Ref<GameEffect>>& defaultDamageHitEffects) {
  return Neutral<DamageElement>();
}
void DamageElement::PrepareRelatesData() { Unbuilt(); }
void EquipmentSet::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
