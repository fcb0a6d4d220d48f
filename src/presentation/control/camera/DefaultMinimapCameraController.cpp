#include "presentation/control/camera/DefaultMinimapCameraController.h"

#include "engine/base/Log.h"
#include "presentation/control/camera/MinimapRotationSetting.h"

namespace Kalvora {

static const engine::Register<DefaultMinimapCameraController> registered;

void DefaultMinimapCameraController::Describe(ClassBuilder<DefaultMinimapCameraController>& controller) {
  controller.Fields<&DefaultMinimapCameraController::minimapCameraPrefab>();
}

void DefaultMinimapCameraController::Start() {
  if (!minimapCameraPrefab) {
    engine::LogWarning("DefaultMinimapCameraController",
                       "`minimapCameraPrefab` is empty, `DefaultMinimapCameraController` component is disabling.");
    return SetEnabled(false);
  }
  cameraControls_ = &engine::Instantiate(*minimapCameraPrefab);
}

void DefaultMinimapCameraController::Update() {
  if (!cameraControls_) return;
  FollowCameraControls& camera = *cameraControls_;
  camera.target = followingEntityTransform_;
  const auto turn = [&](float yaw) { camera.yRotation = camera.minYRotation = camera.maxYRotation = yaw; };
  const auto turnAs = [&](const Ref<GameObject>& followed) {
    if (followed) turn(followed->transform.EulerAngles().y);
  };
  switch (MinimapRotationSetting::CameraRotationMode()) {
    case MinimapRotationSetting::ECameraRotationMode::LockRotation:
      return turn(static_cast<float>(MinimapRotationSetting::LockYRotation()));
    case MinimapRotationSetting::ECameraRotationMode::FollowCharacterRotation:
      return turnAs(followingEntityTransform_);
    case MinimapRotationSetting::ECameraRotationMode::FollowGameplayCameraRotation:
      return turnAs(followingGameplayCameraTransform_);
  }
}

void DefaultMinimapCameraController::OnDestroy() {
  if (cameraControls_) engine::Destroy(*cameraControls_->gameObject);
}

engine::Camera* DefaultMinimapCameraController::Camera() const {
  return cameraControls_ ? cameraControls_->CacheCamera() : nullptr;
}
GameObject* DefaultMinimapCameraController::CameraTransform() const {
  return cameraControls_ ? cameraControls_->CacheCameraTransform() : nullptr;
}
void DefaultMinimapCameraController::Desetup(BasePlayerCharacterEntity* /*character*/) {
  followingEntityTransform_ = nullptr;
  followingGameplayCameraTransform_ = nullptr;
}

}  // namespace Kalvora
