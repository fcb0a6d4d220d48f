// Where feet can go, found by trying step after step, as a player with keys would: what ways over the navigation mesh
// are compared with.
//
//   const Footing ground({.start = lawn, .middle = house, .turned = 30});
//   const int there = ground.Nearest(room);
//   if (ground.FindWay(here, there).empty()) ...
#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <vector>

#include "engine/physics/CapsuleMover.h"

class Footing {
 public:
  struct Area {
    engine::Vector3 start, middle;
    float turned = 0;  // degrees; steps go along the walls
    float reach = 14;  // metres from the middle to each side
  };
  explicit Footing(const Area& area);

  static constexpr float STEP = 0.5f;  // metres from one place to the next
  struct Place {
    engine::Vector3 point;
    std::array<int, 4> next{-1, -1, -1, -1};  // the places that one step leads to
    std::vector<int> hops;                    // and those that take a hop, up or down
    bool isOnFoot = true;                     // there is a way from the start without any
    bool IsRoomy() const { return std::ranges::count(next, -1) == 0; }
  };
  std::vector<Place> places;  // first all that feet reach from the start, then those that take a hop
  int Nearest(const engine::Vector3& point) const;
  // Along the grid, both ends included; empty where none leads there.
  std::vector<engine::Vector3> FindWay(int from, int to, bool mayHop = false) const;

 private:
  using Cell = std::pair<int, int>;
  Cell Beside(int place, size_t side) const;
  std::optional<engine::Vector3> Walk(const engine::Vector3& from, const engine::Vector3& way);
  std::optional<engine::Vector3> Hop(const engine::Vector3& from, const engine::Vector3& way);
  int Find(const Cell& cell, float height) const;
  int Add(const Cell& cell, const engine::Vector3& point);
  void WalkOn(size_t first);  // from this place and all that come later
  void HopOn();

  Area area_;
  std::vector<Cell> cells_;  // of the places
  std::multimap<Cell, int> placesOf_;
  engine::CapsuleMover* feet_ = nullptr;
};
