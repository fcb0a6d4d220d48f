#include "ui/hud/MinimapNorth.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Rectangle.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/camera/IMinimapCameraController.h"

namespace Kalvora {

static const engine::Register<MinimapNorth> registered;

void MinimapNorth::LateUpdate() {
  const BasePlayerCharacterController* controller = BasePlayerCharacterController::Singleton();
  const GameObject* camera = controller ? controller->CacheMinimapCameraController().CameraTransform() : nullptr;
  auto* place = gameObject->GetComponent<engine::Rectangle>();
  if (!camera || !place || !place->Parent()) return;
  const Vector2 north{camera->transform.Right().z, camera->transform.Up().z};
  const float longest = std::max(std::abs(north.x), std::abs(north.y));
  const float reach = place->Parent()->Size().y / 2 - EDGE;
  if (longest > 0) place->SetAnchoredPosition(north * (reach / longest) - Vector2{0, reach});
}

}  // namespace Kalvora
