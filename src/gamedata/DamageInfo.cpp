#include "gamedata/DamageInfo.h"

#include "core/GameInstance.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/MissileDamageEntity.h"
#include "entities/ThrowableDamageEntity.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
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

engine::Transform& DamageInfo::GetDamageTransform(const BaseCharacterEntity& attacker, bool isLeftHand) const {
  if (damageType == DamageType::Custom && customDamageInfo)
    return customDamageInfo->GetDamageTransform(attacker, isLeftHand);
  if (damageType == DamageType::Melee) {
    // A mounted attacker strikes from the mount's height, to reach targets beside it.
    const auto* ridden = dynamic_cast<const DamageableEntity*>(attacker.PassengingVehicleEntity());
    return ridden ? ridden->OpponentAimTransform().transform : attacker.meleeDamageTransform->transform;
  }
  const bool isFps = attacker.ModelManager().IsFps();
  const BaseCharacterModel* shown = isFps ? attacker.FpsModel() : attacker.CharacterModel();
  GameObject* muzzle = !shown || (isFps && !shown->gameObject->IsActive()) ? nullptr
                       : isLeftHand                                        ? shown->GetLeftHandMissileDamageTransform()
                                    : shown->GetRightHandMissileDamageTransform();
  return muzzle ? muzzle->transform : attacker.missileDamageTransform->transform;
}

float DamageInfo::GetDistance() const {
  switch (damageType) {
    case DamageType::Melee:
      return hitDistance;
    case DamageType::Missile:
    case DamageType::Raycast:
      return missileDistance;
    case DamageType::Throwable:
      return throwForce * 0.5f;
    case DamageType::Custom:
      return customDamageInfo ? customDamageInfo->GetDistance() : 0;
  }
  return 0;
}
float DamageInfo::GetFov() const {
  switch (damageType) {
    case DamageType::Melee:
      return hitFov;
    case DamageType::Missile:
    case DamageType::Raycast:
    case DamageType::Throwable:
      return 10;
    case DamageType::Custom:
      return customDamageInfo ? customDamageInfo->GetFov() : 0;
  }
  return 0;
}

void DamageInfo::PrepareRelatesData() const {
  GameInstance::AddPoolingObjects(std::vector{missileDamageEntity});
  GameInstance::AddPoolingObjects(std::vector{throwableDamageEntity});
  GameInstance::AddPoolingObjects(std::vector{projectileEffect});
  if (customDamageInfo) customDamageInfo->PrepareRelatesData();
  if (impactEffects) impactEffects->PrepareRelatesData();
}

}  // namespace Kalvora
