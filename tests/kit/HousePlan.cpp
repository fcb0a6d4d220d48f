#include "tests/kit/HousePlan.h"

#include <cmath>
#include <map>
#include <set>

#include "tests/kit/Dice.h"

using engine::Vector3;

namespace {

struct Room {
  int x = 0, z = 0;
  auto operator<=>(const Room&) const = default;
};

// Clockwise, as floors have their sockets for walls.
constexpr struct Side {
  int x, z;
  float turned;
} SIDES[] = {{0, 1, 0}, {1, 0, 90}, {0, -1, 180}, {-1, 0, 270}};

constexpr float ROOM = HousePlan::ROOM;

class Architect {
 public:
  explicit Architect(int seed) : dice_(seed) {}

  std::vector<HousePart> Draw() {
    const int storeys = dice_.AnyOf(std::array{1, 2, 2, 3});
    int width = dice_.Any(1, 3), depth = dice_.Any(1, 3);
    if (storeys > 1 && width * depth == 1) ++(dice_.OneIn(2) ? width : depth);
    for (int storey = 0; storey < storeys; ++storey) {
      Storey& here = storeys_.emplace_back();
      if (storey == 0) LayGround(width, depth);
      else LayUpperFloor(storey);
      if (here.floors.empty()) break;
    }
    for (int storey = 0; storey < static_cast<int>(storeys_.size()); ++storey) {
      Wall(storey);
      Furnish(storey);
    }
    Cover(static_cast<int>(storeys_.size()));
    if (storeys_.size() > 1 && Chance(20)) AddOuterStairs();
    return std::move(parts_);
  }

 private:
  struct Storey {
    std::map<Room, int> floors, wells;  // rooms with a floor, and those that stairs come up through; each with its part
    std::map<Room, Side> stairs;        // from here up, and to which side
  };
  static Vector3 PlaceOf(const Room& room, int storey) {
    return {ROOM * static_cast<float>(room.x), ROOM * static_cast<float>(storey), ROOM * static_cast<float>(room.z)};
  }
  static Room Beside(const Room& room, const Side& side) { return {room.x + side.x, room.z + side.z}; }
  static Side Opposite(const Side& side) { return {-side.x, -side.z, std::fmod(side.turned + 180, 360.0f)}; }
  int Add(HousePart part) {
    parts_.push_back(std::move(part));
    return static_cast<int>(parts_.size()) - 1;
  }
  bool Chance(int percent) { return dice_.Any(1, 100) <= percent; }

  void LayGround(int width, int depth) {
    Storey& ground = storeys_[0];
    for (int x = 0; x < width; ++x)
      for (int z = 0; z < depth; ++z) {
        const bool isCorner = (x == 0 || x == width - 1) && (z == 0 || z == depth - 1);
        if (isCorner && x + z > 0 && width * depth > 3 && Chance(15)) continue;
        ground.floors[{x, z}] = Add({"Floor", PlaceOf({x, z}, 0), 0, ground.floors.empty() ? -1 : 0});
      }
  }

  void LayUpperFloor(int storey) {
    Storey &below = storeys_[static_cast<size_t>(storey - 1)], &here = storeys_[static_cast<size_t>(storey)];
    std::vector<Room> rooms;
    for (const auto& [room, part] : below.floors) rooms.push_back(room);
    const int flights = rooms.size() > 4 && Chance(30) ? 2 : 1;
    for (int i = 0; i < flights; ++i) {
      Room room = dice_.AnyOf(rooms);
      Side side = dice_.AnyOf(SIDES);
      // Mostly they lead from a floor to a floor.
      const auto isFitting = [&] {
        return below.floors.contains(Beside(room, side)) && below.floors.contains(Beside(room, Opposite(side)));
      };
      for (int tries = 0; tries < 6 && !(isFitting() || (tries > 3 && below.floors.contains(Beside(room, side))));
           ++tries)
        room = dice_.AnyOf(rooms), side = dice_.AnyOf(SIDES);
      if (below.stairs.contains(room)) continue;
      below.stairs[room] = side;
      here.wells[room] = Add({"Stairs", PlaceOf(room, storey - 1), Opposite(side).turned, below.floors[room]});
    }
    for (const auto& [room, part] : below.floors)
      if (!here.wells.contains(room) && Chance(90)) here.floors[room] = Add({"Floor", PlaceOf(room, storey), 0, part});
    for (const auto& [room, stairs] : below.wells)  // above the stairs of the storey below
      if (Chance(60)) here.floors[room] = Add({"Floor", PlaceOf(room, storey), 0, stairs});
    for (const auto& [room, part] : std::map(here.floors))  // a balcony
      for (const Side& side : SIDES) {
        const Room beside = Beside(room, side);
        if (!here.floors.contains(beside) && !here.wells.contains(beside) && Chance(8))
          here.floors[beside] = Add({"Floor", PlaceOf(beside, storey), 0, part});
      }
  }

  // From the lawn to an upper floor.
  void AddOuterStairs() {
    std::vector<std::pair<Room, Side>> places;
    for (const auto& [room, part] : storeys_[1].floors)
      for (const Side& side : SIDES)
        if (const Room beside = Beside(room, side);
            !storeys_[0].floors.contains(beside) && !storeys_[1].floors.contains(beside))
          places.emplace_back(beside, Opposite(side));
    if (places.empty()) return;
    const auto [room, up] = dice_.AnyOf(places);
    Add({"Stairs", PlaceOf(room, 0), Opposite(up).turned, -1});
  }

  enum class Edge { Open, Wall, Window, Doorway };
  Edge Draw(int wall, int window, int doorway) {  // percent
    const int drawn = dice_.Any(1, 100);
    return drawn <= wall                      ? Edge::Wall
           : drawn <= wall + window           ? Edge::Window
           : drawn <= wall + window + doorway ? Edge::Doorway
                                              : Edge::Open;
  }
  // Whether stairs begin at this edge of the room.
  bool IsFoot(int storey, const Room& room, const Side& side) const {
    const auto& flights = storeys_[static_cast<size_t>(storey)].stairs;
    const auto up = flights.find(room);
    return up != flights.end() && up->second.x == -side.x && up->second.z == -side.z;
  }
  // What separates a room from what lies at that side of it.
  Edge DrawEdge(int storey, const Room& room, const Side& side) {
    const Storey& here = storeys_[static_cast<size_t>(storey)];
    const Room beside = Beside(room, side);
    const bool isInside = here.floors.contains(beside) || here.wells.contains(beside);
    if (here.wells.contains(room) || here.wells.contains(beside)) {
      if (!isInside) return Draw(50, 10, 0);
      const Room& well = here.wells.contains(room) ? room : beside;
      const Side up = storeys_[static_cast<size_t>(storey - 1)].stairs[well];
      const bool isExit = Beside(well, up) == (well == room ? beside : room);
      return isExit ? Draw(6, 0, 8) : Draw(35, 0, 0);
    }
    if (isInside || IsFoot(storey, room, side)) return Draw(6, 0, 12);
    if (storey == 0 && !std::exchange(hasEntrance_, true) && Chance(80)) return Edge::Open;
    return storey == 0 ? Draw(45, 15, 25) : Draw(45, 15, 5);
  }

  void Wall(int storey) {
    const Storey& here = storeys_[static_cast<size_t>(storey)];
    std::map<Room, int> rooms = here.floors;
    rooms.insert(here.wells.begin(), here.wells.end());
    std::set<std::pair<Room, Room>> done;
    for (const auto& [room, part] : rooms)
      for (const Side& side : SIDES) {
        const Room beside = Beside(room, side);
        if (!done.insert(std::minmax(room, beside)).second) continue;
        const Vector3 place = PlaceOf(room, storey) +
                              Vector3{ROOM / 2 * static_cast<float>(side.x), 0, ROOM / 2 * static_cast<float>(side.z)};
        const Edge edge = DrawEdge(storey, room, side);
        if (edge == Edge::Open) continue;
        const char* name = edge == Edge::Wall ? "Wall" : edge == Edge::Window ? "Window" : "Doorway";
        const int wall = Add({name, place, side.turned, part});
        if (edge != Edge::Doorway || Chance(50)) continue;
        const Vector3 hinge = engine::Quaternion::Euler(0, side.turned, 0) * Vector3{0.54f, 0, 0};
        Add({"Door", place + hinge, side.turned, wall, Chance(65)});
      }
  }

  void Furnish(int storey) {
    const Storey& here = storeys_[static_cast<size_t>(storey)];
    for (const auto& [room, part] : here.floors) {
      if (here.stairs.contains(room) || !Chance(25)) continue;
      const Vector3 corner{0.9f * static_cast<float>(dice_.Any(-1, 1)), 0, 0.9f * static_cast<float>(dice_.Any(-1, 1))};
      Add({Chance(50) ? "Chest" : "Workbench", PlaceOf(room, storey) + corner,
           90.0f * static_cast<float>(dice_.Any(0, 3)), part});
    }
  }

  void Cover(int storeys) {
    const Storey& top = storeys_.back();
    const int roof = dice_.Any(0, 3);  // none, a flat one, two real ones
    for (const auto& rooms : {top.floors, top.wells})
      for (const auto& [room, part] : rooms)
        if (roof > 0)
          Add({roof == 1 ? "Floor" : "Roof", PlaceOf(room, storeys), 180.0f * static_cast<float>(dice_.Any(0, 1)),
               part});
  }

  Dice dice_;
  std::vector<Storey> storeys_;
  std::vector<HousePart> parts_;
  bool hasEntrance_ = false;
};

}  // namespace

// One of five has a neighbour, with stairs of its own and an alley between the two.
HousePlan::HousePlan(int seed) : parts(Architect(seed).Draw()) {
  constexpr int OTHERS = 100'000;
  Dice dice(seed + 1);
  if (!dice.OneIn(5)) return;
  const auto first = static_cast<int>(parts.size());
  float end = 0;
  for (const HousePart& part : parts) end = std::max(end, part.place.x + ROOM / 2);
  const Vector3 aside{end + ROOM / 2 + 0.5f * static_cast<float>(dice.Any(2, 6)), 0, 0};
  for (HousePart part : Architect(seed + OTHERS).Draw()) {
    part.place += aside;
    if (part.on >= 0) part.on += first;
    parts.push_back(std::move(part));
  }
}

std::vector<Vector3> HousePlan::GroundFloor() const {
  std::vector<Vector3> rooms;
  for (const HousePart& part : parts)
    if (part.name == "Floor" && part.place.y == 0) rooms.push_back(part.place);
  return rooms;
}
