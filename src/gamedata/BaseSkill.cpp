#include "gamedata/BaseSkill.h"

#include "core/Amounts.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/models/GameEffect.h"
#include "world/VehicleEntity.h"

namespace Kalvora {

const SkillMount SkillMount::Empty{};

void SkillRequirement::Describe(ClassBuilder<SkillRequirement>& requirement) {
  requirement
      .Fields<&SkillRequirement::characterLevel, &SkillRequirement::attributeAmounts, &SkillRequirement::skillLevels>();
}
void SkillMount::Describe(ClassBuilder<SkillMount>& mount) { mount.Fields<&SkillMount::mountEntity>(); }
void BaseSkill::Describe(ClassBuilder<BaseSkill>& skill) {
  skill.Fields<&BaseSkill::maxLevel, &BaseSkill::moveSpeedRateWhileUsingSkill, &BaseSkill::consumeHp,
               &BaseSkill::consumeMp, &BaseSkill::consumeStamina, &BaseSkill::consumeHpRate, &BaseSkill::consumeMpRate,
               &BaseSkill::consumeStaminaRate, &BaseSkill::coolDownDuration, &BaseSkill::skillCastEffects,
               &BaseSkill::castDuration, &BaseSkill::canBeInterruptedWhileCasting, &BaseSkill::damageHitEffects,
               &BaseSkill::requirement, &BaseSkill::requireShield, &BaseSkill::availableWeapons,
               &BaseSkill::availableArmors, &BaseSkill::availableVehicles, &BaseSkill::requireItems,
               &BaseSkill::requireAmmoType, &BaseSkill::requireAmmoAmount, &BaseSkill::requireAmmos>();
}

std::string BaseSkill::TypeTitle() const { return Unbuilt(); }
std::pair<DamageElement*, MinMaxFloat> BaseSkill::GetBaseAttackDamageAmount(const ICharacterData& skillUser,
                                                                            int16_t level, bool isLeftHand) const {
  return Unbuilt();
}
ElementMap BaseSkill::GetAttackWeaponDamageInflictions(const ICharacterData& skillUser, int16_t level) const {
  return Unbuilt();
}
DamageMap BaseSkill::GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser, int16_t level) const {
  return Unbuilt();
}
engine::Transform* BaseSkill::GetApplyTransform(BaseCharacterEntity& skillUser, bool isLeftHand) const {
  return Unbuilt();
}
void BaseSkill::PrepareRelatesData() { Unbuilt(); }
int32_t BaseSkill::GetTotalConsumeHp(int16_t level, const ICharacterData& character) const { return Unbuilt(); }
int32_t BaseSkill::GetTotalConsumeMp(int16_t level, const ICharacterData& character) const { return Unbuilt(); }
int32_t BaseSkill::GetTotalConsumeStamina(int16_t level, const ICharacterData& character) const { return Unbuilt(); }
int16_t BaseSkill::GetRequireCharacterLevel(int16_t level) const { return Unbuilt(); }
DamageMap BaseSkill::GetAttackDamages(const ICharacterData& skillUser, int16_t level, bool isLeftHand) const {
  return Unbuilt();
}
void BaseSkill::ApplySkill(SkillUse& use) { Unbuilt(); }
std::string BaseSkill::AvailableWeaponsText() const { return Unbuilt(); }
std::string BaseSkill::AvailableArmorsText() const { return Unbuilt(); }
std::string BaseSkill::AvailableVehiclesText() const { return Unbuilt(); }
const BaseSkill::Caches& BaseSkill::GetCaches() const { return Neutral<const BaseSkill::Caches>(); }

}  // namespace Kalvora
