// A house as players build them, drawn from a seed: floors, walls, doorways, stairs and roofs on a grid of rooms. It
// leaves out nothing odd that the rules of building allow: stairs that end before a wall, floors without a way up,
// doors that are shut. House.h builds it.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"

struct HousePart {
  std::string name;       // of its template
  engine::Vector3 place;  // the first room lies around the origin
  float turned = 0;       // degrees
  int on = -1;            // the part that carries it; below 0: the ground
  bool isOpen = false;    // a door
};

struct HousePlan {
  static constexpr float ROOM = 3;  // metres wide and high

  explicit HousePlan(int seed);
  std::vector<engine::Vector3> GroundFloor() const;  // the middles of its rooms

  std::vector<HousePart> parts;
};
