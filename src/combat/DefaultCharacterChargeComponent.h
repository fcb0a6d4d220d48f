// Charging an attack: shown to all players, with a walking speed of its own. It launches nothing.
#pragma once

#include "combat/CharacterAction.h"

namespace Kalvora {

class DefaultCharacterChargeComponent : public Described<DefaultCharacterChargeComponent, CharacterAction>,
                                        public virtual ICharacterChargeComponent {
 public:
  static void Describe(ClassBuilder<DefaultCharacterChargeComponent>& component);
  bool IsCharging() const override { return isCharging_; }
  float MoveSpeedRateWhileCharging() const override { return moveSpeedRateWhileCharging_; }
  void ClearChargeStates() override { isCharging_ = false; }
  void StartCharge(bool isLeftHand) override {
    Call<&DefaultCharacterChargeComponent::ServerStartWeaponCharge>(isLeftHand);
  }
  void StopCharge() override { Call<&DefaultCharacterChargeComponent::ServerStopWeaponCharge>(); }
  void EntityAwake() override;

 protected:
  virtual void ServerStartWeaponCharge(bool isLeftHand);
  virtual void ServerStopWeaponCharge();
  virtual void AllPlayChargeAnimation(bool isLeftHand);
  virtual void AllStopChargeAnimation();

 private:
  bool isCharging_ = false;
  bool isShown_ = false;  // server: other programs have been told
  float moveSpeedRateWhileCharging_ = 0;
};

}  // namespace Kalvora
