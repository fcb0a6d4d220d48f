// Plays a weapon attack, whichever program is authoritative: its clip, its triggers, skills that change it, and the
// shots.
#pragma once

#include "combat/CharacterAction.h"

namespace Kalvora {

// With what an attack is made, as it was when it began: changing weapons meanwhile doesn't change it.
struct AttackingWeapon : ActionData {
  bool isLeftHand = false;  // the hand that holds it
  const DamageInfo* damageInfo = nullptr;
  DamageMap damageAmounts;
};

class BaseCharacterAttackComponent : public Described<BaseCharacterAttackComponent, CharacterAction>,
                                     public virtual ICharacterAttackComponent {
 public:
  bool IsAttacking() const override { return isAttacking_; }
  double LastAttackEndTime() const override { return lastAttackEndTime_; }
  float MoveSpeedRateWhileAttacking() const override { return moveSpeedRateWhileAttacking_; }
  void CancelAttack() override { Cancel(); }
  void ClearAttackStates() override { isAttacking_ = false; }

 protected:
  using Launch = std::function<void(int32_t hitIndex)>;  // what follows from a trigger that no skill has taken over
  AttackingWeapon WeaponToAttackWith(bool isLeftHand) const;
  Task<> AttackRoutine(AttackingWeapon attacking, ActionAnimation animation, Launch launch);
  virtual void SetAttackActionStates(AnimActionType animActionType, int32_t animActionDataId);
  // All shots of one trigger. On the server they take one unit of ammunition; false: there was none, and nothing was
  // shot.
  virtual bool ApplyAttack(const AttackingWeapon& attacking, const AimPosition& aimPosition, int32_t randomSeed,
                           std::optional<int64_t> time = {});
  void Ended() override;

 private:
  bool IsTakenOverBySkill(const AttackingWeapon& attacking, int32_t hitIndex);
  void DestroyFired(const AttackingWeapon& attacking);

  bool isAttacking_ = false;
  double lastAttackEndTime_ = -1e9;  // on the unscaled clock
  float moveSpeedRateWhileAttacking_ = 0;
};

}  // namespace Kalvora
