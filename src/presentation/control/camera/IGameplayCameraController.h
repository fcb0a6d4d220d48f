// What player controllers ask of the camera that shows the world behind the character. Without a camera all of it reads
// 0, false or none, and nothing can be set.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class IGameplayCameraController {
 public:
  virtual ~IGameplayCameraController() = default;

  virtual GameObject& Object() const = 0;  // that carries the controller
  virtual engine::Camera* Camera() const = 0;
  virtual GameObject* CameraTransform() const = 0;  // where it is: the camera's object

  virtual GameObject* FollowingEntityTransform() const = 0;  // what it looks at
  virtual void SetFollowingEntityTransform(GameObject* followed) = 0;
  virtual Vector3 TargetOffset() const = 0;  // from there: to the camera's right, up, and forward
  virtual void SetTargetOffset(const Vector3& offset) = 0;

  virtual float MinZoomDistance() const = 0;
  virtual void SetMinZoomDistance(float distance) = 0;
  virtual float MaxZoomDistance() const = 0;
  virtual void SetMaxZoomDistance(float distance) = 0;
  virtual float CurrentZoomDistance() const = 0;
  virtual void SetCurrentZoomDistance(float distance) = 0;

  virtual bool EnableWallHitSpring() const = 0;  // it comes in front of what stands between
  virtual void SetEnableWallHitSpring(bool enable) = 0;
  virtual bool UpdateRotation() const = 0;  // the player turns it: both ways, or one of them
  virtual void SetUpdateRotation(bool update) = 0;
  virtual bool UpdateRotationX() const = 0;
  virtual void SetUpdateRotationX(bool update) = 0;
  virtual bool UpdateRotationY() const = 0;
  virtual void SetUpdateRotationY(bool update) = 0;
  virtual bool UpdateZoom() const = 0;
  virtual void SetUpdateZoom(bool update) = 0;

  virtual void Setup(BasePlayerCharacterEntity* character) = 0;
  virtual void Desetup(BasePlayerCharacterEntity* character) = 0;
};

}  // namespace Kalvora
