#include "presentation/control/BuildingPlacer.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/physics/Colliders3D.h"
#include "engine/view/Camera.h"
#include "entities/PhysicFunctions.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::PhysicsHit;

static constexpr float GROUND_FINDING_DISTANCE = 100;
static constexpr size_t MAX_PARTS_AROUND = 4096;  // with their sockets: a large house has a thousand in reach
static constexpr auto TRIGGERS = engine::QueryTriggers::Include;  // sockets are triggers
static constexpr auto SOLID = engine::QueryTriggers::Ignore;
static int32_t Layers() { return GameInstance::Singleton()->GetBuildLayerMask(); }

BuildingPlacer::BuildingPlacer() = default;
BuildingPlacer::~BuildingPlacer() = default;

BuildingEntity& BuildingPlacer::Hold(const BuildingEntity& prefab, BasePlayerCharacterEntity& builder) {
  Drop();
  preview_ = &engine::Instantiate(prefab);
  sight_ = std::make_unique<PhysicFunctions>();
  around_ = std::make_unique<PhysicFunctions>(MAX_PARTS_AROUND);
  turnedFor_ = nullptr;
  preview_->SetupAsBuildMode(builder);
  return *preview_;
}
void BuildingPlacer::Drop() {
  if (preview_) engine::Destroy(*preview_->gameObject);
}

// ---------------------------------------------------------------- where the player looks

std::optional<Vector3> BuildingPlacer::FindAtPointer(const engine::Camera& camera, const Vector2& pointer) {
  constexpr float BEHIND = 15;  // metres: what lies farther away is pointed at too, and not a socket before it
  const Vector3 here = preview_->Builder()->MovementTransform().Position();
  const float distance = Distance(camera.transform->Position(), here) + preview_->buildDistance + BEHIND;
  const engine::Ray sight = camera.ScreenPointToRay(pointer);
  Vector3 pointed;
  return Find(sight_->RaycastPickObjects(camera, pointer, Layers(), distance, pointed, TRIGGERS), {}, &sight);
}

// Within the room that the hero is in. A wall or a roof goes to the free place in a house that is nearest there.
std::optional<Vector3> BuildingPlacer::FindAhead(const engine::Camera& camera, const Vector2& axes) {
  const float reach = preview_->buildDistance - BuildingEntity::BUILD_DISTANCE_BUFFER;
  const Vector3 here = preview_->Builder()->MovementTransform().Position(), eye = camera.transform->Position();
  Vector3 point = here + GameplayUtils::GetDirectionByAxes(*camera.transform, axes.x, axes.y) * reach;
  if (preview_->canBuildOnAnySurface) point = BeforeWalls(here, point);
  if (!IsFlatWorld()) point.y += 1;
  const engine::Ray sight{eye, (point - eye).Normalized()};
  return FindBelow(point, {}, &sight);
}

Vector3 BuildingPlacer::FindAtCrosshair(const engine::Ray& sight, float distance, const IsMeant& isMeant) {
  const Vector3 here = preview_->Builder()->transform->Position();
  Vector3 place = Find(sight_->Raycast(sight.origin, sight.direction, distance, Layers(), TRIGGERS), isMeant, &sight)
                      .value_or(sight.GetPoint(distance));
  constexpr int MAX_STEPS = 4;  // downhill, the ground below a place in reach may be out of it
  const float reach = preview_->buildDistance - BuildingEntity::BUILD_DISTANCE_BUFFER;
  for (int i = 0; i < MAX_STEPS && !(preview_->hitSurface && preview_->IsPositionInBuildDistance(here, place)); ++i) {
    const Vector3 nearer = GameplayUtils::ClampPosition(here, place, reach);
    place = FindBelow(nearer, isMeant).value_or(nearer);
  }
  // Flat buildings begin before the character's feet, or the character would be in the way.
  if (preview_->hitSurface && !preview_->buildingArea) {
    constexpr float HERO_RADIUS = 0.5f;  // metres
    const Vector3 half = Bounds().Extents(), forward = sight.direction.Horizontal().Normalized();
    const float missing = std::max(half.x, half.z) + HERO_RADIUS - Dot(place - here, forward);
    if (missing > 0) {
      const Vector3 farther = place + forward * missing;
      place = FindBelow(farther, isMeant).value_or(farther);
    }
  }
  return place;
}

std::optional<Vector3> BuildingPlacer::FindBelow(Vector3 point, const IsMeant& isMeant, const engine::Ray* sight) {
  constexpr float OVER_FLOORS = 1;  // metres: on a slope or a bank they lie above the land, and mean more than it
  if (!IsFlatWorld()) point.y = std::max(point.y, LandAt(point).value_or(point.y) + OVER_FLOORS);
  const auto isBelow = [&](const PhysicsHit& hit) {
    const auto* socket = hit.Object()->GetComponent<BuildingArea>();
    return !(socket && IsInTheAir(*socket)) && (!isMeant || isMeant(hit));
  };
  return Find(sight_->RaycastDown(point, Layers(), GROUND_FINDING_DISTANCE, TRIGGERS), isBelow, sight);
}

// ---------------------------------------------------------------- what is meant by it

// The same hits; of land and a building at the same height, the building first: on flat land a floor is level with it.
static std::vector<PhysicsHit> BuildingsFirst(std::span<const PhysicsHit> hits) {
  constexpr float LEVEL = 0.02f;  // metres
  const auto isBuilding = [](const PhysicsHit& hit) {
    return hit.Object() && hit.Object()->GetComponentInParent<BuildingEntity>();
  };
  std::vector<PhysicsHit> ordered(hits.begin(), hits.end());
  for (size_t i = 1; i < ordered.size(); ++i)
    if (Distance(ordered[i - 1].point, ordered[i].point) < LEVEL && isBuilding(ordered[i]) &&
        !isBuilding(ordered[i - 1]))
      std::swap(ordered[i - 1], ordered[i]);
  return ordered;
}

std::optional<Vector3> BuildingPlacer::Find(Hits hits, const IsMeant& isMeant, const engine::Ray* sight) {
  preview_->buildingArea = nullptr;
  preview_->hitSurface = false;
  Met met;
  std::optional<Vector3> place = FindAmong(BuildingsFirst(hits), isMeant, met);
  if (sight && IsOtherMeant(met.isTaken, place))
    if (BuildingArea* free = FindFree(*sight, met.isHouse)) place = Take(*free);
  if (preview_->buildingArea) Turn(*preview_->buildingArea);
  return place;
}

// Nothing can stand on trees, posts, harvestable rocks or characters: the ray passes them.
static bool IsNoGround(const PhysicsHit& hit) {
  const auto* part = hit.Object()->GetComponent<IGameEntity>();
  return part ? !engine::Cast<BuildingEntity>(part->Entity())
              : engine::Cast<engine::CapsuleCollider>(hit.collider.Get()) != nullptr;
}
static bool IsWallFace(const PhysicsHit& hit) {
  constexpr float STEEP = 0.5f;
  return !IsFlatWorld() && !hit.collider->IsTrigger() && std::abs(hit.normal.y) < STEEP;
}

std::optional<Vector3> BuildingPlacer::FindAmong(Hits hits, const IsMeant& isMeant, Met& met) {
  constexpr float STOREY_BELOW = 1;  // metres
  std::optional<Vector3> place;
  float lowest = -INFINITY;  // what is lower is hidden by the floor that is pointed at
  for (const PhysicsHit& hit : hits) {
    if (hit.point.y < lowest) break;
    const GameObject* object = hit.Object();
    if (!object || object->IsChildOf(*preview_->gameObject) || Occluders::HasFaded(*object) || IsNoGround(hit))
      continue;
    auto* socket = object->GetComponent<BuildingArea>();
    if ((hit.collider->IsTrigger() && !socket) || (isMeant && !isMeant(hit))) continue;
    const auto* building = object->GetComponentInParent<BuildingEntity>();
    const bool isFitting = Fits(socket);
    met.isHouse |= building && building->IsCreator(*preview_->Builder());

    // A wall: a chest stands before it, not behind it, and another wall where it stands, or above it.
    if (building && !isFitting && IsWallFace(hit)) {
      const Vector3 half = Bounds().Extents();
      if (preview_->canBuildOnAnySurface) {
        if (isBeforeWall_) continue;
        isBeforeWall_ = true;
        place = FindBelow(hit.point + hit.normal * std::max(half.x, half.z), isMeant);
        isBeforeWall_ = false;
        return place;
      }
      if (BuildingArea* taken = SocketOf(hit)) return Take(OrAbove(*taken));
    }
    // One of its kind: the part goes above it, as a ceiling above a floor with walls.
    if (building && !hit.collider->IsTrigger() && building->EntityId() == preview_->EntityId()) {
      if (BuildingArea* above = FindAbove(building->Position())) return Take(*above);
      met.isTaken = true;
    }
    if (socket &&
        (IsLookedPast(*socket, hits.subspan(static_cast<size_t>(&hit - hits.data()) + 1)) || IsStairwell(*socket)))
      continue;
    // The land below a floor isn't meant.
    if (met.isTaken && !building && IsWide()) {
      preview_->hitSurface = true;
      return place;
    }
    const std::optional<Vector3> top = TopOf(hit);
    if (!top) continue;
    place = top;
    // A socket, or the land. On other buildings nothing fits: the part is shown there until something better is hit.
    if (isFitting) {
      BuildingArea& free = OrAbove(*socket);
      if (free.snapBuildingObject) return Take(free);
      preview_->buildingArea = &free;
    } else if (building) {
      if (!preview_->canBuildOnAnySurface && !IsFlatWorld() && !IsWallFace(hit)) lowest = hit.point.y - STOREY_BELOW;
      continue;
    } else place = LiftedOutOfSlope(*top);
    preview_->hitSurface = true;
    return place;
  }
  return place;
}

// ---------------------------------------------------------------- the ground

// On top of what was hit, when that is a wall. None: there is no way down onto it.
std::optional<Vector3> BuildingPlacer::TopOf(const PhysicsHit& hit) {
  if (IsFlatWorld()) return hit.point;
  constexpr float INSIDE = 0.01f;  // metres: right along its face, the way down would miss it every other time
  const Hits below = around_->RaycastDown(hit.point - hit.normal * INSIDE, Layers(), GROUND_FINDING_DISTANCE, TRIGGERS);
  const auto found = std::ranges::find(below, hit.Object(), &PhysicsHit::Object);
  if (found == below.end()) return std::nullopt;
  return found->point;
}

engine::Bounds BuildingPlacer::Bounds() const {
  engine::Bounds bounds{preview_->Position(), {}};
  for (const BuildingMaterial* part : preview_->gameObject->GetComponentsInChildren<BuildingMaterial>())
    for (const engine::Collider* collider : part->gameObject->GetComponents<engine::Collider>())
      bounds.Encapsulate(collider->UnrotatedBounds());
  bounds.center -= preview_->Position();
  return bounds;
}
bool BuildingPlacer::IsWide() const {
  constexpr float FURNITURE_WIDTH = 2;  // metres
  const Vector3 size = Bounds().size;
  return !IsFlatWorld() && std::min(size.x, size.z) > FURNITURE_WIDTH;
}

std::optional<float> BuildingPlacer::LandAt(const Vector3& place) {
  for (const PhysicsHit& hit : around_->RaycastDown(place, Layers(), GROUND_FINDING_DISTANCE, SOLID))
    if (!hit.Object()->GetComponentInParent<BuildingEntity>() && !IsNoGround(hit)) return hit.point.y;
  return std::nullopt;
}

// What is as wide as a room lies on the highest ground below it, or a slope would come through its planks.
Vector3 BuildingPlacer::LiftedOutOfSlope(Vector3 place) {
  constexpr float MAX_RISE = 1.3f;  // metres: as far as ground that feet can climb rises there
  if (!IsWide()) return place;
  const engine::Bounds around = Bounds();
  const Vector3 middle = around.center, half = around.Extents();
  float highest = place.y;
  for (const float x : {-1.0f, 0.0f, 1.0f})
    for (const float z : {-1.0f, 0.0f, 1.0f}) {
      const Vector3 below = place + preview_->Rotation() * Vector3{middle.x + half.x * x, 0, middle.z + half.z * z};
      highest = std::max(highest, std::min(LandAt(below).value_or(highest), place.y + MAX_RISE));
    }
  place.y = highest;
  return place;
}

// A floor held outside of a house doesn't stop at its wall: it becomes the ceiling of the room there.
Vector3 BuildingPlacer::BeforeWalls(const Vector3& from, const Vector3& to) {
  constexpr float STEP = 0.3f;     // metres: on flat land a floor lies a little lower
  const Vector3 high{0, 1.5f, 0};  // metres: over the edge of a floor that lies higher
  const Vector3 way = (to - from).Normalized(), half = Bounds().Extents();
  const Hits below = around_->RaycastDown(from, Layers(), GROUND_FINDING_DISTANCE, SOLID);
  const bool isInside = std::ranges::any_of(below, [&](const PhysicsHit& hit) {
    return std::abs(hit.point.y - from.y) < STEP && hit.Object()->GetComponentInParent<BuildingEntity>();
  });
  if (!isInside && IsWide()) return to;
  const Vector3 turned = preview_->Rotation().Inverse() * way;
  const float room = half.x * std::abs(turned.x) + half.z * std::abs(turned.z);
  for (const PhysicsHit& hit : around_->Raycast(from + high, to + high, Layers(), SOLID))
    if (IsWallFace(hit) && !IsNoGround(hit)) return from + way * std::max(hit.distance - room, 0.0f);
  return to;
}

}  // namespace Kalvora
