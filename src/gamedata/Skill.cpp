#include "gamedata/Skill.h"

#include "combat/Buff.h"
#include "combat/CharacterSummon.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "entities/DamageInfo.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "gamedata/ItemCraft.h"

namespace Kalvora {

static const engine::Register<Skill> registered;

void Skill::Describe(ClassBuilder<Skill>& skill) {
  skill.Fields<&Skill::skillType, &Skill::skillAttackType, &Skill::damageInfo, &Skill::skillBuffType,
               &Skill::buffDistance, &Skill::buff, &Skill::summon, &Skill::mount, &Skill::itemCraft>();
  DescribeAttack(skill);
}

const DamageInfo& Skill::GetDamageInfo(const BaseCharacterEntity& skillUser, bool isLeftHand) const {
  return Neutral<const DamageInfo>();
}
float Skill::GetCastDistance(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const {
  return Unbuilt();
}
float Skill::GetCastFov(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const {
  return Unbuilt();
}
std::pair<DamageElement*, MinMaxFloat> Skill::GetBaseAttackDamageAmount(const ICharacterData& skillUser, int16_t level,
                                                                        bool isLeftHand) const {
  return Unbuilt();
}
ElementMap Skill::GetAttackWeaponDamageInflictions(const ICharacterData& skillUser, int16_t level) const {
  return Unbuilt();
}
DamageMap Skill::GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser, int16_t level) const {
  return Unbuilt();
}
engine::Transform* Skill::GetApplyTransform(BaseCharacterEntity& skillUser, bool isLeftHand) const { return Unbuilt(); }
void Skill::PrepareRelatesData() { Unbuilt(); }

}  // namespace Kalvora
