// The colliders of 2D games. They lie in the plane z = 0, wherever their object is; only turns about z count.
#pragma once

#include <string>

#include "engine/physics/Collider.h"

namespace engine {

class Collider2D : public Described<Collider2D, Collider> {
 public:
  bool Is2D() const final { return true; }
  std::vector<std::vector<Vector2>> Outlines() const;  // of its parts in the world, all convex; round ones have corners
};

class CircleCollider2D : public Described<CircleCollider2D, Collider2D> {
 public:
  static void Describe(ClassBuilder<CircleCollider2D>& circle);
  const Vector2& Center() const { return center; }
  float Radius() const { return radius; }
  void SetCenter(const Vector2& value) { center = value, ShapeChanged(); }
  void SetRadius(float value) { radius = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector2 center;
  float radius = 0.5f;
};

class BoxCollider2D : public Described<BoxCollider2D, Collider2D> {
 public:
  static void Describe(ClassBuilder<BoxCollider2D>& box);
  const Vector2& Center() const { return center; }
  const Vector2& Size() const { return size; }
  void SetCenter(const Vector2& value) { center = value, ShapeChanged(); }
  void SetSize(const Vector2& value) { size = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector2 center, size{1, 1};
};

// Any outline that doesn't cross itself, hollows included.
class PolygonCollider2D : public Described<PolygonCollider2D, Collider2D> {
 public:
  static void Describe(ClassBuilder<PolygonCollider2D>& polygon);
  const std::vector<Vector2>& Points() const { return points; }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  std::vector<Vector2> points{{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
};

// The solid cells of a tile map, drawn as text: a row of cells each, the top one first, '#' is solid. The lower left
// corner is at the object's position.
//
//   "TilemapCollider2D": { "cellSize": [1, 1], "rows": [ "#..#",
//                                                        "####" ] }
class TilemapCollider2D : public Described<TilemapCollider2D, Collider2D> {
 public:
  static void Describe(ClassBuilder<TilemapCollider2D>& tilemap);
  const Vector2& CellSize() const { return cellSize; }
  const std::vector<std::string>& Rows() const { return rows; }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector2 cellSize{1, 1};
  std::vector<std::string> rows;
};

}  // namespace engine
