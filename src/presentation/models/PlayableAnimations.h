// What designers say of the animations that a graph plays: the records of PlayableCharacterModel.
//
//   "defaultAnimations": {
//     "idleState": { "clip": "art/models/humanoid_animations#idle" },
//     "moveStates": { "forwardState": { "clip": "art/models/humanoid_animations#run", "animSpeedRate": 1.1 } },
//     "rightHandAttackAnimations": [
//       { "state": { "clip": "art/models/humanoid_animations#attack_chop" }, "triggerDurationRates": [0.4] } ] }
//
// A state without a clip is none; what takes its place then stands in AnimationPlayableBehaviour.h.
#pragma once

#include "presentation/models/RemakeAnimations.h"

namespace engine {
class AvatarMask;
}

namespace Kalvora::Playables {

using Remake::AnimationDurationType;
using Remake::Clip;

// The clips for standing, moving, falling and lying.
struct AnimState {
  Clip clip = nullptr;
  float animSpeedRate = 0;                            // 0: 1
  float transitionDuration = 0;                       // seconds of fading in; 0: as long as the model says
  bool isAdditive = false;                            // adds what the clip changes to how the figure stands
  bool applyFootIk = false, applyPlayableIk = false;  // nothing asks for them: feet stand as the clip has them
  static void Describe(ClassBuilder<AnimState>& state);

  float GetSpeed() const { return animSpeedRate > 0 ? animSpeedRate : 1; }
};

// What a character does meanwhile, with a part of the body.
struct ActionState : AnimState {
  engine::AvatarMask* avatarMask = nullptr;  // none: the model's
  static void Describe(ClassBuilder<ActionState>& state);
};

struct MoveStates {
  AnimState forwardState, backwardState, leftState, rightState, forwardLeftState, forwardRightState, backwardLeftState,
      backwardRightState;
  static void Describe(ClassBuilder<MoveStates>& states);
};

// An attack, a skill or a reload. Its hits are parts of the clip's length.
struct ActionAnimation {
  ActionState state;
  std::vector<float> triggerDurationRates;  // rising; none: it hits once, in the middle
  AnimationDurationType durationType = AnimationDurationType::ByClipLength;
  float fixedDuration = 0;                     // seconds
  float extendDuration = 0;                    // seconds after the clip until it is over
  std::vector<engine::AudioClip*> audioClips;  // one of them sounds when it begins
  static void Describe(ClassBuilder<ActionAnimation>& animation);

  bool HasClip() const { return state.clip != nullptr; }
  float GetClipLength() const;
  float GetAnimSpeedRate() const { return state.GetSpeed(); }
  std::vector<float> GetTriggerDurations() const;  // seconds from one hit to the next, at speed 1
  float GetTotalDuration() const { return GetClipLength() + extendDuration; }
  float GetExtendDuration() const { return extendDuration; }
  engine::AudioClip* GetRandomAudioClip() const;
};

struct CharacterAnimations {
  AnimState idleState;
  MoveStates moveStates, sprintStates, walkStates;
  AnimState crouchIdleState;
  MoveStates crouchMoveStates;
  AnimState crawlIdleState;
  MoveStates crawlMoveStates;
  AnimState swimIdleState;
  MoveStates swimMoveStates;
  AnimState jumpState, fallState, landedState;
  ActionState hurtState;
  AnimState deadState;
  ActionState pickupState, rightHandChargeState, leftHandChargeState;
  // Not set: the defaults. A list without anything in it: there is no such attack.
  std::optional<std::vector<ActionAnimation>> rightHandAttackAnimations, leftHandAttackAnimations;
  ActionAnimation rightHandReloadAnimation, leftHandReloadAnimation;
};

struct DefaultAnimations : CharacterAnimations {
  ActionState skillCastState;
  ActionAnimation skillActivateAnimation;
  static void Describe(ClassBuilder<DefaultAnimations>& animations);
};

struct WeaponAnimations : CharacterAnimations, IWeaponAnims {
  class WeaponType* weaponType = nullptr;
  static void Describe(ClassBuilder<WeaponAnimations>& animations);
  class WeaponType* Data() const override { return weaponType; }
};

struct SkillAnimations : ISkillAnims {
  BaseSkill* skill = nullptr;
  ActionState castState;
  SkillActivateAnimationType activateAnimationType{};
  ActionAnimation activateAnimation;
  static void Describe(ClassBuilder<SkillAnimations>& animations);
  BaseSkill* Data() const override { return skill; }
};

}  // namespace Kalvora::Playables
