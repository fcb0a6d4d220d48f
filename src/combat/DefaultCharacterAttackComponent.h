// Attacks without waiting for the server. The program that drives the character strikes at once and tells the others: a
// seed, from which all play the same clip, and at each of its triggers where the shot went. The server strikes again,
// with what it knows itself.
#pragma once

#include "combat/BaseCharacterAttackComponent.h"
#include "combat/RemoteActions.h"

namespace Kalvora {

class DefaultCharacterAttackComponent
    : public Described<DefaultCharacterAttackComponent, BaseCharacterAttackComponent> {
 public:
  static void Describe(ClassBuilder<DefaultCharacterAttackComponent>& component);
  void Attack(bool isLeftHand) override;
  void CancelAttack() override;

 protected:
  void ForgetEarlierLaunches() override { followed_.Close(); }
  virtual void AllPlayAttackAnimation(uint8_t simulateSeed, bool isLeftHand);
  virtual void AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data);

 private:
  bool MayClientAttack(bool isLeftHand);
  void Begin(uint8_t simulateSeed, bool isLeftHand);
  void LaunchHere(const AttackingWeapon& attacking, uint8_t simulateSeed, int32_t hitIndex);

  RemoteActions followed_;
};

}  // namespace Kalvora
