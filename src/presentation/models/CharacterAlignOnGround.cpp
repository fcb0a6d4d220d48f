#include "presentation/models/CharacterAlignOnGround.h"

#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<CharacterAlignOnGround> registered;

void CharacterAlignOnGround::Describe(ClassBuilder<CharacterAlignOnGround>& align) {
  align.Fields<&CharacterAlignOnGround::rootBoneTransform, &CharacterAlignOnGround::rootBoneRotation,
               &CharacterAlignOnGround::alignOnGroundDistance, &CharacterAlignOnGround::alignOnGroundLayerMask,
               &CharacterAlignOnGround::alignSpeed>();
}

void CharacterAlignOnGround::Awake() {
  if (!GameEntityModel::IsSeen()) SetEnabled(false);
}

void CharacterAlignOnGround::LateUpdate() {
  if (!rootBoneTransform) return;
  constexpr float STEP = 0.1f;  // feet may be a little below the ground
  engine::PhysicsHit ground;
  const bool isFound =
      engine::Physics3D().Raycast(transform->Position() + Vector3{0, STEP, 0}, {0, -1, 0}, alignOnGroundDistance + STEP,
                                  ground, {alignOnGroundLayerMask, engine::QueryTriggers::Ignore});
  const Quaternion slope = isFound ? Quaternion::FromToRotation(Vector3::Up(), ground.normal) : Quaternion();
  aligningQuaternion_ = Slerp(aligningQuaternion_, slope, engine::App::Current().time.deltaTime * alignSpeed);
  const Quaternion facing = Quaternion::Euler({0, transform->Rotation().EulerAngles().y, 0});
  rootBoneTransform->transform.SetRotation(aligningQuaternion_ * facing * Quaternion::Euler(rootBoneRotation));
}

}  // namespace Kalvora
