// A character model that plays its clips by a state machine. The controller has states for standing, moving and events,
// with clips called "__Idle", "__MoveForward" and so on (RemakeAnimations.h); the model puts its own in their place and
// tells the controller how its character moves:
//
//   MoveSpeed, SideMoveSpeed           ahead and to the right: 0.5 walking, 1, 2 sprinting; below 0 the other way
//   MoveType                           1 crouching, 2 crawling
//   IsDead, IsGrounded, IsUnderWater
//   Hurt, Jump, Pickup                 triggers
//   DoAction, IsCastingSkill, IsWeaponCharge; DoActionAllLayers, IsCastingSkillAllLayers: with the whole body
//   MoveSpeedMultiplier ...            how fast clips are played
//
// Actions and casts begin the states named below. assets/figures/Walking.json is such a controller.
#pragma once

#include <memory>

#include "presentation/models/BaseRemakeCharacterModel.h"

namespace engine {
class Animator;
class AnimatorController;
class AnimatorOverrideController;
}  // namespace engine

namespace Kalvora {

class AnimatorCharacterModel : public Described<AnimatorCharacterModel, BaseRemakeCharacterModel> {
 public:
  enum class AnimatorControllerType : int32_t { Simple, Advance, Custom };
  AnimatorCharacterModel();
  ~AnimatorCharacterModel() override;
  static void Describe(ClassBuilder<AnimatorCharacterModel>& model);

  // ---- set by the designer
  float movementDampingTme = 0.1f;                                         // seconds until a change of its way is seen
  AnimatorControllerType controllerType = AnimatorControllerType::Simple;  // for editors
  Ref<engine::Animator> animator;  // not set: the nearest one, on its object, below or above it
  engine::AnimatorController* animatorController = nullptr;
  int32_t actionStateLayer = 0;                                   // of actions that don't take the whole body
  std::vector<std::string> actionStateNames{"Action", "Action"};  // by layer
  int32_t castSkillStateLayer = 0;
  std::vector<std::string> castSkillStateNames{"CastSkill", "CastSkill"};

  // The controller with this character's clips.
  engine::AnimatorOverrideController* CacheAnimatorController() const { return cacheAnimatorController_.get(); }

  void SetDefaultAnimations() override;
  void PlayMoveAnimation() override;
  void PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index, float playSpeedMultiplier) override;
  void PlaySkillCastClip(int32_t dataId, float duration) override;
  void PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) override;
  void StopActionAnimation() override;
  void StopSkillCastAnimation() override;
  void StopWeaponChargeAnimation() override;
  void PlayHitAnimation() override;
  void PlayJumpAnimation() override;
  void PlayPickupAnimation() override;
  float GetJumpAnimationDuration() const override;

 protected:
  engine::BaseAnimator* Player() const override;
  void SetupComponent() override;
  void SetupClips(const Remake::MovementAnimations& animations) override;

 private:
  struct ActionStates;  // how actions and casts differ
  void TakeAnimator();
  bool IsShown() const;
  void StopAll();
  void Stop(std::initializer_list<int32_t> parameters);
  bool StartState(const ActionStates& states, Remake::Clip clip, float speed, bool isOnAllLayers);
  Task ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed);
  Task CastRoutine(int32_t dataId, float duration);
  Task Fire(int32_t trigger);

  std::unique_ptr<engine::AnimatorOverrideController> cacheAnimatorController_;
  Remake::MovementAnimations shown_;  // the clips it has now, all speeds above 0
  struct Moves {
    MovementState movementState;
    ExtraMovementState extraMovementState;
    float speed;
    bool isDead, isFrozen;
    bool operator==(const Moves&) const = default;
  };
  std::optional<Moves> told_;  // to the animator, once it has come to that; none: it hasn't yet
  bool knowsRates_ = false;    // the animator, those that only change with the clips
};

}  // namespace Kalvora
