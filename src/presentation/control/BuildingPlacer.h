// Finds where a building part goes while a player holds it, and holds its preview.
//
// A controller says where its player looks, by a pointer, a crosshair, or ahead of the hero, since fingers don't point.
// The preview then has what it stands on there: a socket of the player's house (`buildingArea`) or the ground. Whether
// it may stand there, the preview says itself (BuildingEntity::PlacementError).
//
// Two questions tell apart what is held:
//
//                 canBuildOnAnySurface   needs a socket
//   IsWide        floor, stairs          roof
//   isn't         furniture              wall, window, door
//
// FindAmong has the cases in the order in which they count; BuildingPlacer_Sockets.cpp chooses among the sockets.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class Camera;
struct Bounds;
struct PhysicsHit;
struct Ray;
}  // namespace engine

namespace Kalvora {

class BuildingArea;
class PhysicFunctions;

class BuildingPlacer : public Described<BuildingPlacer, Component> {
 public:
  BuildingPlacer();
  ~BuildingPlacer() override;
  static void Describe(ClassBuilder<BuildingPlacer>&) {}

  BuildingEntity* Preview() const { return preview_; }
  BuildingEntity& Hold(const BuildingEntity& prefab, BasePlayerCharacterEntity& builder);
  void Drop();

  // ---- where the player looks; each returns where the part goes, and none where nothing fits or nothing is in reach
  std::optional<Vector3> FindAtPointer(const engine::Camera& camera, const Vector2& pointer);
  std::optional<Vector3> FindAhead(const engine::Camera& camera, const Vector2& axes);  // of the hero, as seen by it
  // What lies out of reach means the nearest place in reach. Hits that aren't meant, as those behind the hero, don't
  // count.
  using IsMeant = std::function<bool(const engine::PhysicsHit&)>;
  Vector3 FindAtCrosshair(const engine::Ray& sight, float distance, const IsMeant& isMeant = {});

  bool LiesInAnother();  // as in the floor that has just been built; on a slope the two needn't touch

 protected:
  void OnDestroy() override { Drop(); }

 private:
  using Hits = std::span<const engine::PhysicsHit>;
  // What counts of a ray's hits, the nearest first. With a line of sight, a part that needs a socket and has hit none
  // goes to the free one nearest to that line.
  std::optional<Vector3> Find(Hits hits, const IsMeant& isMeant, const engine::Ray* sight);
  std::optional<Vector3> FindBelow(Vector3 point, const IsMeant& isMeant = {}, const engine::Ray* sight = nullptr);
  struct Met {
    bool isTaken = false;  // by another of its kind
    bool isHouse = false;  // a building of the player's
  };
  std::optional<Vector3> FindAmong(Hits hits, const IsMeant& isMeant, Met& met);

  // ---- the ground
  engine::Bounds Bounds() const;  // of the preview, from where it stands, before it is turned
  bool IsWide() const;            // as a floor or stairs, not as furniture
  std::optional<Vector3> TopOf(const engine::PhysicsHit& hit);
  std::optional<float> LandAt(const Vector3& place);  // how high it is there, under whatever stands on it
  Vector3 LiftedOutOfSlope(Vector3 place);
  Vector3 BeforeWalls(const Vector3& from, const Vector3& to);  // the end of the way, with room for the preview

  // ---- sockets of the player's house: BuildingPlacer_Sockets.cpp
  Vector3 Take(BuildingArea& socket);
  bool Fits(const BuildingArea* socket) const;
  std::vector<BuildingArea*> FindSockets(const Vector3& place, float radius);
  BuildingArea* SocketOf(const engine::PhysicsHit& wall);
  BuildingArea* FindFree(const engine::Ray& sight, bool isHouse);
  BuildingArea* FindAbove(const Vector3& taken);
  BuildingArea& OrAbove(BuildingArea& socket);
  BuildingArea& CarrierOf(BuildingArea& socket);
  bool IsTaken(const Vector3& place);
  bool ReachesIntoAnother(const Vector3& place);
  bool IsBuilderIn(const BuildingArea& socket) const;
  bool HasWalls(const Vector3& floor);
  bool IsInTheAir(const BuildingArea& socket);
  bool IsStairwell(const BuildingArea& socket);
  bool IsHidden(const Vector3& place, const engine::Ray& sight);
  bool IsLookedPast(const BuildingArea& socket, Hits behind) const;
  bool IsOtherMeant(bool isTaken, const std::optional<Vector3>& place);
  void Turn(BuildingArea& socket);
  std::optional<float> TurnLikeNeighbour(const BuildingArea& socket);
  std::optional<float> TurnLikeHouse(const BuildingArea& socket);
  float TurnUpwards(const BuildingArea& socket) const;

  Ref<BuildingEntity> preview_;
  std::unique_ptr<PhysicFunctions> sight_, around_;  // the hits along the look, and what is asked about each of them
  Ref<BuildingArea> turnedFor_;                      // the socket in which the preview was turned last
  bool isBeforeWall_ = false;                        // while it looks for the place before a wall
};

}  // namespace Kalvora
