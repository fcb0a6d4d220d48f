// The colliders of 3D games. Sizes are in the object's own space and follow its scale.
#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/Terrain.h"

namespace engine {

class Collider3D : public Described<Collider3D, Collider> {
 public:
  bool Is2D() const final { return false; }
  // Its surface in the world, three corners for each triangle: round ones as a coarse net.
  void AddTriangles(std::vector<Vector3>& corners) const;
};

class BoxCollider : public Described<BoxCollider, Collider3D> {
 public:
  static void Describe(ClassBuilder<BoxCollider>& box);
  const Vector3& Center() const { return center; }
  const Vector3& Size() const { return size; }
  void SetCenter(const Vector3& value) { center = value, ShapeChanged(); }
  void SetSize(const Vector3& value) { size = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector3 center, size{1, 1, 1};
};

class SphereCollider : public Described<SphereCollider, Collider3D> {
 public:
  static void Describe(ClassBuilder<SphereCollider>& sphere);
  const Vector3& Center() const { return center; }
  float Radius() const { return radius; }
  void SetCenter(const Vector3& value) { center = value, ShapeChanged(); }
  void SetRadius(float value) { radius = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector3 center;
  float radius = 0.5f;
};

enum class CapsuleDirection : uint8_t { X, Y, Z };

class CapsuleCollider : public Described<CapsuleCollider, Collider3D> {
 public:
  static void Describe(ClassBuilder<CapsuleCollider>& capsule);
  const Vector3& Center() const { return center; }
  float Radius() const { return radius; }
  float Height() const { return height; }                   // with both round ends
  CapsuleDirection Direction() const { return direction; }  // its long axis
  void SetCenter(const Vector3& value) { center = value, ShapeChanged(); }
  void SetRadius(float value) { radius = value, ShapeChanged(); }
  void SetHeight(float value) { height = value, ShapeChanged(); }
  void SetDirection(CapsuleDirection value) { direction = value, ShapeChanged(); }

  bool isPasserby = false;  // goes past other passers-by, so that none keeps another from a door
  // With a mover: the layers of which triggers tell the components beside it. A rare layer costs nothing until
  // something lies on it.
  LayerMask HeardLayers() const { return heardLayers; }
  void SetHeardLayers(LayerMask layers) { heardLayers = layers, ShapeChanged(); }

 private:
  LayerMask heardLayers{LayerMask::ALL};
  Shape MakeShape(const Shape::Pose& pose) const override;
  Vector3 center;
  float radius = 0.5f, height = 2;
  CapsuleDirection direction = CapsuleDirection::Y;
};

// The surface of a mesh: nothing is inside it. On a body that moves by forces it counts as its convex hull.
class MeshCollider : public Described<MeshCollider, Collider3D> {
 public:
  static void Describe(ClassBuilder<MeshCollider>& collider);
  const CollisionMesh* Mesh() const { return mesh; }
  void SetMesh(CollisionMesh* value) { mesh = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  CollisionMesh* mesh = nullptr;
};

// The ground. Its corner with the lowest x and z is at the object's position.
class TerrainCollider : public Described<TerrainCollider, Collider3D> {
 public:
  static void Describe(ClassBuilder<TerrainCollider>& collider);
  class Terrain* Terrain() const { return terrain; }
  void SetTerrain(class Terrain* value) { terrain = value, ShapeChanged(); }

 private:
  Shape MakeShape(const Shape::Pose& pose) const override;
  class Terrain* terrain = nullptr;
};

}  // namespace engine
