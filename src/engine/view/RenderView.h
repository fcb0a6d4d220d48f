// The view frustum: from where, and how much of the world, a picture shows. What a camera or the shadows of the sun
// need to know.
#pragma once

#include <array>

#include "engine/base/Math.h"
#include "engine/object/Layers.h"

namespace engine {

struct RenderView {
  Matrix4x4 viewProjection;  // the world to -1..1 on each axis
  Vector3 eye;
  Quaternion rotation;
  LayerMask layers{LayerMask::ALL};
  bool isPlayers = false;  // what fades for the player fades there

  struct Frustum {
    std::array<Vector4, 6> planes;  // x, y, z point inwards
    bool Touch(const Bounds& bounds) const;
  };
  Frustum Edges() const;
};

class Camera;

// What the sun must look at for the shadows that a camera sees within a distance. sunWay: towards the sun. grid: a
// corner of a texel near the camera, kept from frame to frame.
RenderView ShadowView(const Camera& camera, const Vector3& sunWay, float distance, int mapSize, Vector3& grid);

}  // namespace engine
