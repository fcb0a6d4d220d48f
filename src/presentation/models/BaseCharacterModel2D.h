// A model of a flat figure: which clip it plays for an action, by the way it faces, and how long that takes. Unlike
// figures in 3D, a weapon type or skill that has a set has nothing else. How clips are shown is up to
// AnimatorCharacterModel2D and CharacterModel2D.
#pragma once

#include "presentation/models/Animations2D.h"

namespace Kalvora {

template <class Clip, class SkillAnimations>
class BaseCharacterModel2D : public Described<BaseCharacterModel2D<Clip, SkillAnimations>, AnimatedCharacterModel> {
 protected:
  using Animation = Directions2D<Clip>;
  using Action = Action2D<Clip>;
  using WeaponAnimations = WeaponSet2D<Clip>;

 public:
  static void Describe(ClassBuilder<BaseCharacterModel2D>& model) {
    using Self = BaseCharacterModel2D;
    model.template Fields<&Self::idleAnimation2D, &Self::moveAnimation2D, &Self::deadAnimation2D,
                          &Self::defaultAttackAnimation2D, &Self::defaultSkillCastAnimation2D,
                          &Self::defaultSkillActivateAnimation2D, &Self::defaultReloadAnimation2D,
                          &Self::weaponAnimations2D, &Self::skillAnimations2D>();
  }

  // ---- set by the designer
  Animation idleAnimation2D, moveAnimation2D, deadAnimation2D;
  // Of whatever has no set of its own; both hands strike and load alike.
  Action defaultAttackAnimation2D;
  Animation defaultSkillCastAnimation2D;
  Action defaultSkillActivateAnimation2D, defaultReloadAnimation2D;
  std::vector<WeaponAnimations> weaponAnimations2D;
  std::vector<SkillAnimations> skillAnimations2D;

  enum DirectionType2D DirectionType2D() const { return GameplayUtils::GetDirectionTypeByVector2(this->direction2D_); }

  // ---- what it plays; numbers are those of a weapon type or a skill
  const WeaponAnimations* TryGetWeaponAnimations(int32_t dataId) const {  // none: it has no set
    return CacheAnimationsManager::SetAndTryGetCacheWeaponAnimations(this->Id(), weaponAnimations2D, skillAnimations2D,
                                                                     dataId);
  }
  const SkillAnimations* TryGetSkillAnimations(int32_t dataId) const {
    return CacheAnimationsManager::SetAndTryGetCacheSkillAnimations(this->Id(), weaponAnimations2D, skillAnimations2D,
                                                                    dataId);
  }
  const Action& GetActionAnimation(AnimActionType type, int32_t dataId) const {
    static const Action NOTHING;
    const auto ofWeapon = [&](Action WeaponAnimations::* animation, const Action& otherwise) -> const Action& {
      const WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
      return animations ? animations->*animation : otherwise;
    };
    switch (type) {
      case AnimActionType::AttackRightHand:
        return ofWeapon(&WeaponAnimations::rightHandAttackAnimation, defaultAttackAnimation2D);
      case AnimActionType::AttackLeftHand:
        return ofWeapon(&WeaponAnimations::leftHandAttackAnimation, defaultAttackAnimation2D);
      case AnimActionType::ReloadRightHand:
        return ofWeapon(&WeaponAnimations::rightHandReloadAnimation, defaultReloadAnimation2D);
      case AnimActionType::ReloadLeftHand:
        return ofWeapon(&WeaponAnimations::leftHandReloadAnimation, defaultReloadAnimation2D);
      case AnimActionType::SkillRightHand:
      case AnimActionType::SkillLeftHand: {
        const SkillAnimations* animations = TryGetSkillAnimations(dataId);
        return animations ? animations->activateAnimation : defaultSkillActivateAnimation2D;
      }
      default:
        return NOTHING;
    }
  }

  // ---- how long it takes
  ActionAnimation GetRandomRightHandAttackAnimation(int32_t weaponType, int32_t /*randomSeed*/) const override {
    return GetRightHandAttackAnimation(weaponType, 0);
  }
  ActionAnimation GetRandomLeftHandAttackAnimation(int32_t weaponType, int32_t /*randomSeed*/) const override {
    return GetLeftHandAttackAnimation(weaponType, 0);
  }
  ActionAnimation GetRightHandAttackAnimation(int32_t weaponType, int32_t /*index*/) const override {
    return TimingOf(AnimActionType::AttackRightHand, weaponType);
  }
  ActionAnimation GetLeftHandAttackAnimation(int32_t weaponType, int32_t /*index*/) const override {
    return TimingOf(AnimActionType::AttackLeftHand, weaponType);
  }
  ActionAnimation GetSkillActivateAnimation(int32_t skill) const override {
    return TimingOf(AnimActionType::SkillRightHand, skill);
  }
  ActionAnimation GetRightHandReloadAnimation(int32_t weaponType) const override {
    return TimingOf(AnimActionType::ReloadRightHand, weaponType);
  }
  ActionAnimation GetLeftHandReloadAnimation(int32_t weaponType) const override {
    return TimingOf(AnimActionType::ReloadLeftHand, weaponType);
  }
  SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill& skill) const override {
    const SkillAnimations* animations = TryGetSkillAnimations(skill.DataId());
    return animations ? animations->activateAnimationType : SkillActivateAnimationType::UseActivateAnimation;
  }

 protected:
  bool IsMoving() const { return HasDirection(this->movementState_); }

 private:
  ActionAnimation TimingOf(AnimActionType type, int32_t dataId) const {
    const Action& animation = GetActionAnimation(type, dataId);
    const Clip* clip = animation.GetClipByDirection(DirectionType2D());
    if (!clip) return {};
    return {0, 1, animation.GetTriggerDurations(clip->Length()), animation.GetTotalDuration(clip->Length())};
  }
};

}  // namespace Kalvora
