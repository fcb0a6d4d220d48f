/*
 * Registers with GameInstance what a piece of equipment refers to, and combines its required
 * attributes into a map on first request. RegisterEquipmentRelates already includes
 * RegisterStatusEffects, which an item with status effects alone calls by itself.
 */
#include "gamedata/EquipmentParts.h"

#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"

namespace Kalvora {

const AttributeMap& EquipmentPart::RequireAttributeAmounts() const {
  // The emplace sets the optional even when no attribute is required, so an empty result is also
  // worked out just once. The requirement must be final before the first call.
  if (!requireAttributeAmounts_)
    GameDataHelpers::CombineAttributes(requireAttributeAmounts_.emplace(), requirement.attributeAmounts);
  return *requireAttributeAmounts_;
}

void StatusEffectsPart::RegisterStatusEffects() const {
  GameInstance::AddStatusEffects(selfStatusEffectsWhenAttacking);
  GameInstance::AddStatusEffects(enemyStatusEffectsWhenAttacking);
  GameInstance::AddStatusEffects(selfStatusEffectsWhenAttacked);
  GameInstance::AddStatusEffects(enemyStatusEffectsWhenAttacked);
}

void EquipmentPart::RegisterEquipmentRelates() const {
  GameInstance::AddAttributes(increaseAttributes);
  GameInstance::AddAttributes(increaseAttributesRate);
  GameInstance::AddDamageElements(increaseResistances);
  GameInstance::AddDamageElements(increaseArmors);
  GameInstance::AddDamageElements(increaseDamages);
  GameInstance::AddSkills(increaseSkillLevels);
  RegisterStatusEffects();
  GameInstance::AddEquipmentSets({equipmentSet});
  GameInstance::AddPoolingWeaponLaunchEffects(equipmentModels);
  randomBonus.PrepareRelatesData();
  GameInstance::MigrateEquipmentEntities(equipmentModels);
}

}  // namespace Kalvora
