// A house of the starter game with all that players put into it, as the records of its parts.
//
//   for (const BuildingSaveData& part : MakeHouse(place, 90, 3)) manager.CreateBuildingEntity(part, true);
#pragma once

#include "engine/base/Text.h"
#include "inventory/BuildingSaveData.h"

// Two by two floors around `middle` in each storey, stairs from one to the next, furniture and a roof. One enters from
// -z, or from where that is when it is turned.
inline std::vector<Kalvora::BuildingSaveData> MakeHouse(const engine::Vector3& middle, float turned, int storeys) {
  using engine::Vector3;
  constexpr float HALF = 1.5f, HEIGHT = 3;  // of a floor, of a storey; metres
  std::vector<Kalvora::BuildingSaveData> parts;
  const engine::Quaternion turn = engine::Quaternion::Euler(0, turned, 0);
  const auto add = [&](const char* part, const Vector3& place, float turnedInside = 0) {
    Kalvora::BuildingSaveData& made = parts.emplace_back();
    made.id = engine::Str(part, ' ', parts.size(), " at ", middle.x, ' ', middle.z);
    made.entityId = static_cast<int32_t>(engine::NameHash(engine::Str("entities/buildings/", part)));
    made.currentHp = 100;
    made.position = middle + turn * place;
    made.rotation = engine::Quaternion::Euler(0, turned + turnedInside, 0);
  };
  for (int storey = 0; storey < storeys; ++storey) {
    const float base = HEIGHT * static_cast<float>(storey);
    // Stairs stand in two corners by turns. Above them there is no floor.
    const Vector3 corners[] = {{HALF, base, -HALF}, {-HALF, base, HALF}};
    const Vector3 &stairs = corners[storey % 2], &shaft = corners[1 - storey % 2];
    for (const Vector3& place : {Vector3{-HALF, base, -HALF}, corners[0], corners[1], Vector3{HALF, base, HALF}})
      if (storey == 0 || place != shaft) add("Floor", place);
    if (storey + 1 < storeys) add("Stairs", stairs, storey % 2 == 0 ? 0 : 180);
    for (const float along : {-HALF, HALF}) {
      add(storey == 0 && along < 0 ? "Doorway" : "Window", {along, base, -2 * HALF}, 180);
      add("Wall", {along, base, 2 * HALF});
      add("Wall", {-2 * HALF, base, along}, 270);
      add("Wall", {2 * HALF, base, along}, 90);
    }
    add("Chest", {-2.6f, base, -1.6f}, 90);
    add("Workbench", {2.5f, base, 1.8f}, 90);
  }
  for (const float x : {-HALF, HALF})
    for (const float z : {-HALF, HALF}) add("Roof", {x, HEIGHT * static_cast<float>(storeys), z});
  return parts;
}
