/*
 * Lists the fields of four plain equipment structs for the class builder, and answers whether a
 * character's class may use a piece of equipment. Each Describe passes member pointers as template
 * arguments, so a renamed field fails to compile here, while a newly added one has to be put in by
 * hand.
 */
#include "gamedata/Equipment.h"

#include <algorithm>

#include "core/Amounts.h"
#include "core/CharacterStats.h"
#include "gamedata/PlayerCharacter.h"

namespace Kalvora {

void EquipmentModel::Describe(ClassBuilder<EquipmentModel>& model) {
  model.Fields<&EquipmentModel::equipSocket, &EquipmentModel::useInstantiatedObject, &EquipmentModel::model,
               &EquipmentModel::instantiatedObjectIndex, &EquipmentModel::localPosition,
               &EquipmentModel::localEulerAngles, &EquipmentModel::localScale>();
}
void EquipmentRequirement::Describe(ClassBuilder<EquipmentRequirement>& requirement) {
  requirement.Fields<&EquipmentRequirement::availableClass, &EquipmentRequirement::availableClasses,
                     &EquipmentRequirement::level, &EquipmentRequirement::attributeAmounts>();
}
void EquipmentBonus::Describe(ClassBuilder<EquipmentBonus>& bonus) {
  bonus.Fields<&EquipmentBonus::stats, &EquipmentBonus::statsRate, &EquipmentBonus::attributes,
               &EquipmentBonus::attributesRate, &EquipmentBonus::resistances, &EquipmentBonus::armors,
               &EquipmentBonus::damages, &EquipmentBonus::skills>();
}
void CrosshairSetting::Describe(ClassBuilder<CrosshairSetting>& crosshair) {
  crosshair.Fields<&CrosshairSetting::hidden, &CrosshairSetting::expandPerFrameWhileMoving,
                   &CrosshairSetting::expandPerFrameWhileAttacking, &CrosshairSetting::shrinkPerFrame,
                   &CrosshairSetting::shrinkPerFrameWhenAttacked, &CrosshairSetting::minSpread,
                   &CrosshairSetting::maxSpread, &CrosshairSetting::recoilX, &CrosshairSetting::recoilY>();
}

bool EquipmentRequirement::ClassIsAvailable(const PlayerCharacter* characterClass) const {
  // With no class named in either field there is no restriction, so even a null class passes.
  if (!HasAvailableClasses()) return true;
  // Null is refused before the comparison: when only the list is filled, availableClass is null
  // and would match it. Classes are compared by address.
  return characterClass && (characterClass == availableClass ||
                            std::ranges::find(availableClasses, characterClass) != availableClasses.end());
}

}  // namespace Kalvora
