#include <iostream>

#include "engine/nav/NavMesh.h"
#include "engine/physics/Physics.h"
#include "entities/BaseCharacterEntity.h"
#include "tests/play/HouseTrial.h"

using namespace Kalvora;
using engine::NavMesh, engine::PhysicsHit, engine::Str;

void HouseTrial::Count(const std::string& name, bool isThere, const Faults& faults, const std::string& details) {
  Tally& tally = tallies_[name];
  ++tally.all;
  tally.arrived += isThere;
  std::string text;
  for (const auto& [kind, detail] : faults) {
    ++tally.faults[kind];
    text += (text.empty() ? "" : ", ") + kind + " " + detail;
  }
  if (!text.empty()) std::cout << "  " << name << ": " << text << "; " << details << std::endl;
}

void HouseTrial::Report() const {
  for (const auto& [name, tally] : tallies_) {
    std::cout << name << ": " << tally.arrived << " of " << tally.all << " arrived";
    for (const auto& [kind, count] : tally.faults) std::cout << "; " << count << " " << kind;
    std::cout << std::endl;
  }
}

std::string HouseTrial::Text(const Vector3& point) {
  const auto round = [](float value) { return std::round(value * 100) / 100; };
  return Str("{", round(point.x), ", ", round(point.y), ", ", round(point.z), "}");
}

std::string HouseTrial::Corners(const std::vector<Vector3>& feet) {
  constexpr float CORNER = 20;  // degrees
  constexpr size_t MAX_STEPS = 6;
  std::string text;
  for (size_t i = 0, last = 0; i < feet.size(); ++i) {
    const bool isEnd = i == 0 || i + 1 == feet.size();
    if (!isEnd && i - last < MAX_STEPS &&
        Angle((feet[i] - feet[i - 1]).Horizontal(), (feet[i + 1] - feet[i]).Horizontal()) < CORNER)
      continue;
    text += " " + Text(feet[i]);
    last = i;
  }
  return text;
}

std::string HouseTrial::Mesh(GamePlayer& player, const Vector3& from, const Vector3& to) {
  return player.game.Run([&] {
    NavMesh& mesh = NavMesh::Current();
    std::vector<Vector3> corners;
    std::string text = mesh.FindPath(from, to, corners) ? "" : " none; towards:";
    if (corners.empty()) mesh.FindPathTowards(from, to, corners);
    for (size_t i = 0; i < corners.size(); ++i)
      text += (i > 0 && mesh.IsLeap(corners[i - 1], corners[i]) ? " LEAP " : " ") + Text(corners[i]);
    return text;
  });
}

// The mesh around a place and as high as it: o is connected with it, . isn't, and elsewhere there is none. Below that,
// how high the ground is, in tenths of a metre from there.
std::string HouseTrial::Map(GamePlayer& player, const Vector3& middle) {
  constexpr float CELL = 0.3f, HIGH = 0.8f, SAME = 0.05f;  // metres
  constexpr int HALF = 18;
  return player.game.Run([&] {
    std::string map = "around " + Text(middle) + "\n", heights;
    for (int z = HALF; z >= -HALF; --z) {
      for (int x = -HALF; x <= HALF; ++x) {
        const Vector3 place = middle + Vector3{static_cast<float>(x), 0, static_cast<float>(z)} * CELL;
        Vector3 ground;
        std::vector<Vector3> corners;
        const bool isOn =
            NavMesh::Current().FindNearest(place, HIGH, ground) && (ground - place).Horizontal().Magnitude() < SAME;
        map += !isOn ? ' ' : NavMesh::Current().FindPath(middle, ground, corners) ? 'o' : '.';
        const std::string height = isOn ? Str(engine::RoundToInt((ground.y - middle.y) * 10)) : "";
        heights += std::string(3 - std::min<size_t>(3, height.size()), ' ') + height;
      }
      map += '\n', heights += '\n';
    }
    return map + heights;
  });
}

std::string HouseTrial::Ground(GamePlayer& player, const Vector3& feet) {
  constexpr float KNEE = 0.3f;
  return player.game.Run([&] {
    PhysicsHit hits[16];
    const size_t count = engine::Physics3D().RaycastAll(feet + Vector3{0, KNEE, 0}, Vector3::Down(), 2 * KNEE, hits,
                                                        {.triggers = engine::QueryTriggers::Ignore});
    std::string names;
    for (const PhysicsHit& hit : std::span(hits, count)) {
      const auto* entity = hit.Object()->GetComponentInParent<BaseGameEntity>();
      if (!engine::Cast<BaseCharacterEntity>(entity)) names += (entity ? entity->gameObject : hit.Object())->name + " ";
    }
    return names;
  });
}
