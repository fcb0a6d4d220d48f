// Server-authoritative attacks, without prediction. The client sends requests and its aim; all programs play the
// server's choice, and only the server's shots count. For templates with this component.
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
