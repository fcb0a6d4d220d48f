// Attacks that the server decides. The player's program asks, and tells all the time where it aims; everybody plays
// what the server has chosen, and only the server's shots count. A template that carries this component attacks this
// way.
#pragma once

#include "combat/BaseCharacterAttackComponent.h"
#include "combat/SimulateLaunchDamageEntityData.h"

namespace Kalvora {

class LegacyCharacterAttackComponent : public Described<LegacyCharacterAttackComponent, BaseCharacterAttackComponent> {
 public:
  static void Describe(ClassBuilder<LegacyCharacterAttackComponent>& component);
  static constexpr float clientSendAimPositionInterval = 0.05f;
  void Attack(bool isLeftHand) override { Call<&LegacyCharacterAttackComponent::ServerAttack>(isLeftHand); }
  void EntityFixedUpdate() override;

 protected:
  virtual void ServerAttack(bool isLeftHand);
  virtual void AllPlayAttackAnimation(bool isLeftHand, uint8_t animationIndex);
  virtual void AllSimulateLaunchDamageEntity(SimulateLaunchDamageEntityData data);

 private:
  void LaunchAtServer(const AttackingWeapon& attacking);

  float clientSendAimPositionCountDown_ = 0;
};

}  // namespace Kalvora
