#include "engine/nav/NavMeshLinks.h"

#include <recastnavigation/Recast.h>

#include <optional>

#include "engine/physics/Shape.h"

namespace engine {
namespace {

class EdgeSearch {
 public:
  EdgeSearch(const rcHeightfield& solids, const rcCompactHeightfield& open, const NavMeshSettings& settings,
             std::span<const NavBlock* const> blocks)
      : solids_(solids), open_(open), settings_(settings) {
    for (const NavBlock* block : blocks)
      if (block->ground.empty())
        bars_.push_back(Shape::Box(block->center, block->size * 0.5f, Quaternion::Euler(0, block->yaw, 0)));
  }

  // The one with the least difference in height. None where the mesh leads over the edge and the ground is level.
  std::optional<NavLink> Find(const Vector3& a, const Vector3& b, const Vector3& outwards) const {
    std::optional<NavLink> best;
    float least = settings_.drop;
    int open = 0;  // columns where one can walk over it; a single one is too narrow for the mesh
    const float cell = solids_.cs, length = Distance(a, b);
    for (float along = cell / 2; along < length; along += cell) {
      const Vector3 edge = Lerp(a, b, along / length);
      const std::optional<Vector3> here = FindInside(edge, -outwards);
      const std::optional<Vector3> there = here ? FindOutside(edge, outwards, here->y) : std::nullopt;
      if (!there) continue;
      const float height = std::abs(here->y - there->y);
      open += height <= settings_.climb && (*here - *there).Horizontal().Magnitude() < 1.5f * cell;
      if (height >= least) continue;
      NavLink link{*here, *there, HighestStep(*here, *there, edge.y) > settings_.jump};
      if (!link.isOneWay && !IsInTile(link.from)) std::swap(link.from, link.to);
      if (!IsInTile(link.from) || IsBarred(*here, *there, edge.y)) continue;  // it belongs to the tile where it begins
      best = link;
      least = height;
    }
    return open > 1 && least <= settings_.climb ? std::nullopt : best;
  }

 private:
  // Where walkers stand at this place when they come from that height; `isFree` is false when something is in the way.
  struct Column {
    bool isFree = false, isWalkable = false;
    float height = 0;
  };
  Column Look(const Vector3& place, float from) const {
    const int x = FloorToInt((place.x - solids_.bmin[0]) / solids_.cs),
              z = FloorToInt((place.z - solids_.bmin[2]) / solids_.cs);
    if (x < 0 || z < 0 || x >= solids_.width || z >= solids_.height) return {};
    const int step = CeilToInt((from + settings_.climb - solids_.bmin[1]) / solids_.ch),
              head = step + CeilToInt((settings_.height - settings_.climb) / solids_.ch);
    int floor = -1;
    bool isFree = true;
    for (const rcSpan* span = solids_.spans[x + z * solids_.width]; span; span = span->next) {
      const auto bottom = static_cast<int>(span->smin), top = static_cast<int>(span->smax);
      if (top <= step) floor = top;
      else isFree &= bottom >= head;
    }
    Column found{isFree, false, solids_.bmin[1] + static_cast<float>(floor) * solids_.ch};
    const rcCompactCell& cell = open_.cells[x + z * open_.width];
    for (unsigned i = cell.index; i < cell.index + cell.count; ++i)
      found.isWalkable |= open_.spans[i].y == floor && open_.areas[i] != RC_NULL_AREA;
    return found;
  }

  bool IsInTile(const Vector3& place) const {
    const float border = static_cast<float>(open_.borderSize) * open_.cs;
    return place.x >= open_.bmin[0] + border && place.x <= open_.bmax[0] - border &&
           place.z >= open_.bmin[2] + border && place.z <= open_.bmax[2] - border;
  }

  float Reach() const { return settings_.radius + 4 * solids_.cs; }  // walkable ground ends so far from an edge

  std::optional<Vector3> FindInside(const Vector3& edge, const Vector3& inwards) const {
    float height = edge.y + solids_.ch;  // which rounding up may add
    for (float away = solids_.cs / 2; away < Reach(); away += solids_.cs) {
      const Vector3 place = edge + inwards * away;
      const Column column = Look(place, height);
      if (!column.isFree || height - column.height > settings_.climb) return std::nullopt;
      height = column.height;  // it may be a slope
      if (column.isWalkable) return Vector3{place.x, column.height, place.z};
    }
    return std::nullopt;
  }
  // Beyond a gap that is wider than one between two houses, only lower ground counts.
  std::optional<Vector3> FindOutside(const Vector3& edge, const Vector3& outwards, float from) const {
    int gap = 0;  // in columns
    for (float away = solids_.cs / 2; away < Reach(); away += solids_.cs) {
      const Vector3 place = edge + outwards * away;
      const Column column = Look(place, from);
      if (!column.isFree) return std::nullopt;
      const bool isLower = from - column.height > settings_.climb;
      gap += isLower;
      if (column.isWalkable && (isLower ? away > settings_.radius + solids_.cs : gap <= 1))  // clear of the edge
        return Vector3{place.x, column.height, place.z};
    }
    return std::nullopt;
  }

  // What a body has to jump that climbs from one end to the other: less than all of it where slopes help.
  float HighestStep(const Vector3& above, const Vector3& below, float edge) const {
    constexpr float AHEAD = 0.6f;  // metres
    const Vector3 end = below.Horizontal();
    const auto height = [&](const Vector3& place) { return Look(place, std::max(above.y, edge)).height; };
    float highest = 0;
    for (Vector3 place = above.Horizontal(); place != end; place = MoveTowards(place, end, solids_.cs / 2))
      highest = std::max(highest, height(place) - height(MoveTowards(place, end, AHEAD)));
    return highest;
  }

  // By a wall, a lintel or what else isn't among the solids, anywhere between its knees and its head.
  bool IsBarred(const Vector3& from, const Vector3& to, float edge) const {
    constexpr float BODY = 0.35f, KNEE = 0.25f, HEAD = 1.5f;  // metres, of a hero; half its width
    constexpr float STEP = 0.1f, LEDGE = 0.2f;                // beyond which it has come down from it
    const Vector3 way = (to - from).Horizontal(), ahead = way.Normalized();
    const float length = way.Magnitude(), highest = std::max({from.y, to.y, edge});
    const auto passed = [&](float begin, float end, float bottom, float top) {
      const Vector3 middle = from.Horizontal() + ahead * ((begin + end) / 2) + Vector3{0, (bottom + top) / 2, 0};
      return Shape::Box(middle, {BODY, (top - bottom) / 2, (end - begin) / 2}, Quaternion::LookRotation(ahead));
    };
    const auto height = [&](float along) { return Look(from + ahead * along, highest).height; };
    const Shape all = passed(0, length, std::min(from.y, to.y) + KNEE, highest + HEAD);
    return std::ranges::any_of(bars_, [&](const Shape& bar) {
      if (!Overlap(all, bar)) return false;
      for (float at = 0; at < length; at += STEP) {
        const float feet = std::max(height(at - LEDGE), height(at + STEP + LEDGE));
        if (Overlap(passed(at, at + STEP, feet + KNEE, feet + HEAD), bar)) return true;
      }
      return false;
    });
  }

  const rcHeightfield& solids_;
  const rcCompactHeightfield& open_;
  const NavMeshSettings& settings_;
  std::vector<Shape> bars_;
};

}  // namespace

std::vector<NavLink> FindNavLinks(const rcHeightfield& solids, const rcCompactHeightfield& open,
                                  const NavMeshSettings& settings, std::span<const NavBlock* const> blocks) {
  constexpr float LONGEST = 3.1f;  // metres of an edge that one link is enough for
  const EdgeSearch search(solids, open, settings, blocks);
  std::vector<NavLink> found;
  for (const NavBlock* block : blocks) {
    const std::vector<Vector3>& corners = block->ground;
    const auto next = [](size_t i) { return i - i % 3 + (i + 1) % 3; };  // of the same triangle
    for (size_t i = 0; i < corners.size(); ++i) {
      const Vector3 &a = corners[i], &b = corners[next(i)], &inside = corners[next(next(i))];
      bool isBetweenTwo = false;  // triangles
      for (size_t k = 0; k < corners.size(); ++k) isBetweenTwo |= corners[k] == b && corners[next(k)] == a;
      if (isBetweenTwo) continue;
      const Vector3 outwards = -ProjectOnPlane(inside - a, (b - a).Normalized()).Horizontal().Normalized();
      const int parts = CeilToInt(Distance(a, b) / LONGEST);  // the side of stairs may border on two storeys
      for (int part = 0; part < parts; ++part) {
        const auto at = [&](int i) { return Lerp(a, b, static_cast<float>(i) / static_cast<float>(parts)); };
        if (const auto link = search.Find(at(part), at(part + 1), outwards)) found.push_back(*link);
      }
    }
  }
  return found;
}

}  // namespace engine
