#include "gamedata/Skill.h"

#include "character/CharacterDataExtension.h"
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "world/objects/VehicleEntity.h"

namespace Kalvora {

static const engine::Register<Skill> registered;

void Skill::Describe(ClassBuilder<Skill>& skill) {
  skill.Fields<&Skill::skillType, &Skill::skillAttackType, &Skill::damageInfo, &Skill::skillBuffType,
               &Skill::buffDistance, &Skill::buff, &Skill::summon, &Skill::mount, &Skill::itemCraft>();
  DescribeAttack(skill);
}

const DamageInfo& Skill::GetDamageInfo(const BaseCharacterEntity& skillUser, bool isLeftHand) const {
  static const DamageInfo none;
  switch (skillAttackType) {
    case SkillAttackType::Normal:
      return damageInfo;
    case SkillAttackType::BasedOnWeapon:
      return CharacterDataExtension::GetWeaponDamageInfo(skillUser, isLeftHand);
    case SkillAttackType::None:
      break;
  }
  return none;
}
float Skill::GetCastDistance(const BaseCharacterEntity& skillUser, int16_t level, bool isLeftHand) const {
  if (!IsAttack()) return buffDistance.GetAmount(level);
  return skillAttackType == SkillAttackType::Normal ? damageInfo.GetDistance()
                                                    : skillUser.GetAttackDistance(isLeftHand);
}
float Skill::GetCastFov(const BaseCharacterEntity& skillUser, int16_t, bool isLeftHand) const {
  if (!IsAttack()) return 360;
  return skillAttackType == SkillAttackType::Normal ? damageInfo.GetFov() : skillUser.GetAttackFov(isLeftHand);
}
std::pair<DamageElement*, MinMaxFloat> Skill::GetBaseAttackDamageAmount(const ICharacterData& skillUser, int16_t level,
                                                                        bool isLeftHand) const {
  if (skillAttackType == SkillAttackType::Normal) return OwnDamageAmount(skillUser, level);
  return IsAttack() ? CharacterDataExtension::GetWeaponDamages(skillUser, isLeftHand)
                    : std::pair<DamageElement*, MinMaxFloat>{};
}
ElementMap Skill::GetAttackWeaponDamageInflictions(const ICharacterData&, int16_t level) const {
  return IsAttack() ? WeaponDamageInflictions(level) : ElementMap{};
}
DamageMap Skill::GetAttackAdditionalDamageAmounts(const ICharacterData&, int16_t level) const {
  return IsAttack() ? AdditionalDamageAmounts(level) : DamageMap{};
}
engine::Transform& Skill::GetApplyTransform(const BaseCharacterEntity& skillUser, bool isLeftHand) const {
  return IsAttack() ? GetDamageInfo(skillUser, isLeftHand).GetDamageTransform(skillUser, isLeftHand)
                    : BaseSkill::GetApplyTransform(skillUser, isLeftHand);
}

void Skill::PrepareRelatesData() {
  BaseSkill::PrepareRelatesData();
  GameInstance::AddCharacterEntities({Ref<BaseCharacterEntity>(summon.monsterEntity)});
  GameInstance::AddVehicleEntities({mount.mountEntity});
  GameInstance::AddItems({itemCraft.craftingItem});
  GameInstance::AddItems(itemCraft.craftRequirements);
  damageInfo.PrepareRelatesData();
}

}  // namespace Kalvora
