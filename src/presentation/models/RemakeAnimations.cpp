#include "presentation/models/RemakeAnimations.h"

#include "engine/sound/AudioClip.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/AnimatedCharacterModel.h"

namespace Kalvora::Remake {

// ---------------------------------------------------------------- actions

void ActionAnimation::Describe(ClassBuilder<ActionAnimation>& animation) {
  animation.Fields<&ActionAnimation::clip, &ActionAnimation::playClipAllLayers, &ActionAnimation::animSpeedRate,
                   &ActionAnimation::triggerDurationRate, &ActionAnimation::multiHitTriggerDurationRates,
                   &ActionAnimation::durationType, &ActionAnimation::fixedDuration, &ActionAnimation::extendDuration,
                   &ActionAnimation::audioClips>();
}

float ActionAnimation::GetClipLength() const {
  if (durationType == AnimationDurationType::ByFixedDuration) return fixedDuration;
  return clip ? clip->Length() : 0;
}

std::vector<float> ActionAnimation::GetTriggerDurations() const {
  const float length = GetClipLength();
  if (multiHitTriggerDurationRates.empty()) return {length * triggerDurationRate.value_or(clip ? clip->HitTime() : 0)};
  return AnimatedCharacterModel::GetTriggerDurations(multiHitTriggerDurationRates, length);
}
engine::AudioClip* ActionAnimation::GetRandomAudioClip() const { return AudioManager::OneOf(audioClips); }

// ---------------------------------------------------------------- fields

template <class T>
static void DescribeCharacterAnimations(ClassBuilder<T>& animations) {
  animations
      .template Fields<&T::idleClip, &T::idleAnimSpeedRate, &T::showMoveClipSettings, &T::moveClip,
                       &T::moveBackwardClip, &T::moveLeftClip, &T::moveRightClip, &T::moveForwardLeftClip,
                       &T::moveForwardRightClip, &T::moveBackwardLeftClip, &T::moveBackwardRightClip,
                       &T::moveAnimSpeedRate, &T::showSprintClipSettings, &T::sprintClip, &T::sprintBackwardClip,
                       &T::sprintLeftClip, &T::sprintRightClip, &T::sprintForwardLeftClip, &T::sprintForwardRightClip,
                       &T::sprintBackwardLeftClip, &T::sprintBackwardRightClip, &T::sprintAnimSpeedRate,
                       &T::showWalkClipSettings, &T::walkClip, &T::walkBackwardClip, &T::walkLeftClip,
                       &T::walkRightClip, &T::walkForwardLeftClip, &T::walkForwardRightClip, &T::walkBackwardLeftClip,
                       &T::walkBackwardRightClip, &T::walkAnimSpeedRate>()
      .template Fields<&T::crouchIdleClip, &T::crouchIdleAnimSpeedRate, &T::showCrouchMoveClipSettings,
                       &T::crouchMoveClip, &T::crouchMoveBackwardClip, &T::crouchMoveLeftClip, &T::crouchMoveRightClip,
                       &T::crouchMoveForwardLeftClip, &T::crouchMoveForwardRightClip, &T::crouchMoveBackwardLeftClip,
                       &T::crouchMoveBackwardRightClip, &T::crouchMoveAnimSpeedRate, &T::crawlIdleClip,
                       &T::crawlIdleAnimSpeedRate, &T::showCrawlMoveClipSettings, &T::crawlMoveClip,
                       &T::crawlMoveBackwardClip, &T::crawlMoveLeftClip, &T::crawlMoveRightClip,
                       &T::crawlMoveForwardLeftClip, &T::crawlMoveForwardRightClip, &T::crawlMoveBackwardLeftClip,
                       &T::crawlMoveBackwardRightClip, &T::crawlMoveAnimSpeedRate>()
      .template Fields<&T::swimIdleClip, &T::swimIdleAnimSpeedRate, &T::showSwimMoveClipSettings, &T::swimMoveClip,
                       &T::swimMoveBackwardClip, &T::swimMoveLeftClip, &T::swimMoveRightClip,
                       &T::swimMoveForwardLeftClip, &T::swimMoveForwardRightClip, &T::swimMoveBackwardLeftClip,
                       &T::swimMoveBackwardRightClip, &T::swimMoveAnimSpeedRate, &T::jumpClip, &T::jumpAnimSpeedRate,
                       &T::fallClip, &T::fallAnimSpeedRate, &T::landedClip, &T::landedAnimSpeedRate, &T::hurtClip,
                       &T::hurtAnimSpeedRate, &T::deadClip, &T::deadAnimSpeedRate, &T::pickupClip,
                       &T::pickupAnimSpeedRate>()
      .template Fields<&T::rightHandChargeClip, &T::leftHandChargeClip, &T::rightHandAttackAnimations,
                       &T::leftHandAttackAnimations, &T::rightHandReloadAnimation, &T::leftHandReloadAnimation>();
}
void DefaultAnimations::Describe(ClassBuilder<DefaultAnimations>& animations) {
  DescribeCharacterAnimations(animations);
  animations.Fields<&DefaultAnimations::skillCastClip, &DefaultAnimations::playSkillCastClipAllLayers,
                    &DefaultAnimations::skillActivateAnimation>();
}
void WeaponAnimations::Describe(ClassBuilder<WeaponAnimations>& animations) {
  animations.Fields<&WeaponAnimations::weaponType>();
  DescribeCharacterAnimations(animations);
}
void SkillAnimations::Describe(ClassBuilder<SkillAnimations>& animations) {
  animations.Fields<&SkillAnimations::skill, &SkillAnimations::castClip, &SkillAnimations::playCastClipAllLayers,
                    &SkillAnimations::activateAnimationType, &SkillAnimations::activateAnimation>();
}

// ---------------------------------------------------------------- tables

std::span<const ClipSlot> ClipSlots() {
  using M = MovementAnimations;
  static const std::vector<ClipSlot> slots = [] {
    constexpr std::string_view DIRECTIONS[MOVE_DIRECTIONS] = {
        "Forward", "Backward", "Left", "Right", "ForwardLeft", "ForwardRight", "BackwardLeft", "BackwardRight"};
    struct Family {
      std::string_view name;
      float M::* rate;
      Clip M::* clips[MOVE_DIRECTIONS];
    };
    const Family families[MOVE_FAMILIES] = {
        {"__Move",
         &M::moveAnimSpeedRate,
         {&M::moveClip, &M::moveBackwardClip, &M::moveLeftClip, &M::moveRightClip, &M::moveForwardLeftClip,
          &M::moveForwardRightClip, &M::moveBackwardLeftClip, &M::moveBackwardRightClip}},
        {"__Sprint",
         &M::sprintAnimSpeedRate,
         {&M::sprintClip, &M::sprintBackwardClip, &M::sprintLeftClip, &M::sprintRightClip, &M::sprintForwardLeftClip,
          &M::sprintForwardRightClip, &M::sprintBackwardLeftClip, &M::sprintBackwardRightClip}},
        {"__Walk",
         &M::walkAnimSpeedRate,
         {&M::walkClip, &M::walkBackwardClip, &M::walkLeftClip, &M::walkRightClip, &M::walkForwardLeftClip,
          &M::walkForwardRightClip, &M::walkBackwardLeftClip, &M::walkBackwardRightClip}},
        {"__CrouchMove",
         &M::crouchMoveAnimSpeedRate,
         {&M::crouchMoveClip, &M::crouchMoveBackwardClip, &M::crouchMoveLeftClip, &M::crouchMoveRightClip,
          &M::crouchMoveForwardLeftClip, &M::crouchMoveForwardRightClip, &M::crouchMoveBackwardLeftClip,
          &M::crouchMoveBackwardRightClip}},
        {"__CrawlMove",
         &M::crawlMoveAnimSpeedRate,
         {&M::crawlMoveClip, &M::crawlMoveBackwardClip, &M::crawlMoveLeftClip, &M::crawlMoveRightClip,
          &M::crawlMoveForwardLeftClip, &M::crawlMoveForwardRightClip, &M::crawlMoveBackwardLeftClip,
          &M::crawlMoveBackwardRightClip}},
        {"__SwimMove",
         &M::swimMoveAnimSpeedRate,
         {&M::swimMoveClip, &M::swimMoveBackwardClip, &M::swimMoveLeftClip, &M::swimMoveRightClip,
          &M::swimMoveForwardLeftClip, &M::swimMoveForwardRightClip, &M::swimMoveBackwardLeftClip,
          &M::swimMoveBackwardRightClip}}};
    std::vector<ClipSlot> made;
    for (const Family& family : families)
      for (size_t i = 0; i < MOVE_DIRECTIONS; ++i)
        made.push_back({engine::Str(family.name, DIRECTIONS[i]), family.clips[i], family.rate});
    const auto add = [&](std::string_view name, Clip M::* clip, float M::* rate) {
      made.push_back({std::string(name), clip, rate});
    };
    add(CLIP_IDLE, &M::idleClip, &M::idleAnimSpeedRate);
    add(CLIP_CROUCH_IDLE, &M::crouchIdleClip, &M::crouchIdleAnimSpeedRate);
    add(CLIP_CRAWL_IDLE, &M::crawlIdleClip, &M::crawlIdleAnimSpeedRate);
    add(CLIP_SWIM_IDLE, &M::swimIdleClip, &M::swimIdleAnimSpeedRate);
    add(CLIP_JUMP, &M::jumpClip, &M::jumpAnimSpeedRate);
    add(CLIP_FALL, &M::fallClip, &M::fallAnimSpeedRate);
    add(CLIP_LANDED, &M::landedClip, &M::landedAnimSpeedRate);
    add(CLIP_HURT, &M::hurtClip, &M::hurtAnimSpeedRate);
    add(CLIP_DEAD, &M::deadClip, &M::deadAnimSpeedRate);
    add(CLIP_PICKUP, &M::pickupClip, &M::pickupAnimSpeedRate);
    return made;
  }();
  return slots;
}

void MovementAnimations::CompleteDirections() {
  const auto complete = [](Clip& clip, Clip otherwise) {
    if (!clip) clip = otherwise;
  };
  for (int family = MOVE; family < MOVE_FAMILIES; ++family) {
    const auto clip = [&](int direction) -> Clip& { return this->*MoveSlot(family, direction).clip; };
    complete(clip(FORWARD), moveClip);
    for (const int direction : {BACKWARD, LEFT, RIGHT, FORWARD_LEFT, FORWARD_RIGHT})
      complete(clip(direction), clip(FORWARD));
    for (const int direction : {BACKWARD_LEFT, BACKWARD_RIGHT}) complete(clip(direction), clip(BACKWARD));
  }
  for (Clip* idle : {&crouchIdleClip, &crawlIdleClip, &swimIdleClip}) complete(*idle, idleClip);
}

}  // namespace Kalvora::Remake
