// What designers say of the clips that a character plays: the records of the models that play plain clips, by a state
// machine (AnimatorCharacterModel) or by name (AnimationCharacterModel).
//
//   "defaultAnimations": {
//     "idleClip": "art/models/wolf#idle", "moveClip": "art/models/wolf#run", "moveAnimSpeedRate": 0.9,
//     "rightHandAttackAnimations": [ { "clip": "art/models/wolf#attack" } ] }
//
// What is left out is taken from what is like it: other directions from moving ahead, everything of a weapon type from
// the defaults.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/animation/AnimationClip.h"
#include "presentation/models/CacheAnimations.h"

namespace Kalvora {
enum class SkillActivateAnimationType : int32_t;
}

namespace Kalvora::Remake {

using Clip = engine::AnimationClip*;

enum class AnimationDurationType : int32_t { ByClipLength, ByFixedDuration };

// An attack, a skill or a reload. Its hits are parts of the clip's length.
struct ActionAnimation {
  Clip clip = nullptr;                              // none: nothing is seen
  bool playClipAllLayers = false;                   // with the whole body, not only on the layer of actions
  float animSpeedRate = 0;                          // 0: 1
  std::optional<float> triggerDurationRate;         // when it hits; not set: when the clip's artist says
  std::vector<float> multiHitTriggerDurationRates;  // rising; instead of that one
  AnimationDurationType durationType = AnimationDurationType::ByClipLength;
  float fixedDuration = 0;                     // seconds
  float extendDuration = 0;                    // seconds after the clip until it is over
  std::vector<engine::AudioClip*> audioClips;  // one of them sounds when it begins
  static void Describe(ClassBuilder<ActionAnimation>& animation);

  bool HasClip() const { return clip != nullptr; }
  float GetAnimSpeedRate() const { return animSpeedRate > 0 ? animSpeedRate : 1; }
  float GetClipLength() const;
  float GetExtendDuration() const { return extendDuration; }
  float GetTotalDuration() const { return GetClipLength() + extendDuration; }
  std::vector<float> GetTriggerDurations() const;  // seconds from one hit to the next, at speed 1
  engine::AudioClip* GetRandomAudioClip() const;
};

// Standing, moving and events. Each way to move has a clip for eight directions.
struct MovementAnimations {
  Clip idleClip{}, crouchIdleClip{}, crawlIdleClip{}, swimIdleClip{};
  Clip moveClip{}, moveBackwardClip{}, moveLeftClip{}, moveRightClip{}, moveForwardLeftClip{}, moveForwardRightClip{},
      moveBackwardLeftClip{}, moveBackwardRightClip{};
  Clip sprintClip{}, sprintBackwardClip{}, sprintLeftClip{}, sprintRightClip{}, sprintForwardLeftClip{},
      sprintForwardRightClip{}, sprintBackwardLeftClip{}, sprintBackwardRightClip{};
  Clip walkClip{}, walkBackwardClip{}, walkLeftClip{}, walkRightClip{}, walkForwardLeftClip{}, walkForwardRightClip{},
      walkBackwardLeftClip{}, walkBackwardRightClip{};
  Clip crouchMoveClip{}, crouchMoveBackwardClip{}, crouchMoveLeftClip{}, crouchMoveRightClip{},
      crouchMoveForwardLeftClip{}, crouchMoveForwardRightClip{}, crouchMoveBackwardLeftClip{},
      crouchMoveBackwardRightClip{};
  Clip crawlMoveClip{}, crawlMoveBackwardClip{}, crawlMoveLeftClip{}, crawlMoveRightClip{}, crawlMoveForwardLeftClip{},
      crawlMoveForwardRightClip{}, crawlMoveBackwardLeftClip{}, crawlMoveBackwardRightClip{};
  Clip swimMoveClip{}, swimMoveBackwardClip{}, swimMoveLeftClip{}, swimMoveRightClip{}, swimMoveForwardLeftClip{},
      swimMoveForwardRightClip{}, swimMoveBackwardLeftClip{}, swimMoveBackwardRightClip{};
  Clip jumpClip{}, fallClip{}, landedClip{}, hurtClip{}, deadClip{}, pickupClip{};

  // How fast they are played.
  float idleAnimSpeedRate = 0, moveAnimSpeedRate = 0, sprintAnimSpeedRate = 0, walkAnimSpeedRate = 0,
        crouchIdleAnimSpeedRate = 0, crouchMoveAnimSpeedRate = 0, crawlIdleAnimSpeedRate = 0,
        crawlMoveAnimSpeedRate = 0, swimIdleAnimSpeedRate = 0, swimMoveAnimSpeedRate = 0, jumpAnimSpeedRate = 0,
        fallAnimSpeedRate = 0, landedAnimSpeedRate = 0, hurtAnimSpeedRate = 0, deadAnimSpeedRate = 0,
        pickupAnimSpeedRate = 0;

  // Whether editors show the other seven directions; the game doesn't read them.
  bool showMoveClipSettings = false, showSprintClipSettings = false, showWalkClipSettings = false,
       showCrouchMoveClipSettings = false, showCrawlMoveClipSettings = false, showSwimMoveClipSettings = false;

  void CompleteDirections();  // see above; ways to move that it lacks altogether are those of moving
};

struct CharacterAnimations : MovementAnimations {
  Clip rightHandChargeClip{}, leftHandChargeClip{};
  // Not set: the defaults. A list without anything in it: there is no such attack.
  std::optional<std::vector<ActionAnimation>> rightHandAttackAnimations, leftHandAttackAnimations;
  ActionAnimation rightHandReloadAnimation, leftHandReloadAnimation;
};

struct DefaultAnimations : CharacterAnimations {
  Clip skillCastClip{};
  bool playSkillCastClipAllLayers = false;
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
  Clip castClip{};  // while it is cast
  bool playCastClipAllLayers = false;
  SkillActivateAnimationType activateAnimationType{};
  ActionAnimation activateAnimation;
  static void Describe(ClassBuilder<SkillAnimations>& animations);
  BaseSkill* Data() const override { return skill; }
};

// ---------------------------------------------------------------- the same as a table

enum MoveFamily : uint8_t { MOVE, SPRINT, WALK, CROUCH_MOVE, CRAWL_MOVE, SWIM_MOVE, MOVE_FAMILIES };
enum MoveDirection : uint8_t {
  FORWARD,
  BACKWARD,
  LEFT,
  RIGHT,
  FORWARD_LEFT,
  FORWARD_RIGHT,
  BACKWARD_LEFT,
  BACKWARD_RIGHT,
  MOVE_DIRECTIONS
};

// A clip is played under this name, found here in a set, and this is its speed.
struct ClipSlot {
  std::string name;  // "__MoveForward"
  Clip MovementAnimations::* clip;
  float MovementAnimations::* rate;
};
std::span<const ClipSlot> ClipSlots();  // first those for moving, family by family
inline const ClipSlot& MoveSlot(int family, int direction) {
  return ClipSlots()[static_cast<size_t>(family * MOVE_DIRECTIONS + direction)];
}

// Names of the others.
inline constexpr std::string_view CLIP_IDLE = "__Idle", CLIP_CROUCH_IDLE = "__CrouchIdle",
                                  CLIP_CRAWL_IDLE = "__CrawlIdle", CLIP_SWIM_IDLE = "__SwimIdle", CLIP_JUMP = "__Jump",
                                  CLIP_FALL = "__Fall", CLIP_LANDED = "__Landed", CLIP_HURT = "__Hurt",
                                  CLIP_DEAD = "__Dead", CLIP_PICKUP = "__Pickup", CLIP_ACTION = "__Action",
                                  CLIP_CAST_SKILL = "__CastSkill", CLIP_WEAPON_CHARGE = "__WeaponCharge";

}  // namespace Kalvora::Remake
