// Reloads a weapon. The server decides the amount and moves the ammo at the triggers of the clip; all programs play the
// clip.
#pragma once

#include "combat/CharacterAction.h"

namespace Kalvora {

class DefaultCharacterReloadComponent : public Described<DefaultCharacterReloadComponent, CharacterAction>,
                                        public virtual ICharacterReloadComponent {
 public:
  static void Describe(ClassBuilder<DefaultCharacterReloadComponent>& component);
  int16_t ReloadingAmmoAmount() const override { return reloadingAmmoAmount_; }
  bool IsReloading() const override { return isReloading_; }
  float MoveSpeedRateWhileReloading() const override { return moveSpeedRateWhileReloading_; }
  void CancelReload() override { Cancel(); }
  void ClearReloadStates() override;
  void Reload(bool isLeftHand) override;

 protected:
  virtual void ServerReload(bool isLeftHand);
  virtual void AllPlayReloadAnimation(bool isLeftHand, int16_t reloadingAmmoAmount);
  virtual void SetReloadActionStates(AnimActionType animActionType, int16_t reloadingAmmoAmount);

 private:
  int32_t AmountToLoad(bool isLeftHand) const;  // as much as fits in and is there
  Task<> ReloadRoutine(bool isLeftHand, int16_t reloadingAmmoAmount);
  void Load(const CharacterItemPtr& weapon, bool isLeftHand, int32_t amount);

  int16_t reloadingAmmoAmount_ = 0;  // in total
  bool isReloading_ = false;
  float moveSpeedRateWhileReloading_ = 0;
};

}  // namespace Kalvora
