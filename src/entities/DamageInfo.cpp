#include "entities/DamageInfo.h"

#include "core/Unbuilt.h"
#include "entities/MissileDamageEntity.h"
#include "entities/ThrowableDamageEntity.h"
#include "presentation/models/ImpactEffects.h"
#include "presentation/models/ProjectileEffect.h"

namespace Kalvora {

void DamageInfo::Describe(ClassBuilder<DamageInfo>& info) {
  info.Fields<&DamageInfo::damageType, &DamageInfo::hitOnlySelectedTarget, &DamageInfo::hitDistance,
              &DamageInfo::hitFov, &DamageInfo::missileDistance, &DamageInfo::missileSpeed,
              &DamageInfo::missileDamageEntity, &DamageInfo::projectileEffect, &DamageInfo::pierceThroughEntities,
              &DamageInfo::impactEffects, &DamageInfo::throwForce, &DamageInfo::throwableLifeTime,
              &DamageInfo::throwableDamageEntity, &DamageInfo::customDamageInfo>();
}

void DamageInfo::LaunchDamageEntity(const DamageLaunch& launch, DamageHitObjects& hitObjects) const { Unbuilt(); }
engine::Transform* DamageInfo::GetDamageTransform(BaseCharacterEntity& attacker, bool isLeftHand) const {
  return Unbuilt();
}
float DamageInfo::GetDistance() const { return Unbuilt(); }
float DamageInfo::GetFov() const { return Unbuilt(); }
void DamageInfo::PrepareRelatesData() const { Unbuilt(); }

}  // namespace Kalvora
