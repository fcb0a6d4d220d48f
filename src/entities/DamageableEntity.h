// An entity that can be hurt.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

enum class CombatAmountType : uint8_t;
struct HitWith;

class DamageableEntity : public Described<DamageableEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<DamageableEntity>& entity);
  Ref<GameObject> combatTextTransform;  // where amounts appear; not set: at its own place
  GameObject& CombatTextTransform() const { return combatTextTransform ? *combatTextTransform : *gameObject; }

  virtual int32_t CurrentHp() const { return 0; }
  virtual void SetCurrentHp(int32_t /*hp*/) {}
  virtual int32_t MaxHp() const { return 0; }
  bool IsDead() const { return CurrentHp() <= 0; }
  // It has been hurt: its hit points are already lower. Server only. There may be no damage map.
  virtual void ReceivedDamage(const Vector3& /*fromPosition*/, const EntityInfo& /*instigator*/,
                              const DamageMap* /*damageAmounts*/, CombatAmountType /*combatAmountType*/,
                              int32_t /*totalDamage*/, const HitWith& /*with*/) {}
  float HpRate() const { return MaxHp() > 0 ? static_cast<float>(CurrentHp()) / static_cast<float>(MaxHp()) : 0; }

  // Safe areas tell at every physics step who stands in them. Entering and leaving would not do: areas overlap, an
  // entity has several hit boxes, and nobody is told to have left when one side is switched off.
  bool IsInSafeArea() const;
  void StandInSafeArea();

 private:
  double inSafeAreaAt_ = -1;  // that step's time
};

}  // namespace Kalvora
