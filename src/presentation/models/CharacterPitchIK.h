// Bends a character at one bone to where it aims, up or down, so that others see it. Sits on the character or below it.
#pragma once

#include "core/Names.h"
#include "engine/animation/BaseAnimator.h"

namespace Kalvora {

class CharacterPitchIK : public Described<CharacterPitchIK, Component> {
 public:
  enum class Axis : int32_t { X, Y, Z };
  static void Describe(ClassBuilder<CharacterPitchIK>& pitch);
  enum Axis axis = Axis::Z;  // of the bone, which it turns about
  bool enableWhileStanding = true, enableWhileCrouching = true, enableWhileCrawling = true, enableWhileSwiming = true;
  engine::HumanBone pitchBone = engine::HumanBone::UpperChest;
  Vector3 rotateOffset;  // degrees
  bool inversePitch = true;
  float lerpDamping = 25;  // 0: at once
  float maxAngle = 0;      // degrees up or down; 0: any
  float shareAtRest = 1;   // how much of it while the character doesn't strike, shoot or draw: 0 stands upright

  bool Enabling() const;  // otherwise the bone is left to the animation
  const Quaternion& PitchRotation() const { return pitchRotation_; }
  // The pitch is 0..360 degrees; below the horizon it comes down from 360.
  static Quaternion CalculatePitchRotation(float pitch, float deltaTime, const Quaternion& current, enum Axis axis,
                                           bool inversePitch, const Vector3& rotateOffset, float lerpDamping,
                                           float maxAngle);

  void Awake() override;
  void LateUpdate() override;

 private:
  float WantedPitch();  // 0..360 degrees

  Ref<BaseCharacterEntity> characterEntity_;
  Ref<engine::BaseAnimator> animator_;
  Ref<GameObject> bone_;
  Quaternion pitchRotation_;
  float share_ = 0;  // how much of the pitch is shown
};

// Marks an object whose pitch is set by other code.
class CharacterPitchIKManager : public Described<CharacterPitchIKManager, Component> {};

}  // namespace Kalvora
