#include "presentation/control/BuildingSockets.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PhysicFunctions.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::BuildingSockets {

static constexpr auto TRIGGERS = engine::QueryTriggers::Include;  // sockets are triggers

static bool Fits(const BuildingEntity& preview, const BuildingArea* socket) {
  return socket && std::ranges::count(preview.buildingTypes, socket->buildingType) > 0;
}

// Roofs, which can be turned, don't count: one looks over them.
BuildingArea* Of(const engine::PhysicsHit& wall, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float INSIDE = 0.01f, MAX_GROUND_DISTANCE = 100;  // metres
  for (const engine::PhysicsHit& below :
       functions.RaycastDown(wall.point - wall.normal * INSIDE, GameInstance::Singleton()->GetBuildLayerMask(),
                             MAX_GROUND_DISTANCE, TRIGGERS)) {
    auto* area = below.Object()->GetComponent<BuildingArea>();
    if (below.point.y < wall.point.y && Fits(preview, area) && !area->allowRotateInSocket) return area;
  }
  return nullptr;
}

// ---------------------------------------------------------------- the nearest

bool IsTaken(const Vector3& place, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float SAME_PLACE = 0.1f, SEARCH_RADIUS = 1;  // metres: a doorway is open in its middle
  constexpr float OVERLAP_DISTANCE = 1.2f;  // metres between two of a kind: as floors of houses side by side on a slope
  return std::ranges::any_of(functions.FindGameEntitiesInDistance<BuildingEntity>(
                                 place, SEARCH_RADIUS, GameInstance::Singleton()->buildingLayer.Mask()),
                             [&](const BuildingEntity* other) {
                               return other != &preview &&
                                      Distance(other->Position(), place) <
                                          (other->EntityId() == preview.EntityId() ? OVERLAP_DISTANCE : SAME_PLACE);
                             });
}

// Furniture doesn't count: nothing rests on it.
static bool HasWalls(const Vector3& floor, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float MIDDLE = 1.6f, ROOM = 1.55f;  // metres: a ball that reaches the posts of a doorway, but not the floor
  const auto walls = functions.FindGameEntitiesInDistance<BuildingEntity>(
      floor + Vector3{0, MIDDLE, 0}, ROOM, GameInstance::Singleton()->buildingLayer.Mask());
  return std::ranges::any_of(walls,
                             [&](const BuildingEntity* wall) { return wall != &preview && !wall->Activatable(); });
}

bool IsInTheAir(const BuildingArea& socket, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float NEXT_STOREY = 1;  // metres above what the socket belongs to
  return !IsFlatWorld() && preview.canBuildOnAnySurface && socket.entity &&
         socket.transform->Position().y > socket.entity->Position().y + NEXT_STOREY &&
         !HasWalls(socket.entity->Position(), preview, functions);
}

// Whether a wall or a hill stands between the player's eye and the place, so that the preview wouldn't be seen there.
static bool IsHidden(const Vector3& place, const engine::Ray& sight, const BuildingEntity& preview,
                     PhysicFunctions& functions) {
  const float middle = preview.canBuildOnAnySurface ? 0.1f : 1.5f;  // metres up a floor, a wall
  const Vector3 way = place + Vector3{0, middle, 0} - sight.origin;
  return std::ranges::any_of(
      functions.Raycast(sight.origin, way.Normalized(), way.Magnitude(), GameInstance::Singleton()->GetBuildLayerMask(),
                        engine::QueryTriggers::Ignore),
      [](const engine::PhysicsHit& hit) {  // trunks and people are slim
        return !engine::Cast<engine::CapsuleCollider>(hit.collider.Get()) && !Occluders::HasFaded(*hit.Object());
      });
}

BuildingArea* FindFree(const engine::Ray& sight, const BuildingEntity& preview, PhysicFunctions& functions) {
  const bool isMobile = InputManager::IsMobileInput(), mustBeSeen = isMobile && !IsFlatWorld();
  // Metres from the line of sight: pointing past a house selects none of its sockets. Fingers don't point.
  const float farthest = isMobile ? 4 : 2;
  constexpr float BEHIND = 0.2f;       // of two that are alike, the one before the other
  constexpr float HALF_A_PART = 1.4f;  // metres
  const BasePlayerCharacterEntity& builder = *preview.Builder();
  std::vector<std::pair<float, BuildingArea*>> sockets;
  for (const auto& part : functions.OverlapObjects(builder.transform->Position(), preview.buildDistance,
                                                   GameInstance::Singleton()->GetBuildLayerMask(), false, TRIGGERS)) {
    auto* area = part->gameObject->GetComponent<BuildingArea>();
    if (!Fits(preview, area) || !area->entity || area->entity == &preview || !area->entity->IsCreator(builder))
      continue;
    const Vector3 place = area->transform->Position();
    const float ahead = Dot(place - sight.origin, sight.direction), aside = Distance(place, sight.GetPoint(ahead));
    if (ahead > 0 && aside < farthest && preview.IsPositionInBuildDistance(builder.transform->Position(), place))
      sockets.emplace_back(aside + ahead * BEHIND, area);
  }
  std::ranges::sort(sockets);
  BuildingArea* hidden = nullptr;
  for (const auto& [cost, area] : sockets) {
    const Vector3 place = area->transform->Position();
    if (IsTaken(place, preview, functions) || IsInTheAir(*area, preview, functions) ||
        NoConstructionArea::AnyOverlaps(engine::Shape::Sphere(place, HALF_A_PART)))
      continue;
    // On phones the player learns from the preview alone where the part goes.
    if (!mustBeSeen || !IsHidden(place, sight, preview, functions)) return area;
    if (!hidden) hidden = area;
  }
  return preview.canBuildOnAnySurface ? nullptr : hidden;  // walls that hide a wall's place fade
}

// An upper floor often fits into two sockets at once: one of the floor beside it, and one of the room below. It belongs
// to the room below, and falls with it.
static BuildingArea* Carrying(BuildingArea* socket, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float SAME_PLACE = 0.1f, BELOW = 1;  // metres
  const Vector3 place = socket->transform->Position();
  if (!socket->entity || !preview.destroyWhenParentBelowDestroyed) return socket;
  for (const auto& part :
       functions.OverlapObjects(place, SAME_PLACE, GameInstance::Singleton()->GetBuildLayerMask(), false, TRIGGERS)) {
    auto* area = part->gameObject->GetComponent<BuildingArea>();
    if (Fits(preview, area) && area->entity && area->entity != &preview &&
        area->entity->IsCreator(*preview.Builder()) && Distance(area->transform->Position(), place) < SAME_PLACE &&
        area->entity->Position().y < socket->entity->Position().y - BELOW)
      return area;
  }
  return socket;
}

BuildingArea* FindAbove(const Vector3& taken, const BuildingEntity& preview, PhysicFunctions& functions) {
  constexpr float STOREY = 3, SAME_WALL = 0.3f;  // metres
  constexpr int MAX_STOREYS = 2;                 // storeys
  const int32_t layers = GameInstance::Singleton()->GetBuildLayerMask();
  const BasePlayerCharacterEntity& builder = *preview.Builder();
  if (!HasWalls(taken, preview, functions)) return nullptr;  // extending a floor sideways doesn't snap to a ceiling
  for (int storey = 1; storey <= MAX_STOREYS; ++storey) {
    const Vector3 above = taken + Vector3{0, STOREY * static_cast<float>(storey), 0};
    if (!preview.IsPositionInBuildDistance(builder.transform->Position(), above)) return nullptr;
    for (const auto& part : functions.OverlapObjects(above, SAME_WALL, layers, false, TRIGGERS)) {
      auto* area = part->gameObject->GetComponent<BuildingArea>();
      if (Fits(preview, area) && area->entity && area->entity != &preview && area->entity->IsCreator(builder) &&
          Distance(area->transform->Position(), above) < SAME_WALL &&
          !IsTaken(area->transform->Position(), preview, functions))
        return Carrying(area, preview, functions);
    }
  }
  return nullptr;
}

BuildingArea* OrAbove(BuildingArea* socket, const BuildingEntity& preview, PhysicFunctions& functions) {
  if (!socket->snapBuildingObject || !IsTaken(socket->transform->Position(), preview, functions))
    return Carrying(socket, preview, functions);
  BuildingArea* above = FindAbove(socket->transform->Position(), preview, functions);
  return above ? above : socket;
}

// ---------------------------------------------------------------- turned

// Beside one of its kind, what is built goes on as that one does; before or behind it, it faces it. So two roofs make a
// gable and four a longer one, without turning them by hand. In degrees, from how the socket is turned.
static std::optional<float> TurnLikeNeighbour(const BuildingArea& socket, const BuildingEntity& preview,
                                              PhysicFunctions& functions) {
  constexpr float SIDE = 3.1f, LEVEL = 0.1f;  // metres: of what fits the grid, and a little more; as high as the other
  const Vector3 place = socket.transform->Position();
  for (const BuildingEntity* other : functions.FindGameEntitiesInDistance<BuildingEntity>(
           place, SIDE, GameInstance::Singleton()->GetBuildLayerMask())) {
    const Vector3 way = other->Position() - place;
    if (other == &preview || other->EntityId() != preview.EntityId() || std::abs(way.y) > LEVEL ||
        way.Magnitude() > SIDE || way.Magnitude() < LEVEL)
      continue;
    const bool isBeside = std::abs(Dot(way, other->Rotation() * Vector3::Right())) > SIDE / 2;
    return other->Rotation().EulerAngles().y - socket.transform->Rotation().EulerAngles().y + (isBeside ? 0 : 180);
  }
  return std::nullopt;
}

// The first roof of a house leans so that the next ones can go on with it: its ridge lies along the house, and where
// that is two rooms wide, over its middle. Else they would meet in a valley.
static std::optional<float> TurnLikeHouse(const BuildingArea& socket, const BuildingEntity& preview,
                                          PhysicFunctions& functions) {
  constexpr float ROOM = 3, SAME_PLACE = 0.3f;  // metres
  constexpr int MAX_ROOMS = 8;                  // rooms
  const auto isRoom = [&](const Vector3& place) {
    return std::ranges::any_of(
        functions.OverlapObjects(place, SAME_PLACE, GameInstance::Singleton()->GetBuildLayerMask(), false, TRIGGERS),
        [&](const auto& part) { return Fits(preview, part->gameObject->template GetComponent<BuildingArea>()); });
  };
  const auto roomsThatWay = [&](float turned) {  // where its high side would be
    const Vector3 way = socket.transform->Rotation() * Quaternion::Euler(0, turned, 0) * Vector3{0, 0, -ROOM};
    int rooms = 0;
    while (rooms < MAX_ROOMS && isRoom(socket.transform->Position() + way * static_cast<float>(rooms + 1))) ++rooms;
    return rooms;
  };
  const int back = roomsThatWay(0), front = roomsThatWay(180), left = roomsThatWay(90), right = roomsThatWay(270);
  if (back + front + left + right == 0) return std::nullopt;
  if (back + front <= left + right) return back >= front ? 0 : 180;
  return left >= right ? 90 : 270;
}

std::optional<float> FindTurn(const BuildingArea& socket, const BuildingEntity& preview, PhysicFunctions& functions) {
  const std::optional<float> turn = TurnLikeNeighbour(socket, preview, functions);
  return turn || preview.canBuildOnAnySurface ? turn : TurnLikeHouse(socket, preview, functions);
}

}  // namespace Kalvora::BuildingSockets
