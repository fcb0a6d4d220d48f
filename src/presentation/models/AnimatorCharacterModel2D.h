// A model of a flat figure whose pictures a state machine shows. The controller has states for standing, moving, lying
// dead, acting and casting, with clips called "__IdleDown", "__MoveUpLeft", "__Sprint...", "__Dead...", "__Action..."
// and "__CastSkill..."; the model puts its own in their place and tells the controller how its character moves:
//
//   DirectionX, DirectionY     where it faces
//   MoveSpeed                  1 moving, 2 sprinting
//   IsDead, DoAction, IsCastingSkill
//   MoveSpeedMultiplier, ActionSpeedMultiplier
//
// Actions and casts begin the states named below. assets/figures/Flat.json is such a controller.
#pragma once

#include <memory>

#include "presentation/models/BaseCharacterModel2D.h"

namespace engine {
class Animator;
class AnimatorController;
class AnimatorOverrideController;
}  // namespace engine

namespace Kalvora {

class AnimatorCharacterModel2D
    : public Described<AnimatorCharacterModel2D,
                       BaseCharacterModel2D<engine::AnimationClip, AnimatorSkillAnimations2D>> {
 public:
  enum class AnimatorControllerType : int32_t { FourDirections, EightDirections, Custom };
  AnimatorCharacterModel2D();
  ~AnimatorCharacterModel2D() override;
  static void Describe(ClassBuilder<AnimatorCharacterModel2D>& model);

  // ---- set by the designer
  AnimatorCharacterAnimation2D runAnimation2D;  // sprinting
  // With four directions, a figure that looks exactly aslant looks up or down.
  AnimatorControllerType controllerType = AnimatorControllerType::FourDirections;
  Ref<engine::Animator> animator;
  engine::AnimatorController* animatorController = nullptr;
  std::string actionStateName = "Action", castSkillStateName = "CastSkill";

  // The controller with this character's clips.
  engine::AnimatorOverrideController* CacheAnimatorController() const { return cacheAnimatorController_.get(); }

  void SetIsResting(bool isResting) override;
  void SetDefaultAnimations() override;
  void PlayMoveAnimation() override;
  void PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index, float playSpeedMultiplier) override;
  void PlaySkillCastClip(int32_t dataId, float duration) override;
  void StopActionAnimation() override;
  void StopSkillCastAnimation() override;

 protected:
  void Awake() override;

 private:
  void Install(std::string_view group, const AnimatorCharacterAnimation2D& animation);
  Task ActionRoutine(AnimActionType type, int32_t dataId, float speed);
  Task CastRoutine(int32_t dataId, float duration);

  std::unique_ptr<engine::AnimatorOverrideController> cacheAnimatorController_;
};

}  // namespace Kalvora
