// How a character looks and moves: what it plays for each action, wears, and holds. The kinds of animation behind it
// differ; a model that has no clips at all answers with actions that take no time.
#pragma once

#include "character/CharacterRecords.h"
#include "entities/CharacterActions.h"
#include "entities/EntityModels.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

enum class SkillActivateAnimationType : int32_t { UseActivateAnimation, UseAttackAnimation };

class BaseCharacterModel : public Described<BaseCharacterModel, GameEntityModel>,
                           public virtual IMoveableModel,
                           public virtual IJumppableModel,
                           public virtual IPickupableModel,
                           public virtual IDeadlyModel,
                           public virtual IHittableModel {
 public:
  // ---- how long an action is, and when in it something happens: the same on every program
  virtual ActionAnimation GetRandomRightHandAttackAnimation(int32_t /*weaponType*/, int32_t /*randomSeed*/) const {
    return {};
  }
  virtual ActionAnimation GetRandomLeftHandAttackAnimation(int32_t /*weaponType*/, int32_t /*randomSeed*/) const {
    return {};
  }
  virtual ActionAnimation GetRightHandAttackAnimation(int32_t /*weaponType*/, int32_t /*index*/) const { return {}; }
  virtual ActionAnimation GetLeftHandAttackAnimation(int32_t /*weaponType*/, int32_t /*index*/) const { return {}; }
  virtual ActionAnimation GetSkillActivateAnimation(int32_t /*skill*/) const { return {}; }
  virtual ActionAnimation GetRightHandReloadAnimation(int32_t /*weaponType*/) const { return {}; }
  virtual ActionAnimation GetLeftHandReloadAnimation(int32_t /*weaponType*/) const { return {}; }
  virtual SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill& /*skill*/) const { return {}; }

  // ---- playing it
  virtual void PlayMoveAnimation() {}  // what fits the state below; each frame
  virtual void PlayActionAnimation(AnimActionType /*type*/, int32_t /*dataId*/, int32_t /*index*/, float /*speed*/) {}
  virtual void StopActionAnimation() {}
  virtual void PlaySkillCastClip(int32_t /*skill*/, float /*duration*/) {}
  virtual void StopSkillCastAnimation() {}
  virtual void PlayWeaponChargeClip(int32_t /*weaponType*/, bool /*isLeftHand*/) {}
  virtual void StopWeaponChargeAnimation() {}
  virtual void PlayEquippedWeaponLaunch(bool /*isLeftHand*/) {}
  virtual void PlayEquippedWeaponReload(bool /*isLeftHand*/) {}
  virtual void PlayEquippedWeaponCharge(bool /*isLeftHand*/) {}
  virtual void PlaySound(engine::AudioClip* /*clip*/) {}
  void PlayJumpAnimation() override {}
  float GetJumpAnimationDuration() const override { return 0; }
  void PlayPickupAnimation() override {}
  void PlayHitAnimation() override {}
  virtual void SetDefaultAnimations();  // alive, standing on the ground, looking down the screen

  // ---- what it shows
  virtual void SetEquipWeapons(const EquipWeaponsPtr& weapons) { equipWeapons_ = weapons; }
  virtual void SetEquipItems(const CharacterItemList& /*items*/) {}
  virtual void SetBuffs(const RecordList<CharacterBuffPtr>& /*buffs*/) {}
  virtual GameObject* GetRightHandMissileDamageTransform() const {
    return nullptr;
  }  // where shots of that weapon begin
  virtual GameObject* GetLeftHandMissileDamageTransform() const { return nullptr; }
  void SetIsDead(bool isDead) override { isDead_ = isDead; }
  void SetMoveAnimationSpeedMultiplier(float multiplier) override { moveAnimationSpeedMultiplier_ = multiplier; }
  void SetMovementState(MovementState movementState, ExtraMovementState extraMovementState, const Vector2& direction2D,
                        bool isFreezeAnimation) override;

 protected:
  // For the kinds of animation.
  virtual void OnSwitchingToAnotherModel() {}
  virtual void OnSwitchedToThisModel() {}
  virtual void AddingNewModel(GameObject& /*model*/, const std::string& /*equipSocket*/) {}  // worn or held from now on

  bool isDead_ = false, isFreezeAnimation_ = false;
  float moveAnimationSpeedMultiplier_ = 1;
  MovementState movementState_ = MovementState::None;
  ExtraMovementState extraMovementState_ = ExtraMovementState::None;
  Vector2 direction2D_;
  EquipWeaponsPtr equipWeapons_;  // as given last
};

}  // namespace Kalvora
