/*
 * Places widgets at the screen points of world positions. Enabled components enter themselves in
 * the shared lists of WorldFollowers, whose pass first copies the positions of followed objects
 * into their position followers, then projects and places those. Setting a target through the
 * setters also places the widget at once if there is a camera, without waiting for that pass. The
 * lists hold plain pointers, so a component has to leave them in OnDisable before it goes.
 */
#include "ui/framework/UIFollowWorldPosition.h"

#include "engine/object/App.h"
#include "engine/view/Camera.h"

namespace Kalvora {

static const engine::Register<UIFollowWorldPosition, UIFollowWorldObject> registered;

void UIFollowWorldPosition::Describe(ClassBuilder<UIFollowWorldPosition>& follower) {
  follower.Fields<&UIFollowWorldPosition::targetCamera, &UIFollowWorldPosition::targetPosition,
                  &UIFollowWorldPosition::damping, &UIFollowWorldPosition::snapDistance>();
}
void UIFollowWorldObject::Describe(ClassBuilder<UIFollowWorldObject>& follower) {
  follower.Fields<&UIFollowWorldObject::targetObject>().Needs<UIFollowWorldPosition>();
}

// ---------------------------------------------------------------- all of them

class WorldFollowers {
 public:
  static WorldFollowers& Current() { return engine::App::Current().Shared<WorldFollowers>(); }

  // The late updates are over and the windows are not laid out yet.
  WorldFollowers() {
    // The callback captures this, so the shared object must live as long as the stage may call it.
    engine::App::Current().At(engine::Stage::NetworkOut).Add(nullptr, [this] { PlaceAll(); });
  }

  std::vector<UIFollowWorldObject*> objects;
  std::vector<UIFollowWorldPosition*> positions;

 private:
  void PlaceAll() {
    // Objects go first, so that a widget uses where its target stands in this frame.
    // CachePositionFollower may add a component here, which can extend positions, but not the list
    // being walked.
    for (UIFollowWorldObject* follower : objects)
      if (const GameObject* target = follower->targetObject)
        follower->CachePositionFollower().targetPosition = target->transform.Position();
    const engine::Camera* main = engine::Camera::Main();
    const float frame = engine::App::Current().time.deltaTime;
    for (UIFollowWorldPosition* follower : positions)
      if (const engine::Camera* camera = follower->targetCamera ? follower->targetCamera.Get() : main)
        follower->Place(*camera, follower->damping > 0 ? follower->damping * frame : 1);
  }
};

// ---------------------------------------------------------------- one of them

engine::Camera* UIFollowWorldPosition::TargetCamera() const {
  return targetCamera ? targetCamera.Get() : engine::Camera::Main();
}

void UIFollowWorldPosition::SetTargetPosition(const Vector3& position) {
  targetPosition = position;
  if (const engine::Camera* camera = TargetCamera()) Place(*camera, 1);
}

void UIFollowWorldPosition::Place(const engine::Camera& camera, float easing) {
  static constexpr Vector3 OUT_OF_SIGHT{-100000, -100000};
  const Vector3 seen = camera.WorldToScreenPoint(targetPosition);
  const bool wasOutOfSight = outOfSight_;
  outOfSight_ = !(seen.z > 0);  // neither behind the camera nor "not a number"
  if (outOfSight_) return transform->SetPosition(OUT_OF_SIGHT);

  const Vector3 wanted = seen.XY(), &current = transform->Position();
  // With damping 5 and a frame of 0.02 s easing is 0.1: a widget 50 pixels off moves 5. A frame of
  // 0.25 s gives 1.25 and jumps, so it can't overshoot. After being out of sight it jumps whatever
  // snapDistance is, or it might glide in from the far-off parking place.
  const bool jumps = wasOutOfSight || easing >= 1 || Distance(current, wanted) >= snapDistance;
  transform->SetPosition(jumps ? wanted : Lerp(current, wanted, easing));
}

void UIFollowWorldPosition::OnEnable() { WorldFollowers::Current().positions.push_back(this); }
void UIFollowWorldPosition::OnDisable() { std::erase(WorldFollowers::Current().positions, this); }

// ---------------------------------------------------------------- after an object

UIFollowWorldPosition& UIFollowWorldObject::CachePositionFollower() {
  if (!positionFollower_) positionFollower_ = &gameObject->GetOrAddComponent<UIFollowWorldPosition>();
  return *positionFollower_;
}

void UIFollowWorldObject::SetTargetObject(GameObject* target) {
  targetObject = target;
  if (target) CachePositionFollower().SetTargetPosition(target->transform.Position());
}

void UIFollowWorldObject::OnEnable() { WorldFollowers::Current().objects.push_back(this); }
void UIFollowWorldObject::OnDisable() { std::erase(WorldFollowers::Current().objects, this); }

}  // namespace Kalvora
