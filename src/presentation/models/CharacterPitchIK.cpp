#include "presentation/models/CharacterPitchIK.h"

#include "engine/object/App.h"
#include "entities/BaseCharacterEntity.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<CharacterPitchIK, CharacterPitchIKManager> registered;

void CharacterPitchIK::Describe(ClassBuilder<CharacterPitchIK>& pitch) {
  pitch.Fields<&CharacterPitchIK::axis, &CharacterPitchIK::enableWhileStanding, &CharacterPitchIK::enableWhileCrouching,
               &CharacterPitchIK::enableWhileCrawling, &CharacterPitchIK::enableWhileSwiming,
               &CharacterPitchIK::pitchBone, &CharacterPitchIK::rotateOffset, &CharacterPitchIK::inversePitch,
               &CharacterPitchIK::lerpDamping, &CharacterPitchIK::maxAngle, &CharacterPitchIK::shareAtRest>();
}

void CharacterPitchIK::Awake() {
  characterEntity_ = gameObject->GetComponentInParent<BaseCharacterEntity>(true);
  if (!characterEntity_ || !GameEntityModel::IsSeen()) return SetEnabled(false);
  animator_ = characterEntity_->gameObject->GetComponentInChildren<engine::BaseAnimator>(true);
}

bool CharacterPitchIK::Enabling() const {
  if (!IsEnabled() || !characterEntity_ || characterEntity_->IsDead()) return false;
  if (characterEntity_->MovementState() == MovementState::IsUnderWater) return enableWhileSwiming;
  switch (characterEntity_->ExtraMovementState()) {
    case ExtraMovementState::IsCrawling:
      return enableWhileCrawling;
    case ExtraMovementState::IsCrouching:
      return enableWhileCrouching;
    default:
      return enableWhileStanding;
  }
}

// After a shot it straightens slowly, and so stays bent until the next one.
float CharacterPitchIK::WantedPitch() {
  constexpr float PER_SECOND = 1.5f;
  const ICharacterChargeComponent* charging = characterEntity_->ChargeComponent();
  const bool isAiming = characterEntity_->IsPlayingAttackOrUseSkillAnimation() || (charging && charging->IsCharging());
  share_ = isAiming ? 1 : std::max(shareAtRest, share_ - PER_SECOND * engine::App::Current().time.deltaTime);
  const float pitch = engine::DeltaAngle(0, characterEntity_->Pitch()) * share_;
  return pitch < 0 ? pitch + 360 : pitch;
}

void CharacterPitchIK::LateUpdate() {
  if (!Enabling() || !animator_) return;
  if (!bone_) bone_ = animator_->FindBone(pitchBone);
  if (!bone_) return;
  pitchRotation_ = CalculatePitchRotation(WantedPitch(), engine::App::Current().time.deltaTime, pitchRotation_, axis,
                                          inversePitch, rotateOffset, lerpDamping, maxAngle);
  bone_->transform.SetLocalRotation(pitchRotation_);
}

static Quaternion Blend(const Quaternion& from, Quaternion to, float t) {
  if (Dot(from, to) < 0) to = {-to.x, -to.y, -to.z, -to.w};  // the shorter way
  using engine::Lerp;
  return Quaternion{Lerp(from.x, to.x, t), Lerp(from.y, to.y, t), Lerp(from.z, to.z, t), Lerp(from.w, to.w, t)}
      .Normalized();
}

Quaternion CharacterPitchIK::CalculatePitchRotation(float pitch, float deltaTime, const Quaternion& current,
                                                    enum Axis axis, bool inversePitch, const Vector3& rotateOffset,
                                                    float lerpDamping, float maxAngle) {
  if (maxAngle > 0) pitch = pitch < 180 ? std::min(pitch, maxAngle) : std::max(pitch, 360 - maxAngle);
  const Vector3 about = axis == Axis::X ? Vector3{-1, 0, 0} : axis == Axis::Y ? Vector3{0, 1, 0} : Vector3{0, 0, 1};
  const Quaternion target =
      Quaternion::Euler(about * (inversePitch ? -pitch : pitch)) * Quaternion::Euler(rotateOffset);
  return lerpDamping > 0 ? Blend(current, target, deltaTime * lerpDamping) : target;
}

}  // namespace Kalvora
