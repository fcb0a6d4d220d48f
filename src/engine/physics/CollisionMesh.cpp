#include "engine/physics/CollisionMesh.h"

#include "engine/base/Log.h"

namespace engine {

static const Register<CollisionMesh> registered;

void CollisionMesh::Describe(ClassBuilder<CollisionMesh>& mesh) {
  mesh.Fields<&CollisionMesh::vertices, &CollisionMesh::triangles>();
}

void CollisionMesh::Set(std::vector<Vector3> newVertices, std::vector<int32_t> newTriangles) {
  vertices = std::move(newVertices);
  triangles = std::move(newTriangles);
  faces_.clear();
  tree_ = {};
}

void CollisionMesh::Prepare() const {
  if (!faces_.empty()) return;
  size_t bad = triangles.size() % 3;
  for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
    const auto isKnown = [&](int32_t index) { return index >= 0 && static_cast<size_t>(index) < vertices.size(); };
    if (!isKnown(triangles[i]) || !isKnown(triangles[i + 1]) || !isKnown(triangles[i + 2])) {
      ++bad;
      continue;
    }
    const auto corner = [&](size_t at) { return vertices[static_cast<size_t>(triangles[at])]; };
    const Face face{corner(i), corner(i + 1), corner(i + 2)};
    Bounds box{face[0], {}};
    box.Encapsulate(face[1]);
    box.Encapsulate(face[2]);
    tree_.Add(box, static_cast<int32_t>(faces_.size()));
    faces_.push_back(face);
    if (faces_.size() == 1) bounds_ = box;
    else bounds_.Encapsulate(box);
  }
  tree_.Tidy();
  if (bad) LogError("CollisionMesh", Str(Path(), ": ", bad, " triangles name vertices that aren't there"));
  if (faces_.empty()) faces_.push_back({});  // nothing to touch, and nothing to prepare again
}

Bounds CollisionMesh::LocalBounds() const {
  Prepare();
  return bounds_;
}

void CollisionMesh::AddTriangles(const Bounds& within, std::vector<Vector3>& corners) const {
  Prepare();
  tree_.ForTouching(within, [&](int32_t index) {
    const Face& face = faces_[static_cast<size_t>(index)];
    corners.insert(corners.end(), face.begin(), face.end());
  });
}

bool CollisionMesh::Raycast(const Vector3& origin, const Vector3& way, float& t, Vector3& normal) const {
  Prepare();
  bool found = false;
  tree_.ForAlong(origin, way, {}, t, [&](int32_t index) {
    const auto& [a, b, c] = faces_[static_cast<size_t>(index)];
    const Vector3 ab = b - a, ac = c - a, out = Cross(ab, ac);
    const float against = -Dot(out, way);
    if (against <= 0) return;  // from behind, or along it
    const Vector3 from = origin - a, turned = Cross(from, way);
    const float time = Dot(out, from) / against, v = Dot(ac, turned) / against, w = -Dot(ab, turned) / against;
    // The margin closes the seams between neighbours.
    constexpr float MARGIN = 1e-5f;
    if (time < 0 || time > t || v < -MARGIN || w < -MARGIN || v + w > 1 + MARGIN) return;
    t = time;
    normal = out;
    found = true;
  });
  return found;
}

}  // namespace engine
