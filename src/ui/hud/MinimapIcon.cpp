#include "ui/hud/MinimapIcon.h"

#include <algorithm>

#include "engine/view/Camera.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IMinimapCameraController.h"

namespace Kalvora {

static const engine::Register<MinimapIcon> registered;

void MinimapIcon::Describe(ClassBuilder<MinimapIcon>& icon) {
  icon.Fields<&MinimapIcon::size, &MinimapIcon::staysAtEdge>();
}

void MinimapIcon::LateUpdate() {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  const engine::Camera* map = controller ? controller->CacheMinimapCameraController().Camera() : nullptr;
  const GameObject* place = gameObject->Parent();
  if (!map || !place) return;
  const engine::Transform& eye = *map->transform;
  const Vector3 away = place->transform.Position() - eye.Position();
  const float height = 2 * map->orthographicSize, highest = height * (1 - size) / 2,
              widest = height * (map->Aspect() - size) / 2;
  float aside = Dot(away, eye.Right()), up = Dot(away, eye.Up());
  if (staysAtEdge) {
    aside = std::clamp(aside, -widest, widest);
    up = std::clamp(up, -highest, highest);
  }
  constexpr float ABOVE_ALL = 1;  // metres before the camera, so that no hill covers it
  transform->SetPose(eye.Position() + eye.Right() * aside + eye.Up() * up + eye.Forward() * ABOVE_ALL, eye.Rotation());
  transform->SetLocalScale(Vector3::One() * (height * size));
}

}  // namespace Kalvora
