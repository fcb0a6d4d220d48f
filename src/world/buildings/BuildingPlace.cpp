#include "world/buildings/BuildingPlace.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PhysicFunctions.h"
#include "net/server/ServerUsers.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using Parts = std::vector<const engine::Collider*>;
static Parts SolidPartsOf(const BuildingEntity& building) {
  Parts parts;
  for (const engine::Collider* part : building.gameObject->GetComponentsInChildren<engine::Collider>(true))
    if (!part->IsTrigger()) parts.push_back(part);
  return parts;
}

// How far from its own place a new building can have another one inside. In a town, hundreds more stand a little
// farther away.
static float Reach(const Parts& parts, const BuildingEntity& building) {
  constexpr float MARGIN = 1;  // the middle of stairs is beside them
  float reach = 0;
  for (const engine::Collider* part : parts) {
    const engine::Bounds around = part->WorldBounds();
    reach = std::max(reach, Distance(around.center, building.transform->Position()) + around.Extents().Magnitude());
  }
  return reach + MARGIN;
}

bool BuildingPlace::IsWithinReach() const {
  constexpr float MARGIN = 1;  // the player walks on while the request is in flight
  constexpr float ROUNDING = 0.01f;
  const float tilt = std::hypot(rotation.x, rotation.y), length = std::hypot(tilt, rotation.z, rotation.w);
  return position.IsFinite() && std::abs(length - 1) < ROUNDING && !(IsFlatWorld() && tilt > ROUNDING) &&
         Distance(player.transform->Position(), position) <= building.buildDistance + MARGIN;
}

bool BuildingPlace::StandUpright() {
  constexpr float ALIKE = 0.99f, THERE = 0.1f;
  rotation = rotation.Normalized();
  const Vector3 up = rotation * Vector3::Up();
  const auto isLike = [&](const Vector3& wanted) {
    if (Dot(wanted, up) <= ALIKE) return false;
    rotation = Quaternion::FromToRotation(up, wanted) * rotation;
    return true;
  };
  if (IsFlatWorld() || isLike(Vector3::Up())) return true;
  const auto isOnSocket = [&](const BuildingArea* socket) {
    return socket && Distance(socket->transform->Position(), position) < THERE && isLike(socket->transform->Up());
  };
  if (parent) return std::ranges::any_of(parent->gameObject->GetComponentsInChildren<BuildingArea>(), isOnSocket);
  return std::ranges::any_of(
      player.FindPhysicFunctions().OverlapObjects(position, THERE, ~0, false, engine::QueryTriggers::Include),
      [&](const Ref<engine::Collider>& part) { return isOnSocket(part->gameObject->GetComponent<BuildingArea>()); });
}

bool BuildingPlace::IsKeptFree() const {
  const engine::Transform& model = *building.transform;
  const Quaternion turned = rotation * model.Rotation().Inverse();
  std::vector<engine::Shape> parts{engine::Shape::Point(position)};
  for (const engine::Collider* part : SolidPartsOf(building)) {
    const engine::Bounds around = part->WorldBounds();
    parts.push_back(
        engine::Shape::Box(position + turned * (around.center - model.Position()), around.Extents(), turned));
  }
  return std::ranges::any_of(parts, &NoConstructionArea::AnyOverlaps);
}

// ---------------------------------------------------------------- what is there already
// The template itself can't be moved to see what it would touch. So whatever stands around the new place is looked at
// from the template's space (InTemplate).

Vector3 BuildingPlace::InTemplate(const Vector3& point) const {
  const engine::Transform& model = *building.transform;
  return model.Position() + model.Rotation() * (rotation.Inverse() * (point - position));
}
static bool IsInside(const Parts& parts, const engine::Shape& shape) {
  return std::ranges::any_of(parts, [&](const engine::Collider* part) { return part->Overlaps(shape); });
}

// Whether the middle of another building would be inside the new one, as with a thousand walls in one place. The
// building that carries the new one may be there, if it is the player's own.
bool BuildingPlace::IsTaken() const {
  const Parts parts = SolidPartsOf(building);
  const auto isInTheWay = [&](const engine::Collider* other) {
    constexpr float EDGE = 0.05f;  // metres that don't count: the middle of a door lies on the edge of a roof beside it
    const Vector3 middle = InTemplate(other->WorldBounds().center);
    return !other->IsTrigger() && std::ranges::any_of(parts, [&](const engine::Collider* part) {
      const Vector3 outwards = (middle - part->WorldBounds().center).Normalized();
      return part->Overlaps(engine::Shape::Point(middle + outwards * EDGE));
    });
  };
  const auto standing = player.FindPhysicFunctions().FindGameEntitiesInDistance<BuildingEntity>(
      position, Reach(parts, building), GameInstance::Singleton()->buildingLayer.Mask());
  return std::ranges::any_of(standing, [&](const BuildingEntity* other) {
    return !(other == parent && other->IsCreator(player)) && !other->IsDestroyed() &&
           std::ranges::any_of(other->gameObject->GetComponentsInChildren<engine::Collider>(), isInTheWay);
  });
}

// Whether a building has this very place already that IsTaken can't see. Stairs are nothing but a surface, which has no
// inside: so it is the box around them that has room for one. An open door has swung away from its place.
bool BuildingPlace::IsDoubled() const {
  constexpr float THERE = 0.2f;  // metres
  const auto* surface = building.gameObject->GetComponentInChildren<engine::MeshCollider>(true);
  const IServerBuildingHandlers* buildings = GameInstance::ServerBuildingHandlers();
  if (!buildings) return false;
  const engine::Bounds box{building.transform->Position(),
                           surface ? surface->WorldBounds().size : Vector3::One() * THERE};
  return std::ranges::any_of(buildings->GetBuildings(), [&](const BuildingEntity* other) {
    return building.SharesPlacesWith(*other) && !other->IsDestroyed() &&
           box.Contains(InTemplate(other->transform->Position()));
  });
}

// Whether a character or a horse would be inside. One that only touches the building is pushed aside.
bool BuildingPlace::WouldMoveCharacter() const {
  constexpr float CORE = 0.9f;     // a share of the body's width
  constexpr float LIFTED = 0.05f;  // metres: the ground is no table
  const Parts parts = SolidPartsOf(building);
  const auto bodies = player.FindPhysicFunctions().FindGameEntitiesInDistance<BaseGameEntity>(
      position, Reach(parts, building), GameInstance::Singleton()->characterLayer.Mask());
  return std::ranges::any_of(bodies, [&](const BaseGameEntity* other) {
    const auto* body = other->gameObject->GetComponent<engine::Collider>();
    if (!body || body->IsTrigger()) return false;
    const engine::Bounds around = body->WorldBounds();
    const float radius = std::min(around.size.x, around.size.z) / 2 * CORE;
    const auto at = [&](float height) { return InTemplate({around.center.x, height, around.center.z}); };
    return IsInside(parts,
                    engine::Shape::Capsule(at(around.Min().y + LIFTED + radius), at(around.Max().y - radius), radius));
  });
}

}  // namespace Kalvora
