#include "entities/DamageInfoExtensions.h"

#include "combat/CharacterAction.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/IUnHittable.h"
#include "engine/physics/Collider.h"
#include "entities/BaseCharacterEntity.h"
#include "entities/DamageableHitBox.h"

namespace Kalvora {

// How far from its weapon, as seen by the server, an attacker's shot may begin. The client is ahead of the server by
// the latency.
static float FarthestOrigin(const BaseCharacterEntity& attacker) {
  constexpr float ARM = 1.5f;  // metres that a weapon swings about; the server doesn't see it move
  if (!attacker.IsServer()) return DamageInfoExtensions::MAX_ORIGIN_DISTANCE;
  const float lateSeconds = static_cast<float>(CharacterAction::LongestDelayMs(attacker)) / 1000;
  return std::min(DamageInfoExtensions::MAX_ORIGIN_DISTANCE, ARM + attacker.Caches().stats.moveSpeed * lateSeconds);
}
// Whether a shot can begin there: near enough to the weapon, and not behind a wall.
static bool IsCredible(const BaseCharacterEntity& attacker, const Vector3& weapon, const Vector3& origin) {
  if (!(Distance(origin, weapon) <= FarthestOrigin(attacker))) return false;  // neither is what is no number
  return !attacker.IsServer() || !IsWallBetween(weapon, origin);
}

// In the flat world a shot goes where its attacker looks, however it is aimed; at a target that is looked at, to its
// middle. Hands are above the feet in the picture, so straight ahead it would pass small ones, and those that stroll.
static Vector2 WayInPlane(const BaseCharacterEntity& attacker, const Vector3& weapon) {
  constexpr float LOOKED_AT = 0.87f;  // up to 30 degrees aside
  const Vector2 facing = attacker.Direction2D();
  const auto* target = attacker.TryGetTargetEntity<DamageableEntity>();
  if (!target) return facing;
  const Vector3 middle = target->transform->Position() + target->MakeLocalBounds().center;
  const Vector2 way = (middle - weapon).XY().Normalized();
  return Dot(way, facing) > LOOKED_AT ? way : facing;
}

DamagePose DamageInfoExtensions::GetDamagePositionAndRotation(const IDamageInfo& damageInfo,
                                                              const BaseCharacterEntity& attacker, bool isLeftHand,
                                                              const AimPosition& aim, const Vector3& stagger) {
  const Vector3 weapon = damageInfo.GetDamageTransform(attacker, isLeftHand).Position();
  if (IsFlatWorld()) {
    const Vector2 way = WayInPlane(attacker, weapon);
    return {weapon, way, GetDamageRotation2D(way)};
  }
  if (aim.type == AimPositionType::Direction) {
    const bool isCredible = IsCredible(attacker, weapon, aim.position);
    const Quaternion rotation = Quaternion::LookRotation(aim.Direction()) * Quaternion::Euler(stagger);
    return {isCredible ? aim.position : weapon, rotation * Vector3::Forward(), rotation};
  }
  const Vector3 target = aim.position.IsFinite() ? aim.position : weapon + attacker.transform->Forward();
  const Quaternion rotation = GetDamageRotation3D(weapon, target, stagger);
  return {weapon, rotation * Vector3::Forward(), rotation};
}

Quaternion DamageInfoExtensions::GetDamageRotation2D(const Vector2& aimDirection) {
  return Quaternion::Euler(0, 0, std::atan2(aimDirection.y, aimDirection.x) * engine::RAD_TO_DEG + 90);
}
Quaternion DamageInfoExtensions::GetDamageRotation3D(const Vector3& damagePosition, const Vector3& aimPosition,
                                                     const Vector3& stagger) {
  return Quaternion::Euler(Quaternion::LookRotation(aimPosition - damagePosition).EulerAngles() + stagger);
}

bool DamageInfoExtensions::IsPassable(const GameObject& object) {
  using engine::Layers;
  const int32_t layer = object.layer;
  const std::vector<engine::Collider*> colliders = object.GetComponents<engine::Collider>();
  const bool isLight = !colliders.empty() && std::ranges::all_of(colliders, &engine::Collider::IsTrigger);
  return layer == GameInstance::Singleton()->itemDropLayer || layer == Layers::TRANSPARENT_EFFECTS ||
         layer == Layers::IGNORE_RAYCAST || layer == Layers::WATER || object.GetComponent<IUnHittable>() ||
         (isLight && !DamageableHitBox::Find(object));
}

bool DamageInfoExtensions::IsRiddenBy(const GameObject& object, const BaseGameEntity& rider) {
  const IVehicleEntity* vehicle = rider.PassengingVehicleEntity();
  return vehicle && object.IsChildOf(*vehicle->Entity()->gameObject);
}

}  // namespace Kalvora
