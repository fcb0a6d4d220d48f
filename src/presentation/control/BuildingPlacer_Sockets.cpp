// Snapping: chooses the socket of the player's house for a building part, and how the part is turned in it.
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PhysicFunctions.h"
#include "presentation/control/BuildingPlacer.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static constexpr float SAME_PLACE = 0.1f;                         // metres
static constexpr auto TRIGGERS = engine::QueryTriggers::Include;  // sockets are triggers
static int32_t Layers() { return GameInstance::Singleton()->GetBuildLayerMask(); }

Vector3 BuildingPlacer::Take(BuildingArea& socket) {
  preview_->buildingArea = &socket;
  preview_->hitSurface = true;
  return socket.transform->Position();
}

bool BuildingPlacer::Fits(const BuildingArea* socket) const {
  return socket && std::ranges::count(preview_->buildingTypes, socket->buildingType) > 0;
}

// Those of the player's own buildings that the part fits into.
std::vector<BuildingArea*> BuildingPlacer::FindSockets(const Vector3& place, float radius) {
  std::vector<BuildingArea*> found;
  for (const auto& part : around_->OverlapObjects(place, radius, Layers(), false, TRIGGERS)) {
    auto* socket = part->gameObject->GetComponent<BuildingArea>();
    if (Fits(socket) && socket->entity && socket->entity != preview_ && socket->entity->IsCreator(*preview_->Builder()))
      found.push_back(socket);
  }
  return found;
}

// ---------------------------------------------------------------- the one that is pointed at

// The one that a wall stands in, if the part would fit there too: the player sees that it is taken. Roofs, which can be
// turned, don't count: one looks over them.
BuildingArea* BuildingPlacer::SocketOf(const engine::PhysicsHit& wall) {
  constexpr float INSIDE = 0.01f, MAX_GROUND_DISTANCE = 100;  // metres
  for (const engine::PhysicsHit& below :
       around_->RaycastDown(wall.point - wall.normal * INSIDE, Layers(), MAX_GROUND_DISTANCE, TRIGGERS)) {
    auto* socket = below.Object()->GetComponent<BuildingArea>();
    if (below.point.y < wall.point.y && Fits(socket) && !socket->allowRotateInSocket) return socket;
  }
  return nullptr;
}

// Whether the player means the ground behind a socket: the socket is above the hero's head, and the first solid thing
// behind it is no building.
bool BuildingPlacer::IsLookedPast(const BuildingArea& socket, Hits behind) const {
  constexpr float OVERHEAD = 2.7f;  // metres: the next storey is higher, a floor that stands on a slope is not
  if (!socket.entity || !preview_->canBuildOnAnySurface || IsFlatWorld() ||
      socket.transform->Position().y < preview_->Builder()->transform->Position().y + OVERHEAD)
    return false;
  const auto solid = std::ranges::find_if(behind, [](const auto& hit) { return !hit.collider->IsTrigger(); });
  return solid != behind.end() && !solid->Object()->GetComponentInParent<BuildingEntity>();
}

// Whether another socket is meant than the one that was pointed at, if any. Fingers don't point: on phones a part goes
// on to the next free one.
bool BuildingPlacer::IsOtherMeant(bool isTaken, const std::optional<Vector3>& place) {
  const BuildingArea* socket = preview_->buildingArea;
  if (socket && socket->snapBuildingObject) isTaken = IsTaken(socket->transform->Position()) || IsBuilderIn(*socket);
  else if (place && preview_->canBuildOnAnySurface) isTaken |= ReachesIntoAnother(*place);
  return isTaken ? InputManager::IsMobileInput() : !socket && !preview_->canBuildOnAnySurface;
}

// Whether a building stands at that very place.
bool BuildingPlacer::IsTaken(const Vector3& place) {
  constexpr float SEARCH_RADIUS = 1;        // metres: a doorway is open in its middle
  constexpr float OVERLAP_DISTANCE = 1.2f;  // metres between two of a kind: as floors of houses side by side on a slope
  return std::ranges::any_of(around_->FindGameEntitiesInDistance<BuildingEntity>(
                                 place, SEARCH_RADIUS, GameInstance::Singleton()->buildingLayer.Mask()),
                             [&](const BuildingEntity* other) {
                               return other != preview_ && preview_->SharesPlacesWith(*other) &&
                                      Distance(other->Position(), place) <
                                          (other->EntityId() == preview_->EntityId() ? OVERLAP_DISTANCE : SAME_PLACE);
                             });
}

// Whether a floor that lies on the ground there, and in no socket, would reach into another one.
bool BuildingPlacer::ReachesIntoAnother(const Vector3& place) {
  constexpr float EDGE = 0.1f, STOREY = 2;  // metres; on a slope floors lie a little higher than others
  if (!IsWide()) return false;
  const Vector3 size = Bounds().size;
  return std::ranges::any_of(around_->FindGameEntitiesInDistance<BuildingEntity>(
                                 place, size.x, GameInstance::Singleton()->buildingLayer.Mask()),
                             [&](const BuildingEntity* other) {
                               const Vector3 way = other->Rotation().Inverse() * (other->Position() - place);
                               return other != preview_ && other->EntityId() == preview_->EntityId() &&
                                      std::abs(way.x) < size.x - EDGE && std::abs(way.z) < size.z - EDGE &&
                                      std::abs(way.y) < STOREY;
                             });
}

bool BuildingPlacer::LiesInAnother() {
  const BuildingArea* socket = preview_->buildingArea;
  return !(socket && socket->snapBuildingObject) && ReachesIntoAnother(preview_->Position());
}

// Whether the hero, or the hero's horse, stands where the part would be.
bool BuildingPlacer::IsBuilderIn(const BuildingArea& socket) const {
  constexpr float RADIUS = 0.4f, HEIGHT = 1.8f, TOUCH = 0.1f;  // metres
  const engine::Transform& place = *socket.transform;
  const engine::Bounds part = Bounds();
  const Vector3 way = preview_->Builder()->MovementTransform().Position() - place.Position(), half = part.Extents();
  const Vector3 feet = place.Rotation().Inverse() * way - part.center;
  return !IsFlatWorld() && std::abs(feet.x) < half.x + RADIUS && std::abs(feet.z) < half.z + RADIUS &&
         feet.y < half.y + TOUCH && feet.y + HEIGHT > -half.y;
}

// Furniture doesn't count: nothing rests on it.
bool BuildingPlacer::HasWalls(const Vector3& floor) {
  constexpr float MIDDLE = 1.6f, ROOM = 1.55f;  // metres: a ball that reaches the posts of a doorway, but not the floor
  const auto walls = around_->FindGameEntitiesInDistance<BuildingEntity>(
      floor + Vector3{0, MIDDLE, 0}, ROOM, GameInstance::Singleton()->buildingLayer.Mask());
  return std::ranges::any_of(walls,
                             [&](const BuildingEntity* wall) { return wall != preview_ && !wall->Activatable(); });
}

// For a floor: whether the socket is above another floor that has no walls. It counts only when it is pointed at.
bool BuildingPlacer::IsInTheAir(const BuildingArea& socket) {
  constexpr float NEXT_STOREY = 1;  // metres above what the socket belongs to
  return !IsFlatWorld() && preview_->canBuildOnAnySurface && socket.entity &&
         socket.transform->Position().y > socket.entity->Position().y + NEXT_STOREY &&
         !HasWalls(socket.entity->Position());
}

// Whether stairs lead through the socket, from the floor that it belongs to: they have their own, a storey higher.
bool BuildingPlacer::IsStairwell(const BuildingArea& socket) {
  constexpr float STOREY = 3;  // metres
  if (IsFlatWorld() || !socket.entity) return false;
  const Vector3 place = socket.transform->Position(), floor = socket.entity->Position();
  return Distance(place, floor + Vector3{0, STOREY, 0}) < SAME_PLACE &&
         std::ranges::any_of(
             FindSockets(place + Vector3{0, STOREY, 0}, SAME_PLACE),
             [&](const BuildingArea* above) {
               return above->entity != socket.entity && Distance(above->entity->Position(), floor) < SAME_PLACE;
             });
}

// ---------------------------------------------------------------- the nearest

// Whether a wall or a hill stands between the player's eye and the place, so that the preview wouldn't be seen there.
bool BuildingPlacer::IsHidden(const Vector3& place, const engine::Ray& sight) {
  const float middle = preview_->canBuildOnAnySurface ? 0.1f : 1.5f;  // metres up a floor, a wall
  return std::ranges::any_of(
      around_->Raycast(sight.origin, place + Vector3{0, middle, 0}, Layers(), engine::QueryTriggers::Ignore),
      [](const engine::PhysicsHit& hit) {  // trunks and people are slim
        return !engine::Cast<engine::CapsuleCollider>(hit.collider.Get()) && !Occluders::HasFaded(*hit.Object());
      });
}

// The free own socket nearest to the line of sight: so a roof can be placed without hitting the air above the walls.
BuildingArea* BuildingPlacer::FindFree(const engine::Ray& sight, bool isHouse) {
  const bool isMobile = InputManager::IsMobileInput(), mustBeSeen = isMobile && !IsFlatWorld();
  // Metres from the line of sight: pointing past a house selects none of its sockets. Fingers don't point.
  const float farthest = isMobile || isHouse ? 5 : 2;
  constexpr float BEHIND = 0.2f;                     // of two that are alike, the one before the other
  constexpr float HALF_A_PART = 1.4f;                // metres
  constexpr float AT_THE_BACK = 1, STOREY_AWAY = 2;  // metres from the hero: there, fingers mean nothing else is free
  const bool isRoof = IsWide() && !preview_->canBuildOnAnySurface;
  const Vector3 here = preview_->Builder()->transform->Position();
  std::vector<std::pair<float, BuildingArea*>> sockets;
  for (BuildingArea* socket : FindSockets(here, preview_->buildDistance)) {
    const Vector3 place = socket->transform->Position();
    const float ahead = Dot(place - sight.origin, sight.direction), aside = Distance(place, sight.GetPoint(ahead));
    const bool isAtTheBack = Dot(place - here, sight.direction.Horizontal()) < -AT_THE_BACK;
    const float above = place.y - here.y;
    const bool isOtherStorey = isRoof ? above < STOREY_AWAY : std::abs(above) > STOREY_AWAY;
    const float last = mustBeSeen ? farthest * static_cast<float>(isAtTheBack + isOtherStorey) : 0;
    if (ahead > 0 && aside < farthest && preview_->IsPositionInBuildDistance(here, place))
      sockets.emplace_back(aside + ahead * BEHIND + last, socket);
  }
  std::ranges::sort(sockets);
  BuildingArea* hidden = nullptr;
  for (const auto& [cost, socket] : sockets) {
    const Vector3 place = socket->transform->Position();
    if (IsTaken(place) || IsBuilderIn(*socket) || IsInTheAir(*socket) || IsStairwell(*socket) ||
        NoConstructionArea::AnyOverlaps(engine::Shape::Sphere(place, HALF_A_PART)))
      continue;
    // On phones the player learns from the preview alone where the part goes.
    if (!mustBeSeen || !IsHidden(place, sight)) return socket;
    if (!hidden) hidden = socket;
  }
  return preview_->canBuildOnAnySurface ? nullptr : hidden;  // walls that hide a wall's place fade
}

// ---------------------------------------------------------------- the next storey

// An upper floor often fits into two sockets at once: one of the floor beside it, and one of the room below. It belongs
// to the room below, and falls with it.
BuildingArea& BuildingPlacer::CarrierOf(BuildingArea& socket) {
  constexpr float BELOW = 1;  // metres
  if (!socket.entity || !preview_->destroyWhenParentBelowDestroyed) return socket;
  const Vector3 place = socket.transform->Position();
  for (BuildingArea* other : FindSockets(place, SAME_PLACE))
    if (Distance(other->transform->Position(), place) < SAME_PLACE &&
        other->entity->Position().y < socket.entity->Position().y - BELOW)
      return *other;
  return socket;
}

// The lowest free own socket straight above a taken place: a floor pointed into a room becomes its ceiling, and a wall
// pointed at a wall the next storey. Null: there is none.
BuildingArea* BuildingPlacer::FindAbove(const Vector3& taken) {
  constexpr float STOREY = 3, SAME_WALL = 0.3f;  // metres
  constexpr int MAX_STOREYS = 2;
  for (int storey = 0; storey < MAX_STOREYS; ++storey) {
    const Vector3 below = taken + Vector3{0, STOREY * static_cast<float>(storey), 0};
    if (!HasWalls(below)) return nullptr;  // extending a floor sideways doesn't snap to a ceiling
    const Vector3 above = below + Vector3{0, STOREY, 0};
    if (!preview_->IsPositionInBuildDistance(preview_->Builder()->transform->Position(), above)) return nullptr;
    for (BuildingArea* socket : FindSockets(above, SAME_WALL)) {
      const Vector3 place = socket->transform->Position();
      if (Distance(place, above) < SAME_WALL && !IsTaken(place)) return &CarrierOf(*socket);
    }
  }
  return nullptr;
}

// This one while it is free or has nothing above it, or else that.
BuildingArea& BuildingPlacer::OrAbove(BuildingArea& socket) {
  const Vector3 place = socket.transform->Position();
  if (!socket.snapBuildingObject || !IsTaken(place)) return CarrierOf(socket);
  BuildingArea* above = FindAbove(place);
  return above ? *above : socket;
}

// ---------------------------------------------------------------- turned

// Once for each socket that the part comes to; from there on the player turns it.
void BuildingPlacer::Turn(BuildingArea& socket) {
  if (!socket.allowRotateInSocket || turnedFor_ == &socket) return;
  turnedFor_ = &socket;
  std::optional<float> turn = TurnLikeNeighbour(socket);
  if (!turn) turn = preview_->canBuildOnAnySurface ? TurnUpwards(socket) : TurnLikeHouse(socket);
  if (turn) preview_->buildYRotation = *turn;
}

// In degrees, from how the socket is turned. Beside one of its kind, what is built goes on as that one does; before or
// behind it, it faces it. So two roofs make a gable and four a longer one, without turning them by hand.
std::optional<float> BuildingPlacer::TurnLikeNeighbour(const BuildingArea& socket) {
  constexpr float SIDE = 3.1f, LEVEL = 0.1f;  // metres: of what fits the grid, and a little more; as high as the other
  const Vector3 place = socket.transform->Position();
  for (const BuildingEntity* other : around_->FindGameEntitiesInDistance<BuildingEntity>(place, SIDE, Layers())) {
    const Vector3 way = other->Position() - place;
    if (other == preview_ || other->EntityId() != preview_->EntityId() || std::abs(way.y) > LEVEL ||
        way.Magnitude() > SIDE || way.Magnitude() < LEVEL)
      continue;
    const bool isBeside = std::abs(Dot(way, other->Rotation() * Vector3::Right())) > SIDE / 2;
    return other->Rotation().EulerAngles().y - socket.transform->Rotation().EulerAngles().y + (isBeside ? 0 : 180);
  }
  return std::nullopt;
}

// The first roof of a house leans so that the next ones can go on with it: its ridge lies along the house, and where
// that is two rooms wide, over its middle. Else they would meet in a valley.
std::optional<float> BuildingPlacer::TurnLikeHouse(const BuildingArea& socket) {
  constexpr float ROOM = 3, SAME_ROOM = 0.3f;  // metres
  constexpr int MAX_ROOMS = 8;
  const auto roomsThatWay = [&](float turned) {  // where its high side would be
    const Vector3 way = socket.transform->Rotation() * Quaternion::Euler(0, turned, 0) * Vector3{0, 0, -ROOM};
    int rooms = 0;
    while (rooms < MAX_ROOMS &&
           !FindSockets(socket.transform->Position() + way * static_cast<float>(rooms + 1), SAME_ROOM).empty())
      ++rooms;
    return rooms;
  };
  const int back = roomsThatWay(0), front = roomsThatWay(180), left = roomsThatWay(90), right = roomsThatWay(270);
  if (back + front + left + right == 0) return std::nullopt;
  if (back + front <= left + right) return back >= front ? 0 : 180;
  return left >= right ? 90 : 270;
}

// Stairs lead up from where the builder stands.
float BuildingPlacer::TurnUpwards(const BuildingArea& socket) const {
  const Vector3 way = preview_->Builder()->transform->Position() - socket.transform->Position();
  const float turned = Quaternion::LookRotation(way.Horizontal()).EulerAngles().y;
  return std::round((turned - socket.transform->Rotation().EulerAngles().y) / 90) * 90;
}

}  // namespace Kalvora
