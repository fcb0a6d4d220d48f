#include "combat/DefaultCharacterUseSkillComponent.h"

#include "engine/net/WorldNetworkManager.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora {

static const engine::Register<DefaultCharacterUseSkillComponent> registered;

using engine::From;
using engine::To;
using State = SimulateLaunchDamageEntityState;

void DefaultCharacterUseSkillComponent::Describe(ClassBuilder<DefaultCharacterUseSkillComponent>& component) {
  constexpr engine::RemoteCallOptions options{.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL};
  component.Receives<&DefaultCharacterUseSkillComponent::AllPlayUseSkillAnimation>(To::All, From::Server, options)
      .Receives<&DefaultCharacterUseSkillComponent::AllSimulateLaunchDamageEntity>(To::All, From::OwnerClient, options);
}

void DefaultCharacterUseSkillComponent::CallAllPlay(BaseSkill& skill, int16_t level, bool isLeftHand,
                                                    uint32_t targetObjectId, const AimPosition& aimPosition) {
  const uint8_t simulateSeed = DrawSeed();
  Call<&DefaultCharacterUseSkillComponent::AllPlayUseSkillAnimation>(simulateSeed, isLeftHand, skill.DataId(), level,
                                                                     targetObjectId, aimPosition);
}

void DefaultCharacterUseSkillComponent::AllPlayUseSkillAnimation(uint8_t simulateSeed, bool isLeftHand,
                                                                 int32_t skillDataId, int16_t skillLevel,
                                                                 uint32_t targetObjectId, AimPosition aimPosition) {
  BaseSkill* skill = FindSkillToPlay(skillDataId, skillLevel);
  if (!skill) return;
  const SkillAction action = TakeSkill(*skill, skillLevel, isLeftHand, targetObjectId, aimPosition);
  const ActionAnimation animation =
      Entity()->GetRandomAnimationData(action.animActionType, action.animationDataId, simulateSeed);
  if (IsLocallyControlled())
    return Play(UseSkillRoutine(action, animation, [=, this](int32_t hitIndex, const AimPosition& aim) {
      LaunchHere(action, simulateSeed, hitIndex, aim);
    }));

  const float seconds =
      skill->GetCastDuration(skillLevel) + DurationOf(animation) / SpeedOf(animation, action.animActionType);
  const auto followed = followed_.Begin(
      simulateSeed, animation.triggerDurations.size(), seconds, [=, this](const auto& launch, int32_t hitIndex) {
        if (launch.Has(State::IsSkill) && launch.skillDataId == skillDataId && launch.skillLevel == skillLevel)
          ApplySkill(action, hitIndex, launch.aimPosition, SeedOfLaunch(simulateSeed, hitIndex),
                     AllowedTime(launch.time));
      });
  Play(UseSkillRoutine(action, animation, [followed](int32_t, const AimPosition&) { followed->Trigger(); }));
}

void DefaultCharacterUseSkillComponent::LaunchHere(const SkillAction& action, uint8_t simulateSeed, int32_t hitIndex,
                                                   const AimPosition& aimPosition) {
  const int64_t time = Identity().Manager()->ServerTimestamp();
  ApplySkill(action, hitIndex, aimPosition, SeedOfLaunch(simulateSeed, hitIndex), time);
  Call<&DefaultCharacterUseSkillComponent::AllSimulateLaunchDamageEntity>(
      SimulateLaunchDamageEntityData{.state = action.isLeftHand ? State::IsSkill | State::IsLeftHand : State::IsSkill,
                                     .skillDataId = action.skill->DataId(),
                                     .skillLevel = action.level,
                                     .randomSeed = simulateSeed,
                                     .targetObjectId = action.targetObjectId,
                                     .aimPosition = aimPosition,
                                     .time = time});
}

void DefaultCharacterUseSkillComponent::AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data) {
  if (!IsLocallyControlled()) followed_.Receive(data);
}

void DefaultCharacterUseSkillComponent::CancelSkill() {
  followed_.Clear();
  BaseCharacterUseSkillComponent::CancelSkill();
}

}  // namespace Kalvora
