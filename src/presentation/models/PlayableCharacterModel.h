// A character model that puts its animations together in a graph, without a state machine: AnimationPlayableBehaviour
// chooses how the character stands and moves, and lays actions over that.
#pragma once

#include <memory>

#include "presentation/models/CharacterModelWithSets.h"
#include "presentation/models/PlayableAnimations.h"

namespace engine {
class AnimationGraph;
class Animator;
}  // namespace engine

namespace Kalvora {

class AnimationPlayableBehaviour;

class PlayableCharacterModel
    : public Described<PlayableCharacterModel,
                       CharacterModelWithSets<Playables::DefaultAnimations, Playables::WeaponAnimations,
                                              Playables::SkillAnimations>> {
 public:
  PlayableCharacterModel();
  ~PlayableCharacterModel() override;
  static void Describe(ClassBuilder<PlayableCharacterModel>& model);

  // ---- set by the designer
  Ref<engine::Animator> animator;                  // not set: the first one, on its object or below
  engine::AvatarMask* actionAvatarMask = nullptr;  // the part of the body that acts; none: all of it
  float transitionDuration = 0.1f;                 // seconds of fading, where a state doesn't say

  // None on servers without a screen.
  engine::AnimationGraph* Graph() const { return graph_.get(); }
  AnimationPlayableBehaviour* Behaviour() const { return behaviour_; }

  const Playables::ActionState& GetSkillCastState(int32_t dataId) const;

  void SetIsResting(bool isResting) override;
  void SetEquipWeapons(const EquipWeaponsPtr& weapons) override;
  void PlayMoveAnimation() override;
  void PlayActionAnimation(AnimActionType type, int32_t dataId, int32_t index, float playSpeedMultiplier) override;
  void PlaySkillCastClip(int32_t dataId, float duration) override;
  void PlayWeaponChargeClip(int32_t dataId, bool isLeftHand) override;
  void StopActionAnimation() override;
  void StopSkillCastAnimation() override { StopActionAnimation(); }
  void StopWeaponChargeAnimation() override { StopActionAnimation(); }
  void PlayHitAnimation() override;
  void PlayJumpAnimation() override;
  void PlayPickupAnimation() override;

 protected:
  void Awake() override;
  void Start() override;
  void OnSwitchingToAnotherModel() override;
  void OnSwitchedToThisModel() override;

 private:
  friend class AnimationPlayableBehaviour;  // reads how its character moves
  using State = Playables::ActionState Playables::CharacterAnimations::*;

  void CreateGraph();
  const Playables::ActionState& Choose(const Playables::WeaponAnimations* animations, State state) const;
  void PlayMoment(State state);  // unless the character is doing something else
  Task ActionRoutine(AnimActionType type, int32_t dataId, int32_t index, float speed);
  Task CastRoutine(int32_t dataId, float duration);

  std::unique_ptr<engine::AnimationGraph> graph_;
  AnimationPlayableBehaviour* behaviour_ = nullptr;  // kept by the graph
  const class WeaponType* equippedWeaponType_ = nullptr;
};

}  // namespace Kalvora
