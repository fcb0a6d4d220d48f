#include "combat/LegacyCharacterUseSkillComponent.h"

#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"

namespace Kalvora {

static const engine::Register<LegacyCharacterUseSkillComponent> registered;

using State = SimulateLaunchDamageEntityState;

void LegacyCharacterUseSkillComponent::Describe(ClassBuilder<LegacyCharacterUseSkillComponent>& component) {
  component.Receives<&LegacyCharacterUseSkillComponent::AllPlayUseSkillAnimation,
                     &LegacyCharacterUseSkillComponent::AllSimulateLaunchDamageEntity>(
      engine::To::All, engine::From::Server, {.channel = BaseCharacterEntity::ACTION_TO_CLIENT_DATA_CHANNEL});
}

void LegacyCharacterUseSkillComponent::CallAllPlay(BaseSkill& skill, int16_t level, bool isLeftHand,
                                                   uint32_t targetObjectId, const AimPosition& aimPosition) {
  const ActionData how = Entity()->GetUsingSkillData(&skill, isLeftHand);
  const int32_t seed = engine::App::Current().random.Range(INT32_MIN, INT32_MAX);
  const ActionAnimation animation = Entity()->GetRandomAnimationData(how.animActionType, how.animationDataId, seed);
  Call<&LegacyCharacterUseSkillComponent::AllPlayUseSkillAnimation>(isLeftHand, static_cast<uint8_t>(animation.index),
                                                                    skill.DataId(), level, targetObjectId, aimPosition);
}

void LegacyCharacterUseSkillComponent::AllPlayUseSkillAnimation(bool isLeftHand, uint8_t animationIndex,
                                                                int32_t skillDataId, int16_t skillLevel,
                                                                uint32_t targetObjectId, AimPosition aimPosition) {
  BaseSkill* skill = FindSkillToPlay(skillDataId, skillLevel);
  if (!skill) return;
  const SkillAction action = TakeSkill(*skill, skillLevel, isLeftHand, targetObjectId, aimPosition);
  ActionAnimation animation = Entity()->GetAnimationData(action.animActionType, action.animationDataId, animationIndex);
  animation.index = animationIndex;
  simulatingHitIndex_ = 0;
  const uint8_t simulateSeed = DrawSeed();
  Play(UseSkillRoutine(action, animation, [=, this](int32_t hitIndex, const AimPosition& aim) {
    if (IsServer()) LaunchAtServer(action, simulateSeed, hitIndex, aim);
  }));
}

void LegacyCharacterUseSkillComponent::LaunchAtServer(const SkillAction& action, uint8_t simulateSeed, int32_t hitIndex,
                                                      const AimPosition& aimPosition) {
  ApplySkill(action, hitIndex, aimPosition, SeedOfLaunch(simulateSeed, hitIndex));
  Call<&LegacyCharacterUseSkillComponent::AllSimulateLaunchDamageEntity>(
      SimulateLaunchDamageEntityData{.state = action.isLeftHand ? State::IsSkill | State::IsLeftHand : State::IsSkill,
                                     .skillDataId = action.skill->DataId(),
                                     .skillLevel = action.level,
                                     .randomSeed = simulateSeed,
                                     .targetObjectId = action.targetObjectId,
                                     .aimPosition = aimPosition});
}

void LegacyCharacterUseSkillComponent::AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data) {
  BaseSkill* skill = data.GetSkill();
  if (IsServer() || !skill) return;
  const SkillAction action =
      TakeSkill(*skill, data.skillLevel, data.Has(State::IsLeftHand), data.targetObjectId, data.aimPosition);
  const int32_t hitIndex = simulatingHitIndex_++;
  ApplySkill(action, hitIndex, data.aimPosition, SeedOfLaunch(data.randomSeed, hitIndex));
}

}  // namespace Kalvora
