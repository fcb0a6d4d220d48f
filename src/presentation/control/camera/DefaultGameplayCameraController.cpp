#include "presentation/control/camera/DefaultGameplayCameraController.h"

#include "engine/base/Log.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultGameplayCameraController> registered;

void DefaultGameplayCameraController::Describe(ClassBuilder<DefaultGameplayCameraController>& controller) {
  controller.Fields<
      &DefaultGameplayCameraController::gameplayCameraPrefab, &DefaultGameplayCameraController::aimAssistCharacter,
      &DefaultGameplayCameraController::aimAssistBuilding, &DefaultGameplayCameraController::aimAssistHarvestable>();
}

void DefaultGameplayCameraController::InitialCameraControls() {
  if (std::exchange(cameraControlsInitialized_, true)) return;
  if (!gameplayCameraPrefab) {
    engine::LogWarning("DefaultGameplayCameraController",
                       "`gameplayCameraPrefab` is empty, `DefaultGameplayCameraController` component is disabling.");
    return SetEnabled(false);
  }
  cameraControls_ = &engine::Instantiate(*gameplayCameraPrefab);
}

void DefaultGameplayCameraController::Update() {
  if (!cameraControls_) return;
  cameraControls_->target = followingEntityTransform_;
  cameraControls_->rotationSpeedScale = RotationSpeedScale();
}
float DefaultGameplayCameraController::RotationSpeedScale() const {
  return CameraRotationSpeedScaleSetting::GetCameraRotationSpeedScaleByKey(CameraRotationSpeedScaleSetting::DEFAULT_KEY,
                                                                           1);
}
void DefaultGameplayCameraController::OnDestroy() {
  if (cameraControls_) engine::Destroy(*cameraControls_->gameObject);
}

engine::Camera* DefaultGameplayCameraController::Camera() const {
  return cameraControls_ ? cameraControls_->CacheCamera() : nullptr;
}
GameObject* DefaultGameplayCameraController::CameraTransform() const {
  return cameraControls_ ? cameraControls_->CacheCameraTransform() : nullptr;
}
void DefaultGameplayCameraController::Setup(BasePlayerCharacterEntity* character) {
  playerCharacterEntity_ = character;
}
void DefaultGameplayCameraController::Desetup(BasePlayerCharacterEntity* /*character*/) {
  playerCharacterEntity_ = nullptr;
  followingEntityTransform_ = nullptr;
}

}  // namespace Kalvora
