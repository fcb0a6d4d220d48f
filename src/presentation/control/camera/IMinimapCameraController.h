// What player controllers ask of the camera that draws the map from above.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class IMinimapCameraController {
 public:
  virtual ~IMinimapCameraController() = default;

  virtual GameObject& Object() const = 0;           // that carries the controller
  virtual engine::Camera* Camera() const = 0;       // none before the controller's first frame
  virtual GameObject* CameraTransform() const = 0;  // where it is: the camera's object

  virtual GameObject* FollowingEntityTransform() const = 0;  // the middle of the map
  virtual void SetFollowingEntityTransform(GameObject* followed) = 0;
  // The map can turn as the player looks.
  virtual GameObject* FollowingGameplayCameraTransform() const = 0;
  virtual void SetFollowingGameplayCameraTransform(GameObject* camera) = 0;

  virtual void Setup(BasePlayerCharacterEntity* character) = 0;
  virtual void Desetup(BasePlayerCharacterEntity* character) = 0;
};

}  // namespace Kalvora
