/*
 * Lays out a grid and does the longer geometry of boxes and lines. A grid is checked before its
 * columns and rows are counted. Project gives the stretch that a shape takes up along an axis, and
 * boxes and lines are certain of no contact when two such stretches leave a gap. Walk lists the
 * cells that a line passes through, for its Supercover.
 */
#include "net/grid/GridShapes.h"

#include <limits>
#include <stdexcept>

namespace Varnel {

IGridDimensions2D::IGridDimensions2D(const Vector2& topLeft, float width, float height, const Vector2& cellSize)
    : topLeft_(topLeft), cellSize_(cellSize), width_(width), height_(height) {
  const auto check = [](bool holds, const char* message) {
    if (!holds) throw std::invalid_argument(message);
  };
  // NaN fails these comparisons too, so it is refused along with 0 and negative sizes. All checks
  // come before the divisions and casts below, which need finite sizes above 0.
  check(width > 0 && height > 0, "Width and height must be greater than zero");
  check(cellSize.x > 0 && cellSize.y > 0, "Cell width and height must be greater than zero");
  check(std::isfinite(width) && std::isfinite(height), "Width and height must can't be infinite");
  check(std::isfinite(cellSize.x) && std::isfinite(cellSize.y), "Cell size can't be infinte");
  columns_ = static_cast<int>(std::ceil(width / cellSize.x));
  rows_ = static_cast<int>(std::ceil(height / cellSize.y));
}

void AABB::Project(const Vector2& normal, float& min, float& max) const {
  const auto [least, most] =
      std::minmax({Utility::Dot(normal, topLeft.x, topLeft.y), Utility::Dot(normal, bottomRight.x, topLeft.y),
                   Utility::Dot(normal, bottomRight.x, bottomRight.y), Utility::Dot(normal, topLeft.x, bottomRight.y)});
  min = least, max = most;
}

float Line::DistanceSquared(const Vector2& position) const {
  const float square = Utility::DistanceSquared(v, w);
  // Both ends lie in one place: measured as a point, since the division below would be by 0.
  if (square <= 0) return Utility::DistanceSquared(position, v);
  const float along = Utility::Dot(position - v, w.x - v.x, w.y - v.y) / square;
  return Utility::DistanceSquared(position, v + (w - v) * std::clamp(along, 0.0f, 1.0f));
}

void Line::Project(const Vector2& normal, float& min, float& max) const {
  const float atV = Utility::Dot(normal, v.x, v.y), atW = Utility::Dot(normal, w.x, w.y);
  min = std::min(atV, atW), max = std::max(atV, atW);
}

Vector2 Line::Normal() const { return Vector2{-(w.y - v.y), w.x - v.x}.Normalized(); }

// Which side of the cell it leaves next, the error tells: above 0, the one across y. Through a corner it goes in x
// first.
std::vector<Cell> Line::Walk(const IGridDimensions2D& grid) const {
  constexpr float never = std::numeric_limits<float>::infinity();
  const Vector2 from = grid.ToGrid(v), to = grid.ToGrid(w);
  const float deltaX = std::abs(to.x - from.x), deltaY = std::abs(to.y - from.y);
  int64_t steps = 1;
  struct Way {
    int64_t at = 0, direction = 0;
    float toEdge = 0;  // of the first cell
  };
  const auto way = [&](float start, float end) {
    const int64_t first = engine::FloorToInt(static_cast<double>(start)),
                  last = engine::FloorToInt(static_cast<double>(end));
    const float into = start - std::floor(start);
    steps += std::abs(last - first);
    return end > start ? Way{first, 1, 1 - into} : Way{first, -1, into};
  };
  Way x = way(from.x, to.x), y = way(from.y, to.y);
  // From (0.5, 0.5) to (2.5, 1.5) the error begins at 0.5 * 1 - 0.5 * 2 = -0.5, and 4 steps visit
  // (0, 0), (1, 0), (1, 1) and (2, 1). A line that stays at one x begins at infinity and moves in
  // y only; one that stays at one y begins at minus infinity and moves in x only.
  float error = deltaX > 0 ? x.toEdge * deltaY : never;
  error -= deltaY > 0 ? y.toEdge * deltaX : never;

  std::vector<Cell> cells;
  for (; steps > 0; --steps) {
    // Cells outside are walked through but not listed, as the line may still enter the grid.
    if (x.at >= 0 && x.at < grid.Columns() && y.at >= 0 && y.at < grid.Rows())
      cells.push_back({static_cast<int>(x.at), static_cast<int>(y.at)});
    if (error > 0) y.at += y.direction, error -= deltaX;
    else x.at += x.direction, error += deltaY;
  }
  return cells;
}

}  // namespace Varnel
