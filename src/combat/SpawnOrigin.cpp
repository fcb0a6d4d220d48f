#include "combat/SpawnOrigin.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

Quaternion RandomYaw() {
  if (IsFlatWorld()) return {};
  return Quaternion::Euler(0, static_cast<float>(engine::App::Current().random.Range(0, 360)), 0);
}

bool IsBuiltOver(const Vector3& place, float radius) {
  constexpr float DEPTH = 1, HEIGHT = 20;  // metres: floors lie partly in a slope, and houses have storeys
  const bool isFlat = IsFlatWorld();
  const Vector3 up = isFlat ? Vector3::Zero() : Vector3::Up();
  const auto column = engine::Shape::Capsule(place - up * DEPTH, place + up * HEIGHT, radius);
  const engine::QueryFilter built{{GameInstance::Singleton()->buildingLayer.Mask()}, engine::QueryTriggers::Ignore};
  Ref<engine::Collider> found[1];
  return (isFlat ? engine::Physics2D() : engine::Physics3D()).Overlap(column, found, built) > 0;
}

bool IsBuiltOver(const BaseGameEntity& entity) {
  constexpr float CORE = 0.9f;  // a share of its breadth: a wall may touch it
  const auto* body = entity.gameObject->GetComponentInChildren<engine::Collider>(true);
  return IsBuiltOver(entity.transform->Position(), body ? body->WorldBounds().Extents().x * CORE : 0);
}

}  // namespace Kalvora
