// Which animation a figure in 3D plays for an action: the same rules for those of plain clips (RemakeAnimations.h) and
// those of a graph (PlayableAnimations.h). A weapon type or skill without a set has the defaults, and so has a set for
// what it leaves out.
#pragma once

#include "core/GenericUtils.h"
#include "gamedata/BaseSkill.h"
#include "presentation/models/AnimatedCharacterModel.h"
#include "presentation/models/CacheAnimations.h"
#include "presentation/models/SharedList.h"

namespace Kalvora {

template <class DefaultAnimations, class WeaponAnimations, class SkillAnimations>
class CharacterModelWithSets
    : public Described<CharacterModelWithSets<DefaultAnimations, WeaponAnimations, SkillAnimations>,
                       AnimatedCharacterModel> {
  using Action = decltype(DefaultAnimations::skillActivateAnimation);
  using Attacks = std::vector<Action>;

 public:
  static void Describe(ClassBuilder<CharacterModelWithSets>& model) {
    model.template Fields<&CharacterModelWithSets::defaultAnimations, &CharacterModelWithSets::weaponAnimations,
                          &CharacterModelWithSets::skillAnimations>();
  }

  // ---- set by the designer
  DefaultAnimations defaultAnimations;  // of whatever has no set of its own
  SharedList<WeaponAnimations> weaponAnimations;
  SharedList<SkillAnimations> skillAnimations;

  // ---- what it plays; numbers are those of a weapon type or a skill
  const WeaponAnimations* TryGetWeaponAnimations(int32_t dataId) const {  // none: it has no set
    return CacheAnimationsManager::SetAndTryGetCacheWeaponAnimations(this->Id(), *weaponAnimations, *skillAnimations,
                                                                     dataId);
  }
  const SkillAnimations* TryGetSkillAnimations(int32_t dataId) const {
    return CacheAnimationsManager::SetAndTryGetCacheSkillAnimations(this->Id(), *weaponAnimations, *skillAnimations,
                                                                    dataId);
  }
  const Action& GetActionAnimation(AnimActionType type, int32_t dataId, int32_t index) const {
    static const Action NOTHING;
    switch (type) {
      case AnimActionType::AttackRightHand:
      case AnimActionType::AttackLeftHand: {
        const Attacks& attacks = AttackAnimations(dataId, type == AnimActionType::AttackLeftHand);
        if (attacks.empty()) return NOTHING;
        const auto place = static_cast<size_t>(index);
        return attacks[index >= 0 && place < attacks.size() ? place : 0];
      }
      case AnimActionType::ReloadRightHand:
      case AnimActionType::ReloadLeftHand:
        return ReloadAnimation(dataId, type == AnimActionType::ReloadLeftHand);
      case AnimActionType::SkillRightHand:
      case AnimActionType::SkillLeftHand:
        return SkillActivateAnimation(dataId);
      default:
        return NOTHING;
    }
  }

  // ---- how long it takes
  ActionAnimation GetRandomRightHandAttackAnimation(int32_t weaponType, int32_t randomSeed) const override {
    return GetRightHandAttackAnimation(weaponType, Draw(randomSeed, AttackAnimations(weaponType, false)));
  }
  ActionAnimation GetRandomLeftHandAttackAnimation(int32_t weaponType, int32_t randomSeed) const override {
    return GetLeftHandAttackAnimation(weaponType, Draw(randomSeed, AttackAnimations(weaponType, true)));
  }
  ActionAnimation GetRightHandAttackAnimation(int32_t weaponType, int32_t index) const override {
    return TimingAt(AttackAnimations(weaponType, false), index);
  }
  ActionAnimation GetLeftHandAttackAnimation(int32_t weaponType, int32_t index) const override {
    return TimingAt(AttackAnimations(weaponType, true), index);
  }
  ActionAnimation GetSkillActivateAnimation(int32_t skill) const override {
    return TimingOf(SkillActivateAnimation(skill));
  }
  ActionAnimation GetRightHandReloadAnimation(int32_t weaponType) const override {
    return TimingOf(ReloadAnimation(weaponType, false));
  }
  ActionAnimation GetLeftHandReloadAnimation(int32_t weaponType) const override {
    return TimingOf(ReloadAnimation(weaponType, true));
  }
  SkillActivateAnimationType UseSkillActivateAnimationType(const BaseSkill& skill) const override {
    const SkillAnimations* animations = TryGetSkillAnimations(skill.DataId());
    return animations ? animations->activateAnimationType : SkillActivateAnimationType::UseActivateAnimation;
  }

 private:
  const Attacks& AttackAnimations(int32_t dataId, bool isLeftHand) const {
    static const Attacks NONE;
    const auto field =
        isLeftHand ? &DefaultAnimations::leftHandAttackAnimations : &DefaultAnimations::rightHandAttackAnimations;
    const WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
    const auto& attacks = animations && animations->*field ? animations->*field : defaultAnimations.*field;
    return attacks ? *attacks : NONE;
  }
  const Action& ReloadAnimation(int32_t dataId, bool isLeftHand) const {
    const auto field =
        isLeftHand ? &DefaultAnimations::leftHandReloadAnimation : &DefaultAnimations::rightHandReloadAnimation;
    const WeaponAnimations* animations = TryGetWeaponAnimations(dataId);
    return animations && (animations->*field).HasClip() ? animations->*field : defaultAnimations.*field;
  }
  const Action& SkillActivateAnimation(int32_t dataId) const {
    const SkillAnimations* animations = TryGetSkillAnimations(dataId);
    return animations && animations->activateAnimation.HasClip() ? animations->activateAnimation
                                                                 : defaultAnimations.skillActivateAnimation;
  }

  static int32_t Draw(int32_t randomSeed, const Attacks& attacks) {
    return GenericUtils::RandomInt(randomSeed, 0, static_cast<int32_t>(attacks.size()));
  }
  static ActionAnimation TimingOf(const Action& animation, int32_t index = 0) {
    return {index, animation.GetAnimSpeedRate(), animation.GetTriggerDurations(), animation.GetTotalDuration()};
  }
  static ActionAnimation TimingAt(const Attacks& attacks, int32_t index) {
    const auto place = static_cast<size_t>(index);
    return index >= 0 && place < attacks.size() ? TimingOf(attacks[place], index) : ActionAnimation{};
  }
};

}  // namespace Kalvora
