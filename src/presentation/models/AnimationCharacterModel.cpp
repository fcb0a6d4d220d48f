/*
 * Plays a figure's clips by name on one player, each fading into the next. SetupClips fills the
 * movement slots, while action, cast and charge clips are put into theirs just before they play.
 * PlayMoveAnimation chooses from the movement flags and gives way to an action, a cast or a
 * charge. Actions and casts run as routines, one at a time, that wait by the clock and then fade
 * to idle. isDoingAction_ marks that span and holds off the hurt and pickup clips; isCharging_
 * holds off movement.
 */
#include "presentation/models/AnimationCharacterModel.h"

#include <algorithm>

namespace Kalvora {

using engine::ClipWrap;

static const engine::Register<AnimationCharacterModel> registered;

void AnimationCharacterModel::Describe(ClassBuilder<AnimationCharacterModel>& model) {
  using Self = AnimationCharacterModel;
  model.Fields<&Self::actionClipFadeLength, &Self::idleClipFadeLength, &Self::moveClipFadeLength,
               &Self::jumpClipFadeLength, &Self::fallClipFadeLength, &Self::landClipFadeLength,
               &Self::hurtClipFadeLength, &Self::deadClipFadeLength, &Self::pickupClipFadeLength,
               &Self::legacyAnimation>();
}

// ---------------------------------------------------------------- its clips

engine::BaseAnimator* AnimationCharacterModel::Player() const { return legacyAnimation; }

void AnimationCharacterModel::SetDefaultAnimations() {
  SetupClips(defaultAnimations);
  BaseRemakeCharacterModel::SetDefaultAnimations();
}

void AnimationCharacterModel::SetupClips(const Remake::MovementAnimations& animations) {
  if (!legacyAnimation) return;
  // A clip the set lacks comes from the defaults, but the rate is always the set's own: one of 0
  // or less counts as 1, even for a default clip.
  for (const auto& [name, clip, rate] : Remake::ClipSlots())
    Install(name, animations.*clip ? animations.*clip : defaultAnimations.*clip,
            animations.*rate > 0 ? animations.*rate : 1);
  CrossFadeLegacyAnimation(Remake::CLIP_IDLE, 0, ClipWrap::Loop);
}

// Puts the clip into its slot and answers whether there is one to fade to; callers skip the fade
// otherwise.
bool AnimationCharacterModel::Install(std::string_view name, Remake::Clip clip, float speed) {
  if (!legacyAnimation) return false;
  legacyAnimation->AddClip(clip, name);
  legacyAnimation->SetSpeed(name, speed);
  return clip != nullptr;
}
bool AnimationCharacterModel::IsPlaying(std::initializer_list<std::string_view> names) const {
  return legacyAnimation &&
         std::ranges::any_of(names, [this](std::string_view name) { return legacyAnimation->IsPlaying(name); });
}

void AnimationCharacterModel::CrossFadeLegacyAnimation(std::string_view name, float fadeLength, ClipWrap wrapMode) {
  // Asking again for a clip that still plays must not start it over.
  if (!legacyAnimation || legacyAnimation->IsPlaying(name)) return;
  // The death clip plays once and then no longer counts as playing, yet PlayMoveAnimation keeps
  // asking for it. The remembered name stops it from starting again.
  if (name == Remake::CLIP_DEAD && lastFadedLegacyClipName_ == name) return;  // one dies once
  lastFadedLegacyClipName_ = name;
  legacyAnimation->wrapMode = wrapMode;
  legacyAnimation->CrossFade(name, fadeLength);
}
void AnimationCharacterModel::FadeToIdle() {
  // Fading to idle would replace the remembered name, and the next PlayMoveAnimation would start
  // the death clip anew.
  if (isDead_) return;  // it would die again
  CrossFadeLegacyAnimation(Remake::CLIP_IDLE, idleClipFadeLength, ClipWrap::Loop);
}

// ---------------------------------------------------------------- moving

void AnimationCharacterModel::PlayMoveAnimation() {
  if (isDead_) return CrossFadeLegacyAnimation(Remake::CLIP_DEAD, deadClipFadeLength, ClipWrap::Once);
  // A charge is known by its flag, since its clip may end long before the charge does. Action and
  // cast are known by their clips, so movement is free again once these have faded out, even if
  // isDoingAction_ still holds.
  if (isCharging_ || IsPlaying({Remake::CLIP_ACTION, Remake::CLIP_CAST_SKILL})) return;
  if (Has(movementState_, MovementState::IsUnderWater))
    return CrossFadeMoveAnimaton(Remake::CLIP_SWIM_IDLE, Remake::SWIM_MOVE);
  if (!Has(movementState_, MovementState::IsGrounded)) {
    // Remembered for the landing clip, which is due at the first call back on the ground.
    isLanded_ = false;
    if (!IsPlaying({Remake::CLIP_JUMP}))
      CrossFadeLegacyAnimation(Remake::CLIP_FALL, fallClipFadeLength, ClipWrap::Loop);
    return;
  }
  // The exchange marks the figure as landed whether or not there is a clip for it, so the landing
  // is shown at most once for each time in the air.
  if (!std::exchange(isLanded_, true) && legacyAnimation && legacyAnimation->Clip(Remake::CLIP_LANDED))
    return CrossFadeLegacyAnimation(Remake::CLIP_LANDED, landClipFadeLength, ClipWrap::Once);
  switch (extraMovementState_) {
    case ExtraMovementState::IsSprinting:
      return CrossFadeMoveAnimaton(Remake::CLIP_IDLE, Remake::SPRINT);
    case ExtraMovementState::IsWalking:
      return CrossFadeMoveAnimaton(Remake::CLIP_IDLE, Remake::WALK);
    case ExtraMovementState::IsCrouching:
      return CrossFadeMoveAnimaton(Remake::CLIP_CROUCH_IDLE, Remake::CROUCH_MOVE);
    case ExtraMovementState::IsCrawling:
      return CrossFadeMoveAnimaton(Remake::CLIP_CRAWL_IDLE, Remake::CRAWL_MOVE);
    default:
      return CrossFadeMoveAnimaton(Remake::CLIP_IDLE, Remake::MOVE);
  }
}

void AnimationCharacterModel::CrossFadeMoveAnimaton(std::string_view idle, Remake::MoveFamily family) {
  const auto has = [this](MovementState state) { return Has(movementState_, state); };
  const bool isLeft = has(MovementState::Left), isRight = has(MovementState::Right);
  // One past the last direction, meaning none: a figure that stands still.
  int direction = Remake::MOVE_DIRECTIONS;
  // Forward goes before backward and right before left: with Forward, Left and Right all set the
  // result is FORWARD_RIGHT.
  if (has(MovementState::Forward))
    direction = isRight ? Remake::FORWARD_RIGHT : isLeft ? Remake::FORWARD_LEFT : Remake::FORWARD;
  else if (has(MovementState::Backward))
    direction = isRight ? Remake::BACKWARD_RIGHT : isLeft ? Remake::BACKWARD_LEFT : Remake::BACKWARD;
  else if (isRight) direction = Remake::RIGHT;
  else if (isLeft) direction = Remake::LEFT;
  if (direction < Remake::MOVE_DIRECTIONS)
    return CrossFadeLegacyAnimation(Remake::MoveSlot(family, direction).name, moveClipFadeLength, ClipWrap::Loop);
  // A figure that stands still first ends the clip of what has just happened to it.
  if (!IsPlaying({Remake::CLIP_HURT, Remake::CLIP_PICKUP, Remake::CLIP_LANDED, Remake::CLIP_JUMP}))
    CrossFadeLegacyAnimation(idle, idleClipFadeLength, ClipWrap::Loop);
}

// ---------------------------------------------------------------- actions

void AnimationCharacterModel::PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index,
                                                  float playSpeedMultiplier) {
  // A charge ends in the action it leads to; left set, the flag would block movement after the
  // action.
  isCharging_ = false;
  StartedActionCoroutine(ActionRoutine(type, dataId, index, playSpeedMultiplier));
}
void AnimationCharacterModel::PlaySkillCastClip(int32_t dataId, float duration) {
  isCharging_ = false;
  StartedActionCoroutine(CastRoutine(dataId, duration));
}

engine::Task<> AnimationCharacterModel::ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed) {
  isDoingAction_ = true;
  const Remake::ActionAnimation& animation = GetActionAnimation(type, dataId, index);
  // Read before the first wait, so that nothing after it has to reach through the reference.
  const float length = animation.GetClipLength(), extendDuration = animation.GetExtendDuration();
  const bool isSeen = animation.clip != nullptr;
  PlaySound(animation.GetRandomAudioClip());
  if (isSeen && Install(Remake::CLIP_ACTION, animation.clip, speed))
    CrossFadeLegacyAnimation(Remake::CLIP_ACTION, actionClipFadeLength, ClipWrap::Once);
  // Timed by the set's length, not by the player, so an action lasts as long where no clip is
  // seen. A length of 1.2 at speed 2 waits 0.6 seconds; speed 0 gives infinity, which Wait cuts to
  // an hour.
  if (length > 0) co_await Wait(length / speed);
  if (isSeen) FadeToIdle();
  // The figure already idles here but still counts as busy.
  if (extendDuration > 0) co_await Wait(extendDuration / speed);
  isDoingAction_ = false;
}
engine::Task<> AnimationCharacterModel::CastRoutine(int32_t dataId, float duration) {
  isDoingAction_ = true;
  // Looped, because the caller sets the duration: a clip of 1 second is seen three times in a cast
  // of 3.
  if (Install(Remake::CLIP_CAST_SKILL, GetSkillCastClip(dataId)))
    CrossFadeLegacyAnimation(Remake::CLIP_CAST_SKILL, actionClipFadeLength, ClipWrap::Loop);
  if (duration > 0) co_await Wait(duration);
  FadeToIdle();
  isDoingAction_ = false;
}

void AnimationCharacterModel::PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) {
  StartedActionCoroutine({});  // its end would be the end of this
  isDoingAction_ = true;
  // Without a clip the flag stays off and the figure may move, though it still counts as busy.
  isCharging_ = Install(Remake::CLIP_WEAPON_CHARGE, GetWeaponChargeClip(dataId, isLeftHand));
  if (isCharging_) CrossFadeLegacyAnimation(Remake::CLIP_WEAPON_CHARGE, actionClipFadeLength, ClipWrap::Once);
}

void AnimationCharacterModel::StopActionAnimation() {
  isCharging_ = isDoingAction_ = false;
  FadeToIdle();
}

// ---------------------------------------------------------------- moments

void AnimationCharacterModel::PlayHitAnimation() {
  if (!isDoingAction_ && !isDead_) CrossFadeLegacyAnimation(Remake::CLIP_HURT, hurtClipFadeLength, ClipWrap::Once);
}
void AnimationCharacterModel::PlayJumpAnimation() {
  CrossFadeLegacyAnimation(Remake::CLIP_JUMP, jumpClipFadeLength, ClipWrap::Once);
}
void AnimationCharacterModel::PlayPickupAnimation() {
  if (!isDoingAction_) CrossFadeLegacyAnimation(Remake::CLIP_PICKUP, pickupClipFadeLength, ClipWrap::Once);
}
float AnimationCharacterModel::GetJumpAnimationDuration() const {
  const Remake::Clip clip = legacyAnimation ? legacyAnimation->Clip(Remake::CLIP_JUMP) : nullptr;
  // Counts the speed the clip was installed with: 1 second at speed 2 lasts 0.5. Without a player
  // or a clip it is 0.
  return clip ? clip->Length() / legacyAnimation->Speed(Remake::CLIP_JUMP) : 0;
}

}  // namespace Kalvora
