#include "entities/BaseCharacterEntity.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterDataCache.h"
#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"
#include "gamedata/MapInfo.h"

namespace Kalvora {

static const engine::Register<BaseCharacterEntity> registered;

void BaseCharacterEntity::Describe(ClassBuilder<BaseCharacterEntity>& entity) {
  entity.Fields<&BaseCharacterEntity::race, &BaseCharacterEntity::meleeDamageTransform>();
}

int32_t BaseCharacterEntity::MaxHp() const { return CharacterDataCacheManager::GetCaches(*this).maxHp; }
int32_t BaseCharacterEntity::MaxMp() const { return CharacterDataCacheManager::GetCaches(*this).maxMp; }
int32_t BaseCharacterEntity::MaxStamina() const { return CharacterDataCacheManager::GetCaches(*this).maxStamina; }
int32_t BaseCharacterEntity::MaxFood() const { return CharacterDataCacheManager::GetCaches(*this).maxFood; }
int32_t BaseCharacterEntity::MaxWater() const { return CharacterDataCacheManager::GetCaches(*this).maxWater; }

void BaseCharacterEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                         const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                         int32_t totalDamage, const HitWith& with) {
  DamageableEntity::ReceivedDamage(fromPosition, instigator, damageAmounts, combatAmountType, totalDamage, with);
  GameInstance::Singleton()->gameplayRule->OnCharacterReceivedDamage(instigator.TryGetEntity<BaseCharacterEntity>(),
                                                                     *this, combatAmountType, totalDamage, with);
}

void BaseCharacterEntity::Mount(Ref<VehicleEntity> vehicle) { Unbuilt(); }
void BaseCharacterEntity::ValidateRecovery(const EntityInfo&) {
  const auto within = [](int32_t value, int32_t max) { return std::max(0, std::min(value, max)); };  // debuffs may leave less than none
  SetCurrentHp(within(CurrentHp(), MaxHp()));
  SetCurrentMp(within(CurrentMp(), MaxMp()));
  SetCurrentStamina(within(CurrentStamina(), MaxStamina()));
  SetCurrentFood(within(CurrentFood(), MaxFood()));
  SetCurrentWater(within(CurrentWater(), MaxWater()));
}
bool BaseCharacterEntity::CanDoActions() const { return !IsDead(); }
bool BaseCharacterEntity::CanUseItem() const {
  return !IsDead() && !CharacterDataCacheManager::GetCaches(*this).disallowUseItem;
}
bool BaseCharacterEntity::CanUseSkill() const {
  return CanDoActions() && !CharacterDataCacheManager::GetCaches(*this).disallowUseSkill;
}
float BaseCharacterEntity::GetAttackDistance(bool isLeftHand) const {
  return CharacterDataExtension::GetWeaponDamageInfo(*this, isLeftHand).GetDistance();
}
float BaseCharacterEntity::GetAttackFov(bool isLeftHand) const {
  return CharacterDataExtension::GetWeaponDamageInfo(*this, isLeftHand).GetFov();
}
VehicleType* BaseCharacterEntity::PassengingVehicleType() const { return Unbuilt(); }
bool BaseCharacterEntity::IsAlly(const EntityInfo& info) const {
  return CurrentMapInfo() && CurrentMapInfo()->IsAlly(*this, info);
}
bool BaseCharacterEntity::IsEnemy(const EntityInfo& info) const {
  return CurrentMapInfo() && CurrentMapInfo()->IsEnemy(*this, info);
}
void BaseCharacterEntity::CallAllOnRespawn() { Unbuilt(); }

}  // namespace Kalvora
