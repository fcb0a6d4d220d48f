// What a character does with its hands: attacks, skills, reloading and drawing a weapon. Each is a component of its own
// behind an interface; the character asks its own questions first (BaseCharacterEntity_Actions.cpp) and then hands the
// action over.
#pragma once

#include "entities/EntityComponent.h"
#include "gamedata/AimPosition.h"

namespace Kalvora {

// What its hands are seen doing. A left hand's number follows the right one's.
enum class AnimActionType : uint8_t {
  None,
  Generic,
  AttackRightHand,
  AttackLeftHand,
  SkillRightHand,
  SkillLeftHand,
  ReloadRightHand,
  ReloadLeftHand
};

// How an action is played: its clip, its speed, and when in it something happens.
struct ActionAnimation {
  int32_t index = 0;
  float animSpeedRate = 1;
  std::vector<float> triggerDurations{0};  // seconds from one trigger to the next
  float totalDuration = 0;
};

// The hands of a character, which all of its actions use: one at a time.
struct CharacterHands {
  const Component* latest = nullptr;  // the action begun last: what the character is seen doing is that one's
  uint32_t begun = 0;                 // so many actions
  double busyUntil = 0;               // on the unscaled clock
  double aheadSeconds = 0;            // so much too early has the action come that begins now
  double waitUntil = 0;               // for the next step of what they do; a frame comes a little later
};

class ICharacterAttackComponent : public virtual IGameEntityComponent {
 public:
  virtual bool IsAttacking() const = 0;
  virtual double LastAttackEndTime() const = 0;  // on the unscaled clock
  virtual float MoveSpeedRateWhileAttacking() const = 0;
  virtual void CancelAttack() = 0;
  virtual void ClearAttackStates() = 0;
  virtual void Attack(bool isLeftHand) = 0;
};

class ICharacterUseSkillComponent : public virtual IGameEntityComponent {
 public:
  virtual BaseSkill* UsingSkill() const = 0;
  virtual int16_t UsingSkillLevel() const = 0;
  virtual bool IsCastingSkillCanBeInterrupted() const = 0;
  virtual bool IsCastingSkillInterrupted() const = 0;
  virtual float CastingSkillDuration() const = 0;
  virtual float CastingSkillCountDown() const = 0;
  virtual bool IsUsingSkill() const = 0;
  virtual double LastUseSkillEndTime() const = 0;
  virtual float MoveSpeedRateWhileUsingSkill() const = 0;
  virtual void InterruptCastingSkill() = 0;
  virtual void CancelSkill() = 0;
  virtual void ClearUseSkillStates() = 0;
  virtual void UseSkill(int32_t dataId, bool isLeftHand, uint32_t targetObjectId, const AimPosition& aimPosition) = 0;
  virtual void UseSkillItem(int16_t itemIndex, bool isLeftHand, uint32_t targetObjectId,
                            const AimPosition& aimPosition) = 0;
};

class ICharacterReloadComponent : public virtual IGameEntityComponent {
 public:
  virtual int16_t ReloadingAmmoAmount() const = 0;
  virtual bool IsReloading() const = 0;
  virtual float MoveSpeedRateWhileReloading() const = 0;
  virtual void CancelReload() = 0;
  virtual void ClearReloadStates() = 0;
  virtual void Reload(bool isLeftHand) = 0;
};

class ICharacterChargeComponent : public virtual IGameEntityComponent {
 public:
  virtual bool IsCharging() const = 0;
  virtual float MoveSpeedRateWhileCharging() const = 0;
  virtual void ClearChargeStates() = 0;
  virtual void StartCharge(bool isLeftHand) = 0;
  virtual void StopCharge() = 0;
};

}  // namespace Kalvora
