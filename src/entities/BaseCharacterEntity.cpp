#include "entities/BaseCharacterEntity.h"

#include "core/Unbuilt.h"
#include "gamedata/AimPosition.h"
#include "gamedata/Attributes.h"

namespace Kalvora {

static const engine::Register<BaseCharacterEntity> registered;

void BaseCharacterEntity::Describe(ClassBuilder<BaseCharacterEntity>& entity) {
  entity.Fields<&BaseCharacterEntity::race>();
}

int32_t BaseCharacterEntity::MaxHp() const { return Unbuilt(); }
int32_t BaseCharacterEntity::MaxMp() const { return Unbuilt(); }
int32_t BaseCharacterEntity::MaxStamina() const { return Unbuilt(); }
int32_t BaseCharacterEntity::MaxFood() const { return Unbuilt(); }
int32_t BaseCharacterEntity::MaxWater() const { return Unbuilt(); }
void BaseCharacterEntity::ApplyBuff(int32_t dataId, BuffType type, int16_t level, const EntityInfo& buffApplier) {
  Unbuilt();
}
void BaseCharacterEntity::Mount(Ref<VehicleEntity> vehicle) { Unbuilt(); }
void BaseCharacterEntity::ValidateRecovery(const EntityInfo& causer) { Unbuilt(); }
bool BaseCharacterEntity::CanDoActions() const { return Unbuilt(); }
bool BaseCharacterEntity::CanUseItem() const { return Unbuilt(); }
bool BaseCharacterEntity::CanUseSkill() const { return Unbuilt(); }
float BaseCharacterEntity::GetAttackDistance(bool isLeftHand) const { return Unbuilt(); }
float BaseCharacterEntity::GetAttackFov(bool isLeftHand) const { return Unbuilt(); }
VehicleType* BaseCharacterEntity::PassengingVehicleType() const { return Unbuilt(); }
bool BaseCharacterEntity::ValidateAmmo(const CharacterItemPtr& weapon, int16_t amount,
                                       bool validIfNoRequireAmmoType) const {
  return Unbuilt();
}
bool BaseCharacterEntity::DecreaseAmmos(const CharacterItemPtr& weapon, bool isLeftHand, int16_t amount,
                                        DamageMap& increaseDamages, bool validIfNoRequireAmmoType) {
  return Unbuilt();
}
std::vector<BaseCharacterEntity*> BaseCharacterEntity::FindAliveCharacters(float distance, bool findForAlly,
                                                                           bool findForEnemy,
                                                                           bool findForNeutral) const {
  return Unbuilt();
}
bool BaseCharacterEntity::IsGameEntityInDistance(const BaseGameEntity& target, float distance) const {
  return Unbuilt();
}
bool BaseCharacterEntity::IsAlly(const EntityInfo& info) const { return Unbuilt(); }
bool BaseCharacterEntity::IsEnemy(const EntityInfo& info) const { return Unbuilt(); }
void BaseCharacterEntity::CallAllOnRespawn() { Unbuilt(); }

}  // namespace Kalvora
