#include "presentation/models/PlayableAnimations.h"

#include "engine/animation/AvatarMask.h"
#include "engine/sound/AudioClip.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/AnimatedCharacterModel.h"

namespace Kalvora::Playables {

// ---------------------------------------------------------------- actions

float ActionAnimation::GetClipLength() const {
  if (durationType == AnimationDurationType::ByFixedDuration) return fixedDuration;
  return state.clip ? state.clip->Length() : 0;
}
std::vector<float> ActionAnimation::GetTriggerDurations() const {
  constexpr float MIDDLE = 0.5f;
  if (triggerDurationRates.empty()) return {GetClipLength() * MIDDLE};
  return AnimatedCharacterModel::GetTriggerDurations(triggerDurationRates, GetClipLength());
}
engine::AudioClip* ActionAnimation::GetRandomAudioClip() const { return AudioManager::OneOf(audioClips); }

// ---------------------------------------------------------------- fields

template <class T>
static void DescribeState(ClassBuilder<T>& state) {
  state.template Fields<&T::clip, &T::animSpeedRate, &T::transitionDuration, &T::isAdditive, &T::applyFootIk,
                        &T::applyPlayableIk>();
}
void AnimState::Describe(ClassBuilder<AnimState>& state) { DescribeState(state); }
void ActionState::Describe(ClassBuilder<ActionState>& state) {
  DescribeState(state);
  state.Fields<&ActionState::avatarMask>();
}
void MoveStates::Describe(ClassBuilder<MoveStates>& states) {
  states.Fields<&MoveStates::forwardState, &MoveStates::backwardState, &MoveStates::leftState, &MoveStates::rightState,
                &MoveStates::forwardLeftState, &MoveStates::forwardRightState, &MoveStates::backwardLeftState,
                &MoveStates::backwardRightState>();
}
void ActionAnimation::Describe(ClassBuilder<ActionAnimation>& animation) {
  animation.Fields<&ActionAnimation::state, &ActionAnimation::triggerDurationRates, &ActionAnimation::durationType,
                   &ActionAnimation::fixedDuration, &ActionAnimation::extendDuration, &ActionAnimation::audioClips>();
}

template <class T>
static void DescribeCharacterAnimations(ClassBuilder<T>& animations) {
  animations.template Fields<&T::idleState, &T::moveStates, &T::sprintStates, &T::walkStates, &T::crouchIdleState,
                             &T::crouchMoveStates, &T::crawlIdleState, &T::crawlMoveStates, &T::swimIdleState,
                             &T::swimMoveStates, &T::jumpState, &T::fallState, &T::landedState, &T::hurtState,
                             &T::deadState, &T::pickupState, &T::rightHandChargeState, &T::leftHandChargeState,
                             &T::rightHandAttackAnimations, &T::leftHandAttackAnimations, &T::rightHandReloadAnimation,
                             &T::leftHandReloadAnimation>();
}
void DefaultAnimations::Describe(ClassBuilder<DefaultAnimations>& animations) {
  DescribeCharacterAnimations(animations);
  animations.Fields<&DefaultAnimations::skillCastState, &DefaultAnimations::skillActivateAnimation>();
}
void WeaponAnimations::Describe(ClassBuilder<WeaponAnimations>& animations) {
  animations.Fields<&WeaponAnimations::weaponType>();
  DescribeCharacterAnimations(animations);
}
void SkillAnimations::Describe(ClassBuilder<SkillAnimations>& animations) {
  animations.Fields<&SkillAnimations::skill, &SkillAnimations::castState, &SkillAnimations::activateAnimationType,
                    &SkillAnimations::activateAnimation>();
}

}  // namespace Kalvora::Playables
