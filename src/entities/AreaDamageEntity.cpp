#include "entities/AreaDamageEntity.h"

#include "engine/physics/Collider.h"

namespace Kalvora {

static const engine::Register<AreaDamageEntity> registered;

void AreaDamageEntity::Describe(ClassBuilder<AreaDamageEntity>& entity) {
  entity.Fields<&AreaDamageEntity::canApplyDamageToUser, &AreaDamageEntity::onDestroy>();
}

void AreaDamageEntity::Setup(const EntityInfo& who, const CharacterItemPtr& weapon, const DamageMap& amounts,
                             BaseSkill* skill, int16_t skillLevel, float areaDuration, float applyDuration) {
  BaseDamageEntity::Setup(who, weapon, amounts, skill, skillLevel);
  PushBack(areaDuration);
  occupants_.Begin(applyDuration);
}
void AreaDamageEntity::OnPushBack() {
  occupants_.Clear();
  onDestroy.Raise();
  BaseDamageEntity::OnPushBack();
}

void AreaDamageEntity::FixedUpdate() { occupants_.Clear(); }
void AreaDamageEntity::OnTriggerStay(engine::Collider& other) {
  if (DamageableHitBox* hitBox = DamageableHitBox::Find(*other.gameObject))
    occupants_.Add(hitBox->Identity().ObjectId(), hitBox);
}

void AreaDamageEntity::Update() {
  occupants_.ForEachInTime([this](DamageableHitBox& hitBox) { ApplyDamageTo(&hitBox); });
}

void AreaDamageEntity::ApplyDamageTo(DamageableHitBox* target) {
  if (!canApplyDamageToUser) return BaseDamageEntity::ApplyDamageTo(target);
  if (IsServer() && target && !target->IsDead() && !target->IsImmune() && !instigator.isInSafeArea)
    target->ReceiveDamageWithoutConditionCheck(transform->Position(), instigator, damageAmounts, with, DrawSeed());
}

}  // namespace Kalvora
