// Keeps a camera on an orbit around what it follows: looks at it from so far away, under such an angle. What comes
// between brings the camera closer, unless Occluders beside it let that fade; it goes back by and by.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/object/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/view/Camera.h"

namespace Kalvora {

class FollowCamera : public Described<FollowCamera, Component> {
 public:
  // The distance for a shape of screen.
  struct ZoomByAspectRatioSetting {
    int32_t width = 0, height = 0;
    float zoomDistance = 0;
    float Aspect() const { return height == 0 ? 0 : static_cast<float>(width) / static_cast<float>(height); }
    static void Describe(ClassBuilder<ZoomByAspectRatioSetting>& setting);
  };

  static void Describe(ClassBuilder<FollowCamera>& camera);

  Ref<engine::Camera> targetCamera;  // none: the one on the same object
  Ref<GameObject> target;
  Vector3 targetOffset;  // of the point looked at: to the camera's right, up for the target, the camera's forward
  bool smoothFollow = false;
  float followSmoothing = 10;       // how fast it follows: a part of the way, a second
  float xRotation = 0;              // pitch: positive looks down
  float yRotation = 0;              // yaw
  bool useTargetYRotation = false;  // the target's yaw in its place
  float zoomDistance = 10;          // of an orthographic camera also its size
  bool zoomByAspectRatio = false;
  std::vector<ZoomByAspectRatioSetting> zoomByAspectRatioSettings{
      {16, 9, 0.0001f}, {16, 10, 1.75f}, {3, 2, 3}, {4, 3, 5.5f}, {5, 4, 7}};
  bool enableWallHitSpring = false;
  float closest = 0;  // walls bring it no nearer: one sees out of their inside. Ground, floors and ceilings do
  engine::LayerMask wallHitLayerMask{engine::LayerMask::ALL};
  engine::QueryTriggers wallHitQueryTriggerInteraction = engine::QueryTriggers::Ignore;

  engine::Camera* CacheCamera() const { return targetCamera; }
  GameObject* CacheCameraTransform() const { return targetCamera ? targetCamera->gameObject : nullptr; }
  void PrepareComponents();  // finds its camera

 protected:
  void Awake() override { PrepareComponents(); }
  void LateUpdate() override { PlaceCamera(); }
  void PlaceCamera();

 private:
  // How much of a way it goes: less as soon as something stands there, more by and by.
  struct Reach {
    float share = 1, speed = 0;
    Vector3 from, way;  // in the last frame
  };
  struct Feeler;
  Feeler FeelerAt(const Vector3& from, float nearest, const class Occluders* occluders) const;
  // occluders: the camera passes what they fade. None to the side, or a crosshair would lie behind the wall there.
  Vector3 GoAlong(const Vector3& from, const Vector3& way, float nearest, Reach& reach,
                  const Occluders* occluders) const;
  void ChooseZoomByAspectRatio();
  float ChooseShoulder(const Vector3& head, const Vector3& aside);
  float HeightBelowCeiling() const;

  Ref<GameObject> followed_;
  Vector3 followerPosition_, followerUp_ = Vector3::Up();
  float followerYaw_ = 0;
  Reach aside_, back_;
  // Past which shoulder it looks: 1 is the one that targetOffset says, -1 the other.
  struct Shoulder {
    float side = 1, speed = 0, wanted = 1;
    float blocked = 0;  // seconds that the wanted one has had no room
  } shoulder_;
};

}  // namespace Kalvora
