#include <algorithm>
#include <cmath>

#include "engine/view/Camera.h"
#include "engine/view/RenderView.h"

namespace engine {

// A box around a ball around what the camera sees: its size never changes, so that the edges of shadows don't crawl
// when the camera turns; and it moves in whole texels, so that they don't when it walks. The sun turns the grid of
// these texels around `grid`, which therefore follows the camera, also in whole texels.
RenderView ShadowView(const Camera& camera, const Vector3& sunWay, float distance, int mapSize, Vector3& grid) {
  const float reach = std::min(distance, camera.farClipPlane);
  const float slope = camera.orthographic ? 0 : std::tan(camera.fieldOfView * DEG_TO_RAD / 2);
  const float half = std::max(slope * reach, camera.orthographic ? camera.orthographicSize : 0);
  const float corner = half * std::sqrt(1 + camera.Aspect() * camera.Aspect());
  const float middle = std::min(reach, (reach * reach + corner * corner) / (2 * reach));
  const float radius = std::sqrt(corner * corner + (reach - middle) * (reach - middle));

  const Quaternion rotation = Quaternion::LookRotation(-sunWay), back = rotation.Inverse();
  const float texel = 2 * radius / static_cast<float>(mapSize);
  const auto texelAt = [&](const Vector3& place) {
    Vector3 way = back * (place - grid);
    way.x = std::floor(way.x / texel) * texel;
    way.y = std::floor(way.y / texel) * texel;
    return grid + rotation * way;
  };
  grid = texelAt(camera.transform->Position());
  const Vector3 center = texelAt(grid + camera.transform->Forward() * middle);

  constexpr float MAX_HEIGHT = 60;  // what stands this far before the box still throws its shadow into it
  const Vector3 eye = center - rotation * Vector3{0, 0, radius + MAX_HEIGHT};
  return {Matrix4x4::Orthographic(radius, 1, 0, 2 * radius + MAX_HEIGHT) *
              Matrix4x4::TRS(back * -eye, back, Vector3::One()),
          eye, rotation, camera.cullingMask};
}

}  // namespace engine
