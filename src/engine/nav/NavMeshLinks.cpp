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
      : solids_(solids), open_(open), settings_(settings), blocks_(blocks) {}

  // The one with the least difference in height. None where the mesh leads over the edge and the ground is level.
  std::optional<NavLink> Find(const Vector3& a, const Vector3& b, const Vector3& outwards) const {
    std::optional<NavLink> best;
    bool isOpen = false;
    const float cell = solids_.cs, length = Distance(a, b);
    for (float along = cell / 2; along < length; along += cell) {
      const Vector3 edge = Lerp(a, b, along / length);
      const std::optional<Vector3> here = FindInside(edge, -outwards);
      const std::optional<Vector3> there = here ? FindOutside(edge, outwards, here->y) : std::nullopt;
      if (!there) continue;
      const float drop = here->y - there->y;
      isOpen |= drop <= settings_.climb && (*here - *there).Horizontal().Magnitude() < 1.5f * cell;
      if (drop <= settings_.drop && (!best || drop < best->from.y - best->to.y) && !IsBarred(*here, *there, edge.y))
        best = {*here, *there, drop > settings_.jump};
    }
    if (best && isOpen && best->from.y - best->to.y <= settings_.climb) return std::nullopt;
    // A link belongs to the tile where it begins; from there, not all of it may be seen.
    if (best && !best->isOneWay && !IsInTile(best->from)) std::swap(best->from, best->to);
    return best;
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
    for (const rcSpan* span = solids_.spans[x + z * solids_.width]; span; span = span->next) {
      const auto bottom = static_cast<int>(span->smin), top = static_cast<int>(span->smax);
      if (top <= step) floor = top;
      else if (bottom < head) return {};
    }
    Column found{true, false, solids_.bmin[1] + static_cast<float>(floor) * solids_.ch};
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
    float height = edge.y;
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

  // By a wall, or what else isn't among the solids; also where it would be grazed.
  bool IsBarred(const Vector3& from, const Vector3& to, float edge) const {
    constexpr float KNEE = 0.5f, BODY = 0.35f;  // metres; half a body's width
    const float height = std::max(from.y, edge) + KNEE;
    const Vector3 start{from.x, height, from.z}, end{to.x, height, to.z}, ahead = (end - start).Normalized();
    const auto meets = [&](const NavBlock& block,
                           float margin) {  // from both ends: a ray doesn't meet what it begins in
      const Vector3 half = block.size * 0.5f + Vector3{margin, 0, margin};
      const Shape box = Shape::Box(block.center, half, Quaternion::Euler(0, block.yaw, 0));
      ShapeHit hit;
      return Raycast(box, {start, ahead}, Distance(start, end), hit) ||
             Raycast(box, {end, -ahead}, Distance(start, end), hit);
    };
    return std::ranges::any_of(blocks_, [&](const NavBlock* block) {
      return block->ground.empty() && (meets(*block, 0) || meets(*block, BODY));
    });
  }

  const rcHeightfield& solids_;
  const rcCompactHeightfield& open_;
  const NavMeshSettings& settings_;
  std::span<const NavBlock* const> blocks_;
};

}  // namespace

std::vector<NavLink> FindNavLinks(const rcHeightfield& solids, const rcCompactHeightfield& open,
                                  const NavMeshSettings& settings, std::span<const NavBlock* const> blocks) {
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
      if (const auto link = search.Find(a, b, outwards)) found.push_back(*link);
    }
  }
  return found;
}

}  // namespace engine
