// Skills with client-side shots. The server allows each use and sends a random seed, so that all play the same clip;
// the program that controls the character then launches the skill at the triggers and tells the others. The server
// launches it, too, but only what it has allowed, at the target that it has allowed.
#pragma once

#include "combat/BaseCharacterUseSkillComponent.h"
#include "combat/RemoteActions.h"

namespace Kalvora {

class DefaultCharacterUseSkillComponent
    : public Described<DefaultCharacterUseSkillComponent, BaseCharacterUseSkillComponent> {
 public:
  static void Describe(ClassBuilder<DefaultCharacterUseSkillComponent>& component);
  void CancelSkill() override;

 protected:
  bool CanUseSkillItem() const override { return Entity()->CanUseItem(); }
  void CallAllPlay(BaseSkill& skill, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                   const AimPosition& aimPosition) override;
  void ForgetEarlierLaunches() override { followed_.Close(); }
  virtual void AllPlayUseSkillAnimation(uint8_t simulateSeed, bool isLeftHand, int32_t skillDataId, int16_t skillLevel,
                                        uint32_t targetObjectId, AimPosition aimPosition);
  virtual void AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data);

 private:
  void LaunchHere(const SkillAction& action, uint8_t simulateSeed, int32_t hitIndex, const AimPosition& aimPosition);

  RemoteActions followed_;
};

}  // namespace Kalvora
