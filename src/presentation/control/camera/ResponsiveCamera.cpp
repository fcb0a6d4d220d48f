#include "presentation/control/camera/ResponsiveCamera.h"

#include "engine/input/Input.h"

namespace Kalvora {

static const engine::Register<ResponsiveCamera> registered;

void ResponsiveCamera::Describe(ClassBuilder<ResponsiveCamera>& camera) {
  camera.Fields<&ResponsiveCamera::targetWidth, &ResponsiveCamera::targetHeight>();
}

void ResponsiveCamera::LateUpdate() {
  if (!tempCamera_) tempCamera_ = gameObject->GetComponent<engine::Camera>();
  const engine::Input& input = engine::Input::Current();
  if (!tempCamera_ || targetWidth <= 0 || targetHeight <= 0 || input.screenWidth <= 0 || input.screenHeight <= 0)
    return;
  const float screen = static_cast<float>(input.screenWidth) / static_cast<float>(input.screenHeight);
  const float scale = screen / (targetWidth / targetHeight);
  const float width = std::min(1.0f, 1 / scale), height = std::min(1.0f, scale);
  tempCamera_->viewport = {(1 - width) / 2, (1 - height) / 2, width, height};
}

}  // namespace Kalvora
