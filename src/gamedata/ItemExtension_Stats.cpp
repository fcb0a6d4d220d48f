#include "gamedata/ItemExtension.h"

#include "character/CharacterStats.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

CharacterStats ItemExtension::GetIncreaseStats(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
CharacterStats ItemExtension::GetIncreaseStatsRate(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
AttributeMap ItemExtension::GetIncreaseAttributes(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
AttributeMap ItemExtension::GetIncreaseAttributesRate(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
ElementMap ItemExtension::GetIncreaseResistances(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
ElementMap ItemExtension::GetIncreaseArmors(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
DamageMap ItemExtension::GetIncreaseDamages(const IEquipmentItem* item, int16_t level, int32_t randomSeed) {
  return Unbuilt();
}
SkillMap ItemExtension::GetIncreaseSkills(const IEquipmentItem* item, int32_t randomSeed) { return Unbuilt(); }
DamageMap ItemExtension::GetIncreaseDamages(const IAmmoItem* item, int16_t level) { return Unbuilt(); }
std::pair<DamageElement*, float> ItemExtension::GetArmorAmount(const IDefendEquipmentItem* item, int16_t level,
                                                               float rate) {
  return Unbuilt();
}
std::pair<DamageElement*, MinMaxFloat> ItemExtension::GetDamageAmount(const IWeaponItem* item, int16_t itemLevel,
                                                                      float statsRate,
                                                                      const ICharacterData& character) {
  return Unbuilt();
}
float ItemExtension::GetEffectivenessDamage(const IWeaponItem* item, const ICharacterData& character) {
  return Unbuilt();
}

}  // namespace Kalvora
