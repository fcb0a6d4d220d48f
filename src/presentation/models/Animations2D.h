// What designers say of the animations of flat figures: a clip for each way they face. The records are the same for
// clips that an Animator plays and for those that a CharacterModel2D shows itself.
//
//   "idleAnimation2D": { "down": "art/textures/hero#idle_down", "up": "art/textures/hero#idle_up", ... }
//
// A figure that looks aslant and has no clip for that is seen from the front or from behind.
#pragma once

#include "core/GameplayUtils.h"
#include "engine/animation/AnimationClip.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/AnimatedCharacterModel.h"
#include "presentation/models/AnimationClip2D.h"
#include "presentation/models/CacheAnimations.h"

namespace Kalvora {

template <class Clip>
struct Directions2D {
  Clip *down = nullptr, *up = nullptr, *left = nullptr, *right = nullptr, *downLeft = nullptr, *downRight = nullptr,
       *upLeft = nullptr, *upRight = nullptr;

  static void Describe(ClassBuilder<Directions2D>& animation) { DescribeDirections(animation); }
  template <class T>
  static void DescribeDirections(ClassBuilder<T>& animation) {
    animation
        .template Fields<&T::down, &T::up, &T::left, &T::right, &T::downLeft, &T::downRight, &T::upLeft, &T::upRight>();
  }

  Clip* GetClipByDirection(enum DirectionType2D direction) const {
    using enum DirectionType2D;
    switch (direction) {
      case Up:
        return up;
      case Left:
        return left;
      case Right:
        return right;
      case DownLeft:
        return downLeft ? downLeft : down;
      case DownRight:
        return downRight ? downRight : down;
      case UpLeft:
        return upLeft ? upLeft : up;
      case UpRight:
        return upRight ? upRight : up;
      default:
        return down;
    }
  }
};

// An attack, a skill or a reload. Its hits are parts of the clip's length.
template <class Clip>
struct Action2D : Directions2D<Clip> {
  float triggerDurationRate = 0;
  std::vector<float> multiHitTriggerDurationRates;  // rising; instead of that one
  float extraDuration = 0;                          // seconds after the clip until it is over
  std::vector<engine::AudioClip*> audioClips;       // one of them sounds when it begins

  static void Describe(ClassBuilder<Action2D>& animation) {
    Directions2D<Clip>::DescribeDirections(animation);
    animation.template Fields<&Action2D::triggerDurationRate, &Action2D::multiHitTriggerDurationRates,
                              &Action2D::extraDuration, &Action2D::audioClips>();
  }

  std::vector<float> GetTriggerDurations(float clipLength) const {  // seconds from one hit to the next, at speed 1
    if (multiHitTriggerDurationRates.empty()) return {triggerDurationRate * clipLength};
    return AnimatedCharacterModel::GetTriggerDurations(multiHitTriggerDurationRates, clipLength);
  }
  float GetTotalDuration(float clipLength) const { return extraDuration + clipLength; }
  float GetExtraDuration() const { return extraDuration; }
  engine::AudioClip* GetRandomAudioClip() const { return AudioManager::OneOf(audioClips); }
};

template <class Clip>
struct WeaponSet2D : IWeaponAnims {
  class WeaponType* weaponType = nullptr;
  Action2D<Clip> rightHandAttackAnimation, leftHandAttackAnimation, rightHandReloadAnimation, leftHandReloadAnimation;
  static void Describe(ClassBuilder<WeaponSet2D>& animations) {
    animations.template Fields<&WeaponSet2D::weaponType, &WeaponSet2D::rightHandAttackAnimation,
                               &WeaponSet2D::leftHandAttackAnimation, &WeaponSet2D::rightHandReloadAnimation,
                               &WeaponSet2D::leftHandReloadAnimation>();
  }
  class WeaponType* Data() const override { return weaponType; }
};

template <class Clip>
struct SkillSet2D : ISkillAnims {
  BaseSkill* skill = nullptr;
  SkillActivateAnimationType activateAnimationType{};
  Action2D<Clip> activateAnimation;
  template <class T>
  static void DescribeSet(ClassBuilder<T>& animations) {
    animations.template Fields<&T::skill, &T::activateAnimationType, &T::activateAnimation>();
  }
  BaseSkill* Data() const override { return skill; }
};

// ---- by an Animator
using AnimatorCharacterAnimation2D = Directions2D<engine::AnimationClip>;
using AnimatorActionAnimation2D = Action2D<engine::AnimationClip>;
using AnimatorWeaponAnimations2D = WeaponSet2D<engine::AnimationClip>;
struct AnimatorSkillAnimations2D : SkillSet2D<engine::AnimationClip> {
  AnimatorCharacterAnimation2D castClip;
  static void Describe(ClassBuilder<AnimatorSkillAnimations2D>& animations) {
    DescribeSet(animations);
    animations.Fields<&AnimatorSkillAnimations2D::castClip>();
  }
};

// ---- by sprites
using CharacterAnimation2D = Directions2D<AnimationClip2D>;
using ActionAnimation2D = Action2D<AnimationClip2D>;
using WeaponAnimations2D = WeaponSet2D<AnimationClip2D>;
struct SkillAnimations2D : SkillSet2D<AnimationClip2D> {
  CharacterAnimation2D castAnimation;
  static void Describe(ClassBuilder<SkillAnimations2D>& animations) {
    DescribeSet(animations);
    animations.Fields<&SkillAnimations2D::castAnimation>();
  }
};

}  // namespace Kalvora
