#include <algorithm>
#include <cmath>

#include "engine/view/Camera.h"
#include "engine/view/RenderView.h"

namespace engine {

// A box around a ball around what the camera sees: its size never changes, so that the edges of shadows don't crawl
// when the camera turns; and it moves in whole texels, so that they don't when it walks.
RenderView ShadowView(const Camera& camera, const Vector3& sunWay, float distance, int mapSize) {
  const float reach = std::min(distance, camera.farClipPlane);
  const float slope = camera.orthographic ? 0 : std::tan(camera.fieldOfView * DEG_TO_RAD / 2);
  const float half = std::max(slope * reach, camera.orthographic ? camera.orthographicSize : 0);
  const float corner = half * std::sqrt(1 + camera.Aspect() * camera.Aspect());
  const float middle = std::min(reach, (reach * reach + corner * corner) / (2 * reach));
  const float radius = std::sqrt(corner * corner + (reach - middle) * (reach - middle));

  const Quaternion rotation = Quaternion::LookRotation(-sunWay);
  const float texel = 2 * radius / static_cast<float>(mapSize);
  Vector3 center = rotation.Inverse() * (camera.transform->Position() + camera.transform->Forward() * middle);
  center.x = std::floor(center.x / texel) * texel;
  center.y = std::floor(center.y / texel) * texel;

  constexpr float MAX_HEIGHT = 60;  // what stands this far before the box still throws its shadow into it
  const Vector3 eye = rotation * (center - Vector3{0, 0, radius + MAX_HEIGHT});
  const Quaternion back = rotation.Inverse();
  return {Matrix4x4::Orthographic(radius, 1, 0, 2 * radius + MAX_HEIGHT) *
              Matrix4x4::TRS(back * -eye, back, Vector3::One()),
          eye, rotation, camera.cullingMask};
}

}  // namespace engine
