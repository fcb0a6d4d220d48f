#include "gamedata/BaseSkill.h"

#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "core/localisation/LanguageManager.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/Attributes.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/models/GameEffect.h"
#include "world/objects/VehicleEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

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

std::string BaseSkill::TypeTitle() const {
  switch (SkillType()) {
    case SkillType::Active:
      return LanguageManager::GetText(UISkillTypeKeys::UI_SKILL_TYPE_ACTIVE);
    case SkillType::Passive:
      return LanguageManager::GetText(UISkillTypeKeys::UI_SKILL_TYPE_PASSIVE);
    case SkillType::CraftItem:
      return LanguageManager::GetText(UISkillTypeKeys::UI_SKILL_TYPE_CRAFT_ITEM);
  }
  return LanguageManager::GetUnknowTitle();
}
std::pair<DamageElement*, MinMaxFloat> BaseSkill::GetBaseAttackDamageAmount(const ICharacterData&, int16_t,
                                                                            bool) const {
  return {};
}
ElementMap BaseSkill::GetAttackWeaponDamageInflictions(const ICharacterData&, int16_t) const { return {}; }
DamageMap BaseSkill::GetAttackAdditionalDamageAmounts(const ICharacterData&, int16_t) const { return {}; }
engine::Transform& BaseSkill::GetApplyTransform(const BaseCharacterEntity& skillUser, bool) const {
  return skillUser.MovementTransform();
}

void BaseSkill::PrepareRelatesData() {
  BaseGameData::PrepareRelatesData();
  GameInstance::AddPoolingObjects(skillCastEffects);
  GameInstance::AddPoolingObjects(damageHitEffects);
  Buff().PrepareRelatesData();
  Debuff().PrepareRelatesData();
}

// ---------------------------------------------------------------- costs

static int32_t TotalCost(int32_t amount, float rate, int32_t max) {
  return engine::SaturateTo<int32_t>(int64_t{amount} + engine::ToInt(rate * static_cast<float>(max)));
}
int32_t BaseSkill::GetTotalConsumeHp(int16_t level, const ICharacterData& character) const {
  return TotalCost(consumeHp.GetAmount(level), consumeHpRate.GetAmount(level),
                   CharacterDataCacheManager::GetCaches(character).maxHp);
}
int32_t BaseSkill::GetTotalConsumeMp(int16_t level, const ICharacterData& character) const {
  return TotalCost(consumeMp.GetAmount(level), consumeMpRate.GetAmount(level),
                   CharacterDataCacheManager::GetCaches(character).maxMp);
}
int32_t BaseSkill::GetTotalConsumeStamina(int16_t level, const ICharacterData& character) const {
  return TotalCost(consumeStamina.GetAmount(level), consumeStaminaRate.GetAmount(level),
                   CharacterDataCacheManager::GetCaches(character).maxStamina);
}
int16_t BaseSkill::GetRequireCharacterLevel(int16_t level) const {
  return requirement.characterLevel.GetAmount(engine::SaturateTo<int16_t>(level + 1));
}

// ---------------------------------------------------------------- effect

DamageMap BaseSkill::GetAttackDamages(const ICharacterData& skillUser, int16_t level, bool isLeftHand) const {
  DamageMap damages;
  if (!IsAttack()) return damages;
  GameDataHelpers::CombineDamages(damages, GetBaseAttackDamageAmount(skillUser, level, isLeftHand));
  if (const ElementMap inflictions = GetAttackWeaponDamageInflictions(skillUser, level); !inflictions.Empty()) {
    const MinMaxFloat weapon = CharacterDataExtension::GetWeaponDamages(skillUser, isLeftHand).second;
    for (const auto& [element, rate] : inflictions)
      if (element) GameDataHelpers::CombineDamages(damages, std::pair{element, weapon * rate});
  }
  GameDataHelpers::CombineDamages(damages, GetAttackAdditionalDamageAmounts(skillUser, level));
  if (IsIncreaseAttackDamageAmountsWithBuffs(skillUser, level))
    GameDataHelpers::CombineDamages(damages, CharacterDataCacheManager::GetCaches(skillUser).increaseDamages);
  return damages;
}

void BaseSkill::ApplySkill(SkillUse& use) {
  if (use.user.IsServer() && engine::Cast<BasePlayerCharacterEntity>(&use.user)) {
    AmmoType* ammoType = nullptr;
    int16_t amount = 0;
    if (!HasEnoughAmmos(use.user, use.isLeftHand, ammoType, amount)) return;  // or the items would be lost for nothing
    DamageMap increaseDamages;
    if (!DecreaseItems(use.user) || !DecreaseAmmos(use.user, use.isLeftHand, increaseDamages)) return;
    GameDataHelpers::CombineDamages(use.damageAmounts, increaseDamages);
  }
  ApplySkillImplement(use);
}

// ---------------------------------------------------------------- designer lists

template <class Type>
static std::string JoinTitles(const std::vector<Type*>& types) {
  std::string text;
  for (const Type* type : types)
    if (type) text += (text.empty() ? "" : "/") + type->Title();
  return text;
}
std::string BaseSkill::AvailableWeaponsText() const {
  std::vector<WeaponType*> once;  // in the designer's order
  for (WeaponType* type : availableWeapons)
    if (!std::ranges::count(once, type)) once.push_back(type);
  return JoinTitles(once);
}
std::string BaseSkill::AvailableArmorsText() const { return JoinTitles(availableArmors); }
std::string BaseSkill::AvailableVehiclesText() const { return JoinTitles(availableVehicles); }

template <class Type>
static std::set<Type*> WithoutMissing(const std::vector<Type*>& types) {
  std::set<Type*> found(types.begin(), types.end());
  found.erase(nullptr);
  return found;
}
const BaseSkill::Caches& BaseSkill::GetCaches() const {
  if (caches_) return *caches_;
  caches_.emplace();
  GameDataHelpers::CombineAttributes(caches_->requireAttributeAmounts, requirement.attributeAmounts);
  GameDataHelpers::CombineSkills(caches_->requireSkillLevels, requirement.skillLevels);
  caches_->availableWeapons = WithoutMissing(availableWeapons);
  caches_->availableArmors = WithoutMissing(availableArmors);
  caches_->availableVehicles = WithoutMissing(availableVehicles);
  return *caches_;
}

}  // namespace Kalvora
