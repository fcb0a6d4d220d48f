// Convex shapes on a plane that is cut into cells: what a grid holds (UniformGrid2D.h), and what it is asked with.
//
// Each says which cells it covers (its supercover), how far a place is from it, and when it is certain that another
// shape doesn't touch it. Two touch when neither is certain; touching edges touch. Nothing touches what isn't a number.
#pragma once

#include <algorithm>
#include <cmath>
#include <memory>
#include <variant>
#include <vector>

#include "engine/base/Math.h"

namespace Varnel {

using engine::Vector2;

struct Cell {
  int column = 0, row = 0;
  bool operator==(const Cell&) const = default;
};

// How a grid lies: cell (0, 0) begins at its top left, the corner with the smallest x and y.
class IGridDimensions2D {
 public:
  // Throws std::invalid_argument, with the reason, when that is no grid.
  IGridDimensions2D(const Vector2& topLeft, float width, float height, const Vector2& cellSize);

  const Vector2& TopLeft() const { return topLeft_; }
  float Width() const { return width_; }
  float Height() const { return height_; }
  const Vector2& CellSize() const { return cellSize_; }
  int Columns() const { return columns_; }
  int Rows() const { return rows_; }

  Vector2 ToGrid(const Vector2& position) const {  // in cells
    return {(position.x - topLeft_.x) / cellSize_.x, (position.y - topLeft_.y) / cellSize_.y};
  }

 private:
  Vector2 topLeft_, cellSize_;
  float width_, height_;
  int columns_, rows_;
};

namespace Utility {
inline float DistanceSquared(const Vector2& a, const Vector2& b) {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}
inline float Dot(const Vector2& v, float x2, float y2) { return v.x * x2 + v.y * y2; }
inline float IntervalDistance(float minA, float maxA, float minB, float maxB) {  // above 0: a gap
  return minA < minB ? minB - maxA : minA - maxB;
}

// The part of a grid that a box covers, column by column; nothing where it lies beside the grid.
template <class Visit>
void CellsUnder(const IGridDimensions2D& grid, const Vector2& topLeft, const Vector2& bottomRight, const Visit& visit) {
  const Vector2 from = grid.ToGrid(topLeft), to = grid.ToGrid(bottomRight);
  const auto first = [](float at, int count) {
    return static_cast<int>(std::clamp(at, 0.0f, static_cast<float>(count)));
  };
  const auto last = [](float at, int count) {
    return static_cast<int>(std::clamp(at, -1.0f, static_cast<float>(count - 1)));
  };
  if (std::isnan(from.x) || std::isnan(from.y) || std::isnan(to.x) || std::isnan(to.y)) return;
  const int lastColumn = last(to.x, grid.Columns()), lastRow = last(to.y, grid.Rows());
  for (int column = first(from.x, grid.Columns()); column <= lastColumn; ++column)
    for (int row = first(from.y, grid.Rows()); row <= lastRow; ++row) visit(Cell{column, row});
}
}  // namespace Utility

// What every shape has:
//   DistanceSquared(position)        0 inside and on its edge
//   Supercover(grid, visit)          its cells, each within the grid
//   NoContactCertainty(shape)        whether it can prove that the other doesn't touch it
//   Project(normal, min, max)        where it lies along an axis

struct Point {
  float x = 0, y = 0;
  Point(const Vector2& position) : x(position.x), y(position.y) {}

  float DistanceSquared(const Vector2& position) const { return Utility::DistanceSquared(position, {x, y}); }
  template <class Visit>
  void Supercover(const IGridDimensions2D& grid, const Visit& visit) const {  // outside: the nearest one
    const Vector2 at = grid.ToGrid({x, y});
    const auto index = [](float value, int count) {
      return static_cast<int>(std::min(static_cast<float>(count - 1), std::max(0.0f, value)));
    };
    visit(Cell{index(at.x, grid.Columns()), index(at.y, grid.Rows())});
  }
  template <class Shape>
  bool NoContactCertainty(const Shape& shape) const {
    return !(shape.DistanceSquared({x, y}) <= 0);
  }
  void Project(const Vector2& normal, float& min, float& max) const { min = max = Utility::Dot(normal, x, y); }
};

struct Circle {
  Vector2 center;
  float radius = 0;
  Circle(const Vector2& at, float r) : center(at), radius(r) {}
  Circle(float x, float y, float r) : center{x, y}, radius(r) {}

  float DistanceSquared(const Vector2& position) const {
    const float square = Utility::DistanceSquared(position, center);
    if (square <= radius * radius) return 0;
    const float distance = std::sqrt(square) - radius;
    return distance * distance;
  }
  template <class Visit>
  void Supercover(const IGridDimensions2D& grid, const Visit& visit) const {  // the cells of the square around it
    const Vector2 corner{radius, radius};
    Utility::CellsUnder(grid, center - corner, center + corner, visit);
  }
  template <class Shape>
  bool NoContactCertainty(const Shape& shape) const {
    return !(shape.DistanceSquared(center) <= radius * radius);
  }
  void Project(const Vector2& normal, float& min, float& max) const {
    const float middle = Utility::Dot(normal, center.x, center.y);
    min = middle - radius, max = middle + radius;
  }
};

struct AABB {
  Vector2 topLeft, bottomRight;
  AABB(const Vector2& corner, float width, float height)
      : topLeft(corner), bottomRight(corner + Vector2{width, height}) {}
  AABB(const Vector2& from, const Vector2& to) : topLeft(from), bottomRight(to) {}

  float DistanceSquared(const Vector2& position) const {
    const Vector2 nearest{std::max(std::min(position.x, bottomRight.x), topLeft.x),
                          std::max(std::min(position.y, bottomRight.y), topLeft.y)};
    return Utility::DistanceSquared(position, nearest);
  }
  template <class Visit>
  void Supercover(const IGridDimensions2D& grid, const Visit& visit) const {
    Utility::CellsUnder(grid, topLeft, bottomRight, visit);
  }
  template <class Shape>
  bool NoContactCertainty(const Shape& shape) const {
    return IsApart(shape, {0, 1}) || IsApart(shape, {1, 0});
  }
  void Project(const Vector2& normal, float& min, float& max) const;

 private:
  template <class Shape>
  bool IsApart(const Shape& shape, const Vector2& axis) const {
    float min = 0, max = 0, ownMin = 0, ownMax = 0;
    shape.Project(axis, min, max);
    Project(axis, ownMin, ownMax);
    return !(Utility::IntervalDistance(min, max, ownMin, ownMax) <= 0);
  }
};

struct Line {
  Vector2 v, w;  // its ends
  Line(const Vector2& from, const Vector2& to) : v(from), w(to) {}
  Line(float vx, float vy, float wx, float wy) : v{vx, vy}, w{wx, wy} {}

  float DistanceSquared(const Vector2& position) const;
  template <class Visit>
  void Supercover(const IGridDimensions2D& grid, const Visit& visit) const {  // from v to w
    for (const Cell& cell : Walk(grid)) visit(cell);
  }
  // Certain only of what lies wholly on one side of it.
  template <class Shape>
  bool NoContactCertainty(const Shape& shape) const {
    const Vector2 normal = Normal();
    float min = 0, max = 0, ownMin = 0, ownMax = 0;
    shape.Project(normal, min, max);
    Project(normal, ownMin, ownMax);
    return !(Utility::IntervalDistance(min, max, ownMin, ownMax) <= 0);
  }
  void Project(const Vector2& normal, float& min, float& max) const;

 private:
  Vector2 Normal() const;
  std::vector<Cell> Walk(const IGridDimensions2D& grid) const;
};

class CachedShape;

// Any of them, for grids that hold several kinds.
class IConvex2D {
 public:
  template <class Shape>
    requires(!std::same_as<std::remove_cvref_t<Shape>, IConvex2D>)
  IConvex2D(Shape shape) : shape_(std::move(shape)) {}
  IConvex2D(std::shared_ptr<const CachedShape> shape) : shape_(std::move(shape)) {}

  float DistanceSquared(const Vector2& position) const {
    return Ask<float>([&](const auto& shape) { return shape.DistanceSquared(position); });
  }
  template <class Visit>
  void Supercover(const IGridDimensions2D& grid, const Visit& visit) const {
    Ask<void>([&](const auto& shape) { shape.Supercover(grid, visit); });
  }
  template <class Shape>
  bool NoContactCertainty(const Shape& other) const {
    return Ask<bool>([&](const auto& shape) { return shape.NoContactCertainty(other); });
  }
  void Project(const Vector2& normal, float& min, float& max) const {
    Ask<void>([&](const auto& shape) { shape.Project(normal, min, max); });
  }

 private:
  template <class Answer, class Question>
  Answer Ask(const Question& question) const;
  std::variant<Point, Circle, AABB, Line, std::shared_ptr<const CachedShape>> shape_;
};

// Remembers the cells of another shape, for many questions to one grid. Of no use for any other grid.
class CachedShape {
 public:
  CachedShape(const IGridDimensions2D& grid, IConvex2D shape) : shape_(std::move(shape)) {
    shape_.Supercover(grid, [&](const Cell& cell) { supercover_.push_back(cell); });
  }
  float DistanceSquared(const Vector2& position) const { return shape_.DistanceSquared(position); }
  template <class Visit>
  void Supercover(const IGridDimensions2D&, const Visit& visit) const {
    for (const Cell& cell : supercover_) visit(cell);
  }
  template <class Shape>
  bool NoContactCertainty(const Shape& other) const {
    return shape_.NoContactCertainty(other);
  }
  void Project(const Vector2& normal, float& min, float& max) const { shape_.Project(normal, min, max); }

 private:
  std::vector<Cell> supercover_;
  IConvex2D shape_;
};

template <class Answer, class Question>
Answer IConvex2D::Ask(const Question& question) const {
  return std::visit(
      [&]<class Shape>(const Shape& shape) -> Answer {
        if constexpr (requires { shape.get(); }) return question(*shape);
        else return question(shape);
      },
      shape_);
}

}  // namespace Varnel
