#include "tests/kit/Footing.h"

#include <cmath>
#include <queue>

#include "engine/object/GameObject.h"
#include "engine/physics/Physics.h"

using engine::Ref, engine::Vector3;

constexpr std::pair<int, int> SIDES[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

Footing::Footing(const Area& area) : area_(area) {
  engine::GameObject& object = engine::CreateObject("Feet");
  feet_ = &object.AddComponent<engine::CapsuleMover>();
  feet_->SetSize(0.35f, 1.8f, {0, 0.9f, 0});
  feet_->Capsule().isPasserby = true;
  const Vector3 way = engine::Quaternion::Euler(0, -area.turned, 0) * (area.start - area.middle);
  Add({engine::RoundToInt(way.x / STEP), engine::RoundToInt(way.z / STEP)}, area.start);
  WalkOn(0);
  const size_t onFoot = places.size();
  HopOn();
  for (size_t i = onFoot; i < places.size(); ++i) places[i].isOnFoot = false;
  engine::DestroyNow(object);
}

Footing::Cell Footing::Beside(int place, size_t side) const {
  const auto& [x, z] = cells_[static_cast<size_t>(place)];
  return {x + SIDES[side].first, z + SIDES[side].second};
}

int Footing::Add(const Cell& cell, const Vector3& point) {
  const auto number = static_cast<int>(places.size());
  places.push_back({.point = point});
  cells_.push_back(cell);
  placesOf_.emplace(cell, number);
  return number;
}
int Footing::Find(const Cell& cell, float height) const {
  constexpr float SAME = 0.6f;  // metres
  const auto [first, last] = placesOf_.equal_range(cell);
  for (auto each = first; each != last; ++each)
    if (std::abs(places[static_cast<size_t>(each->second)].point.y - height) < SAME) return each->second;
  return -1;
}

// Whether it stands there, not on the very edge of something, and needn't squeeze in or stoop.
static bool Stands(const engine::CapsuleMover& feet) {
  constexpr float DEPTH = 0.4f, ROOM = 0.45f, KNEE = 0.5f, HEAD = 1.8f;  // metres
  constexpr engine::QueryFilter SOLID{.triggers = engine::QueryTriggers::Ignore};
  const Vector3 here = feet.transform->Position();
  engine::PhysicsHit ground;
  if (!feet.IsGrounded() || feet.IsSliding() ||
      !engine::Physics3D().Raycast(here + Vector3{0, DEPTH, 0}, Vector3::Down(), 2 * DEPTH, ground, SOLID))
    return false;
  Ref<engine::Collider> around[8];
  const engine::Shape body =
      engine::Shape::Capsule(here + Vector3{0, KNEE + ROOM, 0}, here + Vector3{0, HEAD - ROOM, 0}, ROOM);
  return std::ranges::all_of(std::span(around, engine::Physics3D().Overlap(body, around, SOLID)), [](const auto& each) {
    const auto* other = engine::Cast<engine::CapsuleCollider>(each.Get());
    return other && other->isPasserby;
  });
}

// None when something is in the way, or it ends in a fall.
std::optional<Vector3> Footing::Walk(const Vector3& from, const Vector3& way) {
  constexpr int MOVES = 4;
  constexpr float NEAR = 0.12f;
  feet_->SetPosition(from);
  const Vector3 stride = way / MOVES;
  for (int i = 0; i < MOVES; ++i) {
    feet_->Move(stride - Vector3{0, 1.2f * stride.Magnitude(), 0});
    if (!feet_->IsGrounded() || feet_->IsSliding()) return std::nullopt;
  }
  const Vector3 here = feet_->transform->Position();
  return Stands(*feet_) && (from + way - here).Horizontal().Magnitude() < NEAR ? std::optional(here) : std::nullopt;
}

// Two steps far, onto a table or down from it.
std::optional<Vector3> Footing::Hop(const Vector3& from, const Vector3& way) {
  constexpr float RISE = 1.25f, STEP_HEIGHT = 0.3f, NEAR = 0.12f;
  feet_->SetPosition(from);
  feet_->Move({0, RISE, 0});
  feet_->Move(way * 2);
  feet_->Move({0, -2 * RISE, 0});
  const Vector3 here = feet_->transform->Position();
  const bool isThere = Stands(*feet_) && std::abs(here.y - from.y) > STEP_HEIGHT &&
                       (from + way * 2 - here).Horizontal().Magnitude() < NEAR;
  return isThere ? std::optional(here) : std::nullopt;
}

void Footing::WalkOn(size_t first) {
  const engine::Quaternion turn = engine::Quaternion::Euler(0, area_.turned, 0);
  const int last = engine::RoundToInt(area_.reach / STEP);
  for (size_t i = first; i < places.size(); ++i)
    for (size_t side = 0; side < std::size(SIDES); ++side) {
      const Cell cell = Beside(static_cast<int>(i), side);
      if (std::abs(cell.first) > last || std::abs(cell.second) > last) continue;
      const Vector3 wanted =
          area_.middle + turn * (Vector3{static_cast<float>(cell.first), 0, static_cast<float>(cell.second)} * STEP);
      const Vector3 from = places[i].point;
      const auto end = Walk(from, (wanted - from).Horizontal());
      if (!end) continue;
      const int known = Find(cell, end->y);
      places[i].next[side] = known >= 0 ? known : Add(cell, *end);
    }
}

void Footing::HopOn() {
  const engine::Quaternion turn = engine::Quaternion::Euler(0, area_.turned, 0);
  const int last = engine::RoundToInt(area_.reach / STEP);
  for (size_t i = 0; i < places.size(); ++i)
    for (size_t side = 0; side < std::size(SIDES); ++side) {
      const auto [x, z] = SIDES[side];
      const Cell cell{cells_[i].first + 2 * x, cells_[i].second + 2 * z};
      if (places[i].next[side] >= 0 || std::abs(cell.first) > last || std::abs(cell.second) > last) continue;
      const auto end = Hop(places[i].point, turn * (Vector3{static_cast<float>(x), 0, static_cast<float>(z)} * STEP));
      if (!end) continue;
      int known = Find(cell, end->y);
      if (known < 0) {
        known = Add(cell, *end);
        WalkOn(static_cast<size_t>(known));
      }
      places[i].hops.push_back(known);
    }
}

int Footing::Nearest(const Vector3& point) const {
  const auto nearest =
      std::ranges::min_element(places, {}, [&](const Place& place) { return Distance(place.point, point); });
  return static_cast<int>(nearest - places.begin());
}

std::vector<Vector3> Footing::FindWay(int from, int to, bool mayHop) const {
  std::vector<int> before(places.size(), -1);
  std::queue<int> next;
  before[static_cast<size_t>(from)] = from;
  for (next.push(from); !next.empty() && before[static_cast<size_t>(to)] < 0; next.pop()) {
    const auto reach = [&](int place) {
      if (place < 0 || before[static_cast<size_t>(place)] >= 0) return;
      before[static_cast<size_t>(place)] = next.front();
      next.push(place);
    };
    const Place& here = places[static_cast<size_t>(next.front())];
    std::ranges::for_each(here.next, reach);
    if (mayHop) std::ranges::for_each(here.hops, reach);
  }
  if (before[static_cast<size_t>(to)] < 0) return {};
  std::vector<Vector3> way;
  for (int place = to; way.empty() || place != from; place = before[static_cast<size_t>(place)])
    way.push_back(places[static_cast<size_t>(place)].point);
  way.push_back(places[static_cast<size_t>(from)].point);
  std::ranges::reverse(way);
  return way;
}
