#include "presentation/control/camera/DefaultGameplayCameraController.h"

#include "engine/base/Log.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"
#include "presentation/models/CharacterModelManager.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DefaultGameplayCameraController> registered;

constexpr float HEAD_RADIUS = 0.7f;                // hair, hats and the near plane included
constexpr float FILLS_PICTURE = 1.5f, AHEAD = 25;  // metres, degrees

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
  designedSpeedScale_ = cameraControls_->rotationSpeedScale;
}

// At a wall the camera comes so near that it would be within the character's head, and under a low roof the hat would
// fill the picture.
static bool IsTooNear(const FollowCameraControls& camera) {
  if (!camera.enableWallHitSpring || !camera.target || !camera.CacheCameraTransform()) return false;
  const engine::Transform& target = camera.target->transform;
  const Vector3 head = target.Position() + target.Up() * camera.targetOffset.y;
  const engine::Transform& eye = camera.CacheCameraTransform()->transform;
  const Vector3 way = head - eye.Position();
  return way.Magnitude() < (Angle(way, eye.Forward()) < AHEAD ? FILLS_PICTURE : HEAD_RADIUS);
}

void DefaultGameplayCameraController::Update() {
  if (!cameraControls_) return;
  cameraControls_->target = followingEntityTransform_;
  cameraControls_->rotationSpeedScale = RotationSpeedScale();
  if (playerCharacterEntity_)
    playerCharacterEntity_->ModelManager().SetIsHide(CharacterModelManager::HIDE_SETTER_CAMERA,
                                                     IsTooNear(*cameraControls_));
}
float DefaultGameplayCameraController::RotationSpeedScale() const {
  using Setting = CameraRotationSpeedScaleSetting;
  return designedSpeedScale_ * Setting::GetCameraRotationSpeedScaleByKey(Setting::DEFAULT_KEY, 1);
}
void DefaultGameplayCameraController::OnDestroy() {
  if (cameraControls_) engine::DestroyNow(*cameraControls_->gameObject);  // the next one begins with its view
}

engine::Camera* DefaultGameplayCameraController::Camera() const {
  return cameraControls_ ? cameraControls_->CacheCamera() : nullptr;
}
GameObject* DefaultGameplayCameraController::CameraTransform() const {
  return cameraControls_ ? cameraControls_->CacheCameraTransform() : nullptr;
}
void DefaultGameplayCameraController::Setup(BasePlayerCharacterEntity* character) {
  playerCharacterEntity_ = character;
  if (character && cameraControls_ && cameraControls_->isSaveCamera)
    cameraControls_->startYRotation = character->CurrentRotation().y;  // for places where it wasn't turned before
}
void DefaultGameplayCameraController::Desetup(BasePlayerCharacterEntity* /*character*/) {
  if (playerCharacterEntity_)
    playerCharacterEntity_->ModelManager().SetIsHide(CharacterModelManager::HIDE_SETTER_CAMERA, false);
  playerCharacterEntity_ = nullptr;
  followingEntityTransform_ = nullptr;
}

}  // namespace Kalvora
