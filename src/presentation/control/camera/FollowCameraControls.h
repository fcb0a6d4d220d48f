// A third-person camera with rotation and zoom, recoil, and aim assist.
//
//   { "Camera": {}, "FollowCameraControls": { "startXRotation": 20, "startZoomDistance": 6, ... } }
#pragma once

#include "presentation/control/camera/FollowCamera.h"

namespace Kalvora {

// Says what the help with aiming passes over.
class IAimAssistAvoidanceListener {
 public:
  virtual ~IAimAssistAvoidanceListener() = default;
  virtual bool AvoidAimAssist(const engine::PhysicsHit& hit) = 0;
};

class FollowCameraControls : public Described<FollowCameraControls, FollowCamera> {
 public:
  static void Describe(ClassBuilder<FollowCameraControls>& controls);

  // ---- by the names of InputManager
  std::string xRotationAxisName = "Mouse Y", yRotationAxisName = "Mouse X", zoomAxisName = "Mouse ScrollWheel";
  bool updateRotation = true;                             // both ways
  bool updateRotationX = false, updateRotationY = false;  // one, while both are off
  bool updateZoom = true;

  // ---- turning, in degrees. What is smooth goes on a little after the player has stopped.
  bool limitXRotation = false;
  float minXRotation = 0, maxXRotation = 0;
  bool smoothRotateX = false;
  float rotateXSmoothing = 10;
  bool limitYRotation = false;
  float minYRotation = 0, maxYRotation = 0;
  bool smoothRotateY = false;
  float rotateYSmoothing = 10;
  float startXRotation = 0, startYRotation = 0;
  float rotationSpeed = 5;       // for each unit of the axis
  float rotationSpeedScale = 1;  // the player's own

  // ---- the distance
  bool limitZoomDistance = false;
  float minZoomDistance = 0, maxZoomDistance = 0;
  bool smoothZoom = false;
  float zoomSmoothing = 10;
  float startZoomDistance = 0;
  float zoomSpeed = 5;
  float zoomSpeedScale = 1;

  // ---- help with aiming: it turns towards what lies almost in the middle
  bool enableAimAssist = false, enableAimAssistX = true, enableAimAssistY = true;
  float aimAssistRadius = 0.5f;
  float aimAssistMinDistanceFromFollowingTarget = 3;
  float aimAssistDistance = 10;
  engine::LayerMask aimAssistLayerMask, aimAssistObstacleLayerMask;
  float aimAssistXSpeed = 10, aimAssistYSpeed = 10;
  float aimAssistMaxAngleFromFollowingTarget = 360;

  float recoilSmoothing = 15;

  // ---- the preferences keep how the player looks at the world
  bool isSaveCamera = false;
  std::string savePrefsPrefix = "GAMEPLAY";

  Ref<IAimAssistAvoidanceListener> aimAssistAvoidanceListener;
  float xRotationVelocity = 0, yRotationVelocity = 0, zoomVelocity = 0;

  // Turns the view up by x and to the right by y, and again by less in each sixtieth of a second that follows; then all
  // the way back.
  void Recoil(float x, float y);
  static float ClampAngleBetweenMinAndMax(float angle, float min, float max);

 protected:
  void Start() override;
  void Update() override;
  void LateUpdate() override;
  void OnDisable() override;

 private:
  struct Kick {  // of one axis
    float recoil = 0, retain = 0;
    float Turn(float seconds, float smoothing);  // how far it turns the view in a frame that lasts so long
  };
  void UpdateAimAssist();
  const engine::PhysicsHit* FindAimAssistHit();

  bool keepsView_ = false;  // from its start on
  Kick recoilX_, recoilY_;
  std::vector<engine::PhysicsHit> hits_;
};

}  // namespace Kalvora
