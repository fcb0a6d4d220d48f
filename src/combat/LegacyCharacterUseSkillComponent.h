// Skills that the server launches alone; the others show what it tells them. Those that aren't aimed beforehand go
// where the character aims at that moment: its LegacyCharacterAttackComponent keeps the server informed.
#pragma once

#include "combat/BaseCharacterUseSkillComponent.h"
#include "combat/SimulateLaunchDamageEntityData.h"

namespace Kalvora {

class LegacyCharacterUseSkillComponent
    : public Described<LegacyCharacterUseSkillComponent, BaseCharacterUseSkillComponent> {
 public:
  static void Describe(ClassBuilder<LegacyCharacterUseSkillComponent>& component);

 protected:
  bool CanUseSkillItem() const override { return Entity()->CanUseItem() && Entity()->CanUseSkill(); }
  void CallAllPlay(BaseSkill& skill, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                   const AimPosition& aimPosition) override;
  virtual void AllPlayUseSkillAnimation(bool isLeftHand, uint8_t animationIndex, int32_t skillDataId,
                                        int16_t skillLevel, uint32_t targetObjectId, AimPosition aimPosition);
  virtual void AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data);

 private:
  void LaunchAtServer(const SkillAction& action, uint8_t simulateSeed, int32_t hitIndex,
                      const AimPosition& aimPosition);

  int32_t simulatingHitIndex_ = 0;  // of the next launch that the server tells
};

}  // namespace Kalvora
