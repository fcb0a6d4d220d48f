#include "presentation/control/Way.h"

#include <algorithm>

#include "core/GameplayUtils.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

static double Now() { return engine::App::Current().time.time; }  // it stops with the program

Vector3 Way::NearestTo(const Vector3& place, const Vector3& from) {
  constexpr float MAX_DISTANCE = 40;  // metres from a place that isn't walkable
  constexpr float SAME_PLACE = 1;
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (IsFlatWorld() || !mesh.FindNearest(place, MAX_DISTANCE, ground) || !mesh.FindPathTowards(from, ground, corners))
    return place;
  return Distance(corners.back(), place) < SAME_PLACE ? place : corners.back();
}

// Where the way comes near enough.
static Vector3 FindStop(const Vector3& from, const Vector3& goal, float reach, bool mayDrop) {
  constexpr float HOP = 1.4f;  // metres, that it can also jump up again
  engine::NavMesh& mesh = engine::NavMesh::Current();
  std::vector<Vector3> way;
  if (!mesh.FindPathTowards(from, goal, way)) return goal;
  const auto edge = std::ranges::adjacent_find(way, [&](const Vector3& corner, const Vector3& next) {
    return corner.y - next.y > HOP && mesh.IsLeap(corner, next);
  });
  if (!mayDrop && edge != way.end()) return *edge;
  float left = reach - Distance(way.back(), goal);
  for (size_t last = way.size() - 1; left > 0 && last > 0; --last) {
    if (mesh.IsLeap(way[last - 1], way[last])) return way[last];
    const float length = Distance(way[last - 1], way[last]);
    if (length > left) return MoveTowards(way[last], way[last - 1], left);
    left -= length;
  }
  return way.back();  // it may be near already, but not near enough for its weapon
}

void Way::Lead(BaseCharacterEntity& walker, const BaseGameEntity& goal, const Span& span, bool mayDrop) {
  const Vector3 here = walker.MovementTransform().Position();
  const float reach = span.metres - walker.StoppingDistance();
  const float height = span.from.y - span.to.y;
  const float overGround = reach > std::abs(height) ? std::sqrt(reach * reach - height * height) : 0;
  // In the flat world the height of a hand counts as distance. Behind a wall, the goal itself is gone to: what is near
  // enough to it may lie on this side.
  const auto stopInPlane = [&] {
    const bool isHidden = IsWallBetween(span.from, span.to, {goal.gameObject, goal.Carrier().gameObject});
    return span.to - (span.to - span.from).Normalized() * (isHidden ? 0 : reach) - (span.from - here);
  };
  const Vector3 stop = IsFlatWorld() ? stopInPlane() : FindStop(here, goal.transform->Position(), overGround, mayDrop);
  if (Distance(stop, here) <= MIN_STEP || (sentTo_ && Distance(stop, *sentTo_) <= MIN_STEP)) return;
  sentTo_ = stop;
  walker.PointClickMovement(stop);
}

void Way::Watch(const Vector3& here, bool isWalking) {
  constexpr float MIN_PROGRESS = 0.3f;  // metres
  Vector3 progress = here - cameTo_;
  if (!IsFlatWorld()) progress.y = 0;  // jumping on the spot is none
  if (isWalking && progress.Magnitude() <= MIN_PROGRESS) return;
  cameTo_ = here;
  cameThereAt_ = Now();
}
double Way::SecondsWithoutProgress() const { return Now() - cameThereAt_; }

bool Way::EndsAt(const Vector3& here) {
  constexpr float SAME_PLACE = 0.1f;  // metres
  if (IsStuck()) end_ = here;
  else if (end_ && Distance(here, *end_) > SAME_PLACE) end_.reset();
  return end_.has_value();
}

}  // namespace Kalvora
