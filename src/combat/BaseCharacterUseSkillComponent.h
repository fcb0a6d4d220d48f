// Uses skills on every program. The one that controls the character sends a request; the server decides, takes the item
// or the costs, and all programs play it: the cast, which may be interrupted, then the clip, at whose triggers the
// skill takes effect.
#pragma once

#include "combat/CharacterAction.h"

namespace Kalvora {

// One use of a skill, as the server has allowed it.
struct SkillAction : ActionData {
  BaseSkill* skill = nullptr;
  int16_t level = 0;
  bool isLeftHand = false;
  uint32_t targetObjectId = 0;
  AimPosition aimPosition;  // that it was asked for with
  DamageMap damageAmounts;
};

class BaseCharacterUseSkillComponent : public Described<BaseCharacterUseSkillComponent, CharacterAction>,
                                       public virtual ICharacterUseSkillComponent {
 public:
  static void Describe(ClassBuilder<BaseCharacterUseSkillComponent>& component);

  BaseSkill* UsingSkill() const override { return usingSkill_; }
  int16_t UsingSkillLevel() const override { return usingSkillLevel_; }
  bool IsUsingSkill() const override;
  // Of the last one, as the next.
  bool IsCastingSkillCanBeInterrupted() const override { return isCastingSkillCanBeInterrupted_; }
  bool IsCastingSkillInterrupted() const override { return isCastingSkillInterrupted_; }
  float CastingSkillDuration() const override { return castingSkillDuration_; }
  float CastingSkillCountDown() const override;
  double LastUseSkillEndTime() const override { return lastUseSkillEndTime_; }
  float MoveSpeedRateWhileUsingSkill() const override { return moveSpeedRateWhileUsingSkill_; }

  void UseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId, const AimPosition& aimPosition) override;
  void UseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId,
                    const AimPosition& aimPosition) override;
  void InterruptCastingSkill() override;
  void CancelSkill() override;
  void ClearUseSkillStates() override;

 protected:
  // ---- server
  virtual void ServerUseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId, AimPosition aimPosition);
  virtual void ServerUseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId, AimPosition aimPosition);
  virtual void ServerInterruptCastingSkill() { InterruptCastingSkill(); }
  virtual bool CanUseSkillItem() const = 0;
  virtual void CallAllPlay(BaseSkill& skill, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                           const AimPosition& aimPosition) = 0;

  // ---- everywhere
  virtual void AllOnInterruptCastingSkill();
  using Launch = std::function<void(int32_t hitIndex, const AimPosition& aimPosition)>;  // what follows from a trigger
  // None: nothing is to be played, and the states are cleared.
  BaseSkill* FindSkillToPlay(int32_t skillDataId, int16_t level) const;
  SkillAction TakeSkill(BaseSkill& skill, int16_t level, bool isLeftHand, uint32_t targetObjectId,
                        const AimPosition& aimPosition) const;
  Task<> UseSkillRoutine(SkillAction action, ActionAnimation animation, Launch launch);
  virtual void SetUseSkillActionStates(AnimActionType animActionType, int32_t animActionDataId, BaseSkill* usingSkill,
                                       int16_t usingSkillLevel);
  void ApplySkill(const SkillAction& action, int32_t hitIndex, const AimPosition& aimPosition, int32_t randomSeed,
                  std::optional<int64_t> time = {});
  void Ended() override;

 private:
  void Pay(BaseSkill& skill, int16_t level);
  void AwaitSkill(const BaseSkill* skill);

  BaseSkill* usingSkill_ = nullptr;
  int16_t usingSkillLevel_ = 0;
  bool isUsingSkill_ = false, isCastingSkillCanBeInterrupted_ = false, isCastingSkillInterrupted_ = false;
  float castingSkillDuration_ = 0;
  double castingSkillEndsAt_ = 0;      // on the unscaled clock
  double lastUseSkillEndTime_ = -1e9;  // on the unscaled clock
  float moveSpeedRateWhileUsingSkill_ = 0;
  double awaitsSkillUntil_ = 0;  // client: on the unscaled clock
  double nextItemTime_ = 0;      // server: of a client, on the unscaled clock
};

}  // namespace Kalvora
