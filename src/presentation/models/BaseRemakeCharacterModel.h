// A character model that plays plain clips: what it plays for each weapon and skill, and so how long actions take and
// when they hit. Every program answers alike, whether it shows anything or not. How clips are played is up to
// AnimatorCharacterModel and AnimationCharacterModel.
#pragma once

#include "engine/task/Task.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/RemakeAnimations.h"

namespace engine {
class BaseAnimator;
class SkinnedMeshRenderer;
}  // namespace engine

namespace Kalvora {

class BaseRemakeCharacterModel : public Described<BaseRemakeCharacterModel, BaseCharacterModel> {
 public:
  BaseRemakeCharacterModel();
  ~BaseRemakeCharacterModel() override;
  static void Describe(ClassBuilder<BaseRemakeCharacterModel>& model);

  // ---- set by the designer
  Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;  // of the body, whose bones clothes follow
  Remake::DefaultAnimations defaultAnimations;           // of whatever has no set of its own
  std::vector<Remake::WeaponAnimations> weaponAnimations;
  std::vector<Remake::SkillAnimations> skillAnimations;

  // ---- what it plays; numbers are those of a weapon type or a skill
  const Remake::WeaponAnimations* TryGetWeaponAnimations(int32_t dataId) const;  // none: it has no set
  const Remake::SkillAnimations* TryGetSkillAnimations(int32_t dataId) const;
  const Remake::ActionAnimation& GetActionAnimation(AnimActionType type, int32_t dataId, int32_t index) const;
  Remake::Clip GetWeaponChargeClip(int32_t dataId, bool isLeftHand) const;
  Remake::Clip GetSkillCastClip(int32_t dataId) const;
  bool IsSkillCastClipPlayingAllLayers(int32_t dataId) const;
  bool IsDoingAction() const { return isDoingAction_; }  // an action, a cast or a charge

  ActionAnimation GetRandomRightHandAttackAnimation(int32_t weaponType, int32_t randomSeed) const override;
  ActionAnimation GetRandomLeftHandAttackAnimation(int32_t weaponType, int32_t randomSeed) const override;
  ActionAnimation GetRightHandAttackAnimation(int32_t weaponType, int32_t index) const override;
  ActionAnimation GetLeftHandAttackAnimation(int32_t weaponType, int32_t index) const override;
  ActionAnimation GetSkillActivateAnimation(int32_t skill) const override;
  ActionAnimation GetRightHandReloadAnimation(int32_t weaponType) const override;
  ActionAnimation GetLeftHandReloadAnimation(int32_t weaponType) const override;
  SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill& skill) const override;

  void SetIsResting(bool isResting) override;
  void SetEquipWeapons(const EquipWeaponsPtr& weapons) override;

 protected:
  using Task = engine::Task<>;

  void Awake() override;
  void AddingNewModel(GameObject& model, const EquipmentContainer& container) override;

  // What it plays the clips with, or none. It rests on servers, where nobody looks.
  virtual engine::BaseAnimator* Player() const = 0;
  // Gets it ready for the clips below, once.
  virtual void SetupComponent() {}
  // Plays these from now on; what a set lacks is that of the defaults.
  virtual void SetupClips(const Remake::MovementAnimations& animations) = 0;

  // One action or cast at a time: the one before breaks off.
  void StartedActionCoroutine(Task routine);
  static engine::FrameAwaiter Wait(float seconds);  // on the unscaled clock

  bool isDoingAction_ = false;

 private:
  using Attacks = std::vector<Remake::ActionAnimation>;
  const Attacks& AttackAnimations(int32_t dataId, bool isLeftHand) const;
  const Remake::ActionAnimation& ReloadAnimation(int32_t dataId, bool isLeftHand) const;
  const Remake::ActionAnimation& SkillActivateAnimation(int32_t dataId) const;

  Task actionCoroutine_;
};

}  // namespace Kalvora
