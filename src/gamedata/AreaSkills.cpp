#include "gamedata/AreaSkills.h"

#include "combat/AreaBuffEntity.h"
#include "combat/Buff.h"
#include "core/Ranges.h"
#include "core/Unbuilt.h"
#include "engine/object/GameObject.h"
#include "entities/AreaDamageEntity.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"

namespace Kalvora {

static const engine::Register<SimpleAreaAttackSkill, SimpleAreaBuffSkill, SimpleWarpToTargetSkill> registered;

void BaseAreaSkill::Describe(ClassBuilder<BaseAreaSkill>& skill) {
  skill.Fields<&BaseAreaSkill::castDistance, &BaseAreaSkill::areaDuration, &BaseAreaSkill::applyDuration,
               &BaseAreaSkill::targetObjectPrefab>();
}
void SimpleAreaAttackSkill::Describe(ClassBuilder<SimpleAreaAttackSkill>& skill) {
  skill.Fields<&SimpleAreaAttackSkill::areaDamageEntity, &SimpleAreaAttackSkill::skillAttackType,
               &SimpleAreaAttackSkill::isWarpToAimPosition>();
  DescribeAttack(skill);
}
void SimpleAreaBuffSkill::Describe(ClassBuilder<SimpleAreaBuffSkill>& skill) {
  skill.Fields<&SimpleAreaBuffSkill::areaBuffEntity, &SimpleAreaBuffSkill::buff,
               &SimpleAreaBuffSkill::isWarpToAimPosition>();
}

AimPosition BaseAreaSkill::UpdateAimControls(const Vector2& aimAxes, int16_t level) { return Unbuilt(); }
void BaseAreaSkill::FinishAimControls(bool isCancel) { Unbuilt(); }
Vector3 BaseAreaSkill::AllowedPosition(const SkillUse& use) const { return Unbuilt(); }
GameObject* BaseAreaSkill::TargetObject() { return Unbuilt(); }
std::pair<DamageElement*, MinMaxFloat> SimpleAreaAttackSkill::GetBaseAttackDamageAmount(const ICharacterData& skillUser,
                                                                                        int16_t level,
                                                                                        bool isLeftHand) const {
  return Unbuilt();
}
ElementMap SimpleAreaAttackSkill::GetAttackWeaponDamageInflictions(const ICharacterData& skillUser,
                                                                   int16_t level) const {
  return Unbuilt();
}
DamageMap SimpleAreaAttackSkill::GetAttackAdditionalDamageAmounts(const ICharacterData& skillUser,
                                                                  int16_t level) const {
  return Unbuilt();
}
void SimpleAreaAttackSkill::ApplySkillImplement(const SkillUse& use) { Unbuilt(); }
void SimpleAreaAttackSkill::PrepareRelatesData() { Unbuilt(); }
void SimpleAreaBuffSkill::ApplySkillImplement(const SkillUse& use) { Unbuilt(); }
void SimpleAreaBuffSkill::PrepareRelatesData() { Unbuilt(); }
void SimpleWarpToTargetSkill::ApplySkillImplement(const SkillUse& use) { Unbuilt(); }
bool AreaSkillControls::IsMobile() { return Unbuilt(); }
AimPosition AreaSkillControls::UpdateAimControls(const Vector2& aimAxes, const BaseAreaSkill& skill, int16_t level,
                                                 GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_Mobile(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                        int16_t level, GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_PC(const Vector3& cursorPosition, const BaseAreaSkill& skill,
                                                    int16_t level, GameObject* targetObject) {
  return Unbuilt();
}
AimPosition AreaSkillControls::UpdateAimControls_Shooter(const Vector2& aimAxes, const BaseAreaSkill& skill,
                                                         int16_t level, GameObject* targetObject) {
  return Unbuilt();
}

}  // namespace Kalvora
