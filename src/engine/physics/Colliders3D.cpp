#include "engine/physics/Colliders3D.h"

namespace engine {

static const Register<BoxCollider, SphereCollider, CapsuleCollider, MeshCollider, TerrainCollider> registered;

static float Largest(float a, float b, float c = 0) { return std::max({std::abs(a), std::abs(b), std::abs(c)}); }

void BoxCollider::Describe(ClassBuilder<BoxCollider>& box) { box.Fields<&BoxCollider::center, &BoxCollider::size>(); }

Shape BoxCollider::MakeShape(const Shape::Pose& pose) const {
  const Vector3 half = Scale(pose.scale, size) * 0.5f;
  return Shape::Box(pose * center, {std::abs(half.x), std::abs(half.y), std::abs(half.z)}, pose.rotation);
}

void SphereCollider::Describe(ClassBuilder<SphereCollider>& sphere) {
  sphere.Fields<&SphereCollider::center, &SphereCollider::radius>();
}

Shape SphereCollider::MakeShape(const Shape::Pose& pose) const {
  return Shape::Sphere(pose * center, std::abs(radius) * Largest(pose.scale.x, pose.scale.y, pose.scale.z));
}

void CapsuleCollider::Describe(ClassBuilder<CapsuleCollider>& capsule) {
  capsule.Fields<&CapsuleCollider::center, &CapsuleCollider::radius, &CapsuleCollider::height,
                 &CapsuleCollider::direction, &CapsuleCollider::isPasserby>();
}

Shape CapsuleCollider::MakeShape(const Shape::Pose& pose) const {
  const size_t axis = static_cast<size_t>(direction);
  const float thick = std::abs(radius) * Largest(pose.scale[(axis + 1) % 3], pose.scale[(axis + 2) % 3]);
  Vector3 half;
  half[axis] = std::max(std::abs(height * pose.scale[axis]) * 0.5f - thick, 0.0f);
  const Vector3 middle = pose * center, toEnd = pose.rotation * half;
  return Shape::Capsule(middle - toEnd, middle + toEnd, thick);
}

void MeshCollider::Describe(ClassBuilder<MeshCollider>& collider) { collider.Fields<&MeshCollider::mesh>(); }

Shape MeshCollider::MakeShape(const Shape::Pose& pose) const {
  return mesh ? Shape::Surface(*mesh, pose) : Shape::Polygons({}, {});
}

void TerrainCollider::Describe(ClassBuilder<TerrainCollider>& collider) {
  collider.Fields<&TerrainCollider::terrain>();
}

Shape TerrainCollider::MakeShape(const Shape::Pose& pose) const {
  return terrain ? Shape::Surface(*terrain, pose) : Shape::Polygons({}, {});
}

// ---------------------------------------------------------------- surfaces

// A coarse ball, stretched between the ends of a capsule.
static void AddRound(const Shape& shape, std::vector<Vector3>& corners) {
  constexpr int SIDES = 8;
  const Vector3 low = shape.pose.position, high = low + shape.extent;
  const struct {
    float fromTop;  // degrees
    Vector3 center;
  } rings[] = {{0, high}, {45, high}, {90, high}, {90, low}, {135, low}, {180, low}};
  const Quaternion upright = Quaternion::FromToRotation(Vector3::Up(), high == low ? Vector3::Up() : shape.extent);
  const auto at = [&](size_t ring, int side) {
    const float down = rings[ring].fromTop * DEG_TO_RAD, round = 2 * PI * static_cast<float>(side % SIDES) / SIDES;
    const Vector3 out{std::sin(down) * std::cos(round), std::cos(down), std::sin(down) * std::sin(round)};
    return rings[ring].center + upright * out * shape.radius;
  };
  for (size_t ring = 0; ring + 1 < std::size(rings); ++ring)
    for (int side = 0; side < SIDES; ++side) {
      const Vector3 a = at(ring, side), b = at(ring, side + 1), c = at(ring + 1, side), d = at(ring + 1, side + 1);
      corners.insert(corners.end(), {a, b, d, a, d, c});
    }
}

static void AddBox(const Shape& box, std::vector<Vector3>& corners) {
  for (size_t axis = 0; axis < 3; ++axis)
    for (const float side : {-1.0f, 1.0f}) {
      const size_t u = (axis + 1) % 3, v = (axis + 2) % 3;
      const auto at = [&](float alongU, float alongV) {
        Vector3 corner;
        corner[axis] = side * box.extent[axis];
        corner[u] = side * alongU * box.extent[u];  // mirrored on the other side, so that it faces outwards too
        corner[v] = alongV * box.extent[v];
        return box.pose * corner;
      };
      corners.insert(corners.end(), {at(-1, -1), at(1, -1), at(1, 1), at(-1, -1), at(1, 1), at(-1, 1)});
    }
}

void Collider3D::AddTriangles(std::vector<Vector3>& corners) const {
  const Shape shape = CurrentShape();
  switch (shape.kind) {
    case Shape::Kind::Round:
      return AddRound(shape, corners);
    case Shape::Kind::Box:
      return AddBox(shape, corners);
    case Shape::Kind::Polygons:
      return;
    case Shape::Kind::Surface: {
      const size_t first = corners.size();
      shape.surface->AddTriangles(shape.surface->LocalBounds(), corners);
      for (size_t i = first; i < corners.size(); ++i) corners[i] = shape.pose * corners[i];
      const Vector3& scale = shape.pose.scale;
      if (scale.x * scale.y * scale.z >= 0) return;
      for (size_t i = first; i < corners.size(); i += 3) std::swap(corners[i], corners[i + 1]);  // mirrored
    }
  }
}

}  // namespace engine
