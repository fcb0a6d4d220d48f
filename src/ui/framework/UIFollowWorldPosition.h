// Keeps a widget over a point of the world, where the camera shows it: name plates, combat text. It eases towards its
// place, and jumps when that is far away. A point behind the camera takes its widget out of sight.
//
// All of them are placed together, once a frame, when figures and cameras stand where they will be drawn.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UIFollowWorldPosition : public Described<UIFollowWorldPosition, Component> {
 public:
  static void Describe(ClassBuilder<UIFollowWorldPosition>& follower);

  Ref<engine::Camera> targetCamera;  // not set: the main one
  Vector3 targetPosition;
  float damping = 5;         // of the way, each second; 0: it is always there
  float snapDistance = 100;  // in pixels: from here on it jumps

  engine::Camera* TargetCamera() const;
  void SetTargetPosition(const Vector3& position);  // and it is there at once

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class WorldFollowers;
  void Place(const engine::Camera& camera, float easing);

  bool outOfSight_ = false;
};

// Has the widget follow an object. One that is gone leaves it where it was last.
class UIFollowWorldObject : public Described<UIFollowWorldObject, Component> {
 public:
  static void Describe(ClassBuilder<UIFollowWorldObject>& follower);
  Ref<GameObject> targetObject;

  GameObject* TargetObject() const { return targetObject; }
  void SetTargetObject(GameObject* target);
  UIFollowWorldPosition& CachePositionFollower();

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  Ref<UIFollowWorldPosition> positionFollower_;
};

}  // namespace Kalvora
