// Triangles that can be touched. Every model file has them ready: "MeshCollider": { "mesh": "art/models/house#surface"
// }. Coarser ones are written by hand:
//
//   { "class": "CollisionMesh", "vertices": [[0,0,0], [1,0,0], [0,0,1]], "triangles": [0, 2, 1] }
#pragma once

#include <array>
#include <vector>

#include "engine/object/Assets.h"
#include "engine/physics/BoundsTree.h"
#include "engine/physics/Shape.h"

namespace engine {

class CollisionMesh : public Described<CollisionMesh, Asset>, public TriangleSurface {
 public:
  static void Describe(ClassBuilder<CollisionMesh>& mesh);

  // Three indices for each triangle; seen from outside their corners go clockwise.
  void Set(std::vector<Vector3> vertices, std::vector<int32_t> triangles);

  Bounds LocalBounds() const override;
  void AddTriangles(const Bounds& within, std::vector<Vector3>& corners) const override;
  bool Raycast(const Vector3& origin, const Vector3& way, float& t, Vector3& normal) const override;

 private:
  using Face = std::array<Vector3, 3>;
  void Prepare() const;  // when first asked

  std::vector<Vector3> vertices;
  std::vector<int32_t> triangles;
  mutable std::vector<Face> faces_;
  mutable BoundsTree<int32_t> tree_;
  mutable Bounds bounds_;
};

}  // namespace engine
