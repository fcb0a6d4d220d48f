// Makes the minimap's camera, and turns it by the player's setting: not at all, with the character, or with the view.
#pragma once

#include "presentation/control/camera/FollowCameraControls.h"
#include "presentation/control/camera/IMinimapCameraController.h"

namespace Kalvora {

class DefaultMinimapCameraController : public Described<DefaultMinimapCameraController, Component>,
                                       public virtual IMinimapCameraController {
 public:
  static void Describe(ClassBuilder<DefaultMinimapCameraController>& controller);
  Ref<FollowCameraControls> minimapCameraPrefab;

  FollowCameraControls* CameraControls() const { return cameraControls_; }

  // ---- IMinimapCameraController
  GameObject& Object() const override { return *gameObject; }
  engine::Camera* Camera() const override;
  GameObject* CameraTransform() const override;
  GameObject* FollowingEntityTransform() const override { return followingEntityTransform_; }
  void SetFollowingEntityTransform(GameObject* followed) override { followingEntityTransform_ = followed; }
  GameObject* FollowingGameplayCameraTransform() const override { return followingGameplayCameraTransform_; }
  void SetFollowingGameplayCameraTransform(GameObject* camera) override { followingGameplayCameraTransform_ = camera; }
  void Setup(BasePlayerCharacterEntity* /*character*/) override {}
  void Desetup(BasePlayerCharacterEntity* character) override;

 protected:
  void Start() override;
  void Update() override;
  void OnDestroy() override;

 private:
  Ref<FollowCameraControls> cameraControls_;
  Ref<GameObject> followingEntityTransform_, followingGameplayCameraTransform_;
};

}  // namespace Kalvora
