// Makes the camera that shows the world behind the character, and hands on what player controllers ask of it. They put
// it beside themselves:
//
//   auto& camera = gameObject->AddComponent<DefaultGameplayCameraController>();
//   camera.gameplayCameraPrefab = gameplayCameraPrefab;
//   camera.InitialCameraControls();
#pragma once

#include "presentation/control/camera/FollowCameraControls.h"
#include "presentation/control/camera/IGameplayCameraController.h"

namespace Kalvora {

class DefaultGameplayCameraController : public Described<DefaultGameplayCameraController, Component>,
                                        public virtual IGameplayCameraController {
 public:
  static void Describe(ClassBuilder<DefaultGameplayCameraController>& controller);
  Ref<FollowCameraControls> gameplayCameraPrefab;
  bool aimAssistCharacter = true, aimAssistBuilding = false, aimAssistHarvestable = false;

  virtual void InitialCameraControls();  // makes the camera, once; otherwise done before the first frame
  FollowCameraControls* CameraControls() const { return cameraControls_; }
  BasePlayerCharacterEntity* PlayerCharacterEntity() const { return playerCharacterEntity_; }

  // ---- IGameplayCameraController
  GameObject& Object() const override { return *gameObject; }
  engine::Camera* Camera() const override;
  GameObject* CameraTransform() const override;
  GameObject* FollowingEntityTransform() const override { return followingEntityTransform_; }
  void SetFollowingEntityTransform(GameObject* followed) override { followingEntityTransform_ = followed; }
  Vector3 TargetOffset() const override { return Get(&FollowCameraControls::targetOffset); }
  void SetTargetOffset(const Vector3& offset) override { Set(&FollowCameraControls::targetOffset, offset); }
  float MinZoomDistance() const override { return Get(&FollowCameraControls::minZoomDistance); }
  void SetMinZoomDistance(float distance) override { Set(&FollowCameraControls::minZoomDistance, distance); }
  float MaxZoomDistance() const override { return Get(&FollowCameraControls::maxZoomDistance); }
  void SetMaxZoomDistance(float distance) override { Set(&FollowCameraControls::maxZoomDistance, distance); }
  float CurrentZoomDistance() const override { return Get(&FollowCameraControls::zoomDistance); }
  void SetCurrentZoomDistance(float distance) override {
    Set(&FollowCameraControls::zoomDistance, distance);
    Set(&FollowCameraControls::startZoomDistance, distance);  // it may not have begun yet
  }
  bool EnableWallHitSpring() const override { return Get(&FollowCameraControls::enableWallHitSpring); }
  void SetEnableWallHitSpring(bool enable) override { Set(&FollowCameraControls::enableWallHitSpring, enable); }
  bool UpdateRotation() const override { return Get(&FollowCameraControls::updateRotation); }
  void SetUpdateRotation(bool update) override { Set(&FollowCameraControls::updateRotation, update); }
  bool UpdateRotationX() const override { return Get(&FollowCameraControls::updateRotationX); }
  void SetUpdateRotationX(bool update) override { Set(&FollowCameraControls::updateRotationX, update); }
  bool UpdateRotationY() const override { return Get(&FollowCameraControls::updateRotationY); }
  void SetUpdateRotationY(bool update) override { Set(&FollowCameraControls::updateRotationY, update); }
  bool UpdateZoom() const override { return Get(&FollowCameraControls::updateZoom); }
  void SetUpdateZoom(bool update) override { Set(&FollowCameraControls::updateZoom, update); }
  void Setup(BasePlayerCharacterEntity* character) override;
  void Desetup(BasePlayerCharacterEntity* character) override;

 protected:
  void Start() override { InitialCameraControls(); }
  void Update() override;
  void OnDestroy() override;

  // How fast the player wants it to turn, asked in each frame.
  virtual float RotationSpeedScale() const;

  // A value of the camera; without one, none.
  template <class Value, class Of>
  Value Get(Value Of::* value) const {
    return cameraControls_ ? *cameraControls_.*value : Value{};
  }
  template <class Value, class Of>
  void Set(Value Of::* value, const Value& wanted) {
    if (cameraControls_) *cameraControls_.*value = wanted;
  }

 private:
  Ref<BasePlayerCharacterEntity> playerCharacterEntity_;
  Ref<FollowCameraControls> cameraControls_;
  Ref<GameObject> followingEntityTransform_;
  bool cameraControlsInitialized_ = false;
  float designedSpeedScale_ = 1;
};

}  // namespace Kalvora
