// An entity that can be hurt.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class DamageableEntity : public Described<DamageableEntity, BaseGameEntity> {
 public:
  virtual int32_t CurrentHp() const { return 0; }
  virtual void SetCurrentHp(int32_t /*hp*/) {}
  virtual int32_t MaxHp() const { return 0; }
  bool IsDead() const { return CurrentHp() <= 0; }
  float HpRate() const { return MaxHp() > 0 ? static_cast<float>(CurrentHp()) / static_cast<float>(MaxHp()) : 0; }

  // How many safe areas it stands in.
  bool IsInSafeArea() const { return safeAreas_ > 0; }
  void EnterSafeArea() { ++safeAreas_; }
  void LeaveSafeArea() { safeAreas_ -= safeAreas_ > 0; }

 private:
  int32_t safeAreas_ = 0;
};

}  // namespace Kalvora
