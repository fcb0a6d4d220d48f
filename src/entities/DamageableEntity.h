// An entity that can be hurt: characters, buildings, harvestables, vehicles. What attacks touch are its hit boxes; a
// hit goes through fixed steps, on the server:
//
//   hit box: may it? how much more hurts here? -> ApplyDamage: onReceiveDamage -> ApplyReceiveDamage of the class decides and
//   takes hit points -> ReceivedDamage: every client sees and hears it -> onReceivedDamage
#pragma once

#include "character/BaseGameplayRule.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

class DamageableHitBox;

enum class DamageSource : uint8_t { None, Weapon, Skill };

class IDamageableEntity : public virtual IGameEntity {
 public:
  virtual bool IsImmune() const = 0;
  virtual int32_t CurrentHp() const = 0;
  virtual void SetCurrentHp(int32_t hp) = 0;
  virtual GameObject& OpponentAimTransform() const = 0;  // where attackers aim
  virtual bool IsInSafeArea() const = 0;
  virtual void StandInSafeArea() = 0;
  virtual bool CanReceiveDamageFrom(const EntityInfo& instigator) const = 0;

  bool IsDead() const { return CurrentHp() <= 0; }
  bool IsHideOrDead() const { return IsDead() || Entity()->IsHide(); }
};

class DamageableEntity : public Described<DamageableEntity, BaseGameEntity>, public virtual IDamageableEntity {
 public:
  DamageableEntity();
  ~DamageableEntity() override;
  static void Describe(ClassBuilder<DamageableEntity>& entity);

  // ---- set by the designer
  Ref<GameObject> combatTextTransform;   // where damage is shown; not set: itself
  Ref<GameObject> opponentAimTransform;  // not set: the same
  bool isStaticHitBoxes = false;         // they never move, so their places needn't be remembered
  Event<> onNormalDamageHit, onCriticalDamageHit, onBlockedDamageHit, onDamageMissed;  // on every program

  // ---- what happens to it, on the server. There may be no attacker any more.
  Event<const Vector3&, IGameEntity*, const DamageMap&, const HitWith&> onReceiveDamage;
  Event<const Vector3&, IGameEntity*, CombatAmountType, int32_t, const HitWith&> onReceivedDamage;

  bool IsImmune() const override { return isImmune.Get() || IsInSafeArea(); }
  virtual void SetIsImmune(bool immune) { isImmune.Set(immune); }
  int32_t CurrentHp() const override { return currentHp.Get(); }
  void SetCurrentHp(int32_t hp) override { currentHp.Set(hp); }
  virtual int32_t MaxHp() const { return 0; }
  float HpRate() const { return MaxHp() > 0 ? static_cast<float>(CurrentHp()) / static_cast<float>(MaxHp()) : 0; }
  GameObject& OpponentAimTransform() const override {
    return opponentAimTransform ? *opponentAimTransform : CombatTextTransform();
  }
  GameObject& CombatTextTransform() const { return combatTextTransform ? *combatTextTransform : *gameObject; }
  bool CanReceiveDamageFrom(const EntityInfo& instigator) const override;
  // A rule that forbids this attacker to fight it, whatever the weapon, and that players have to be told. NONE: none.
  virtual UITextKeys AttackError(const EntityInfo& /*attacker*/) const { return {}; }
  const std::vector<Ref<DamageableHitBox>>& HitBoxes() const { return hitBoxes_; }

  // Safe areas report their occupants at every physics step. Trigger events aren't enough: areas overlap, an entity has
  // several hit boxes, and no exit event comes when one side is disabled.
  bool IsInSafeArea() const override;
  bool WasInSafeArea(double seconds) const;  // not longer ago than that
  void StandInSafeArea() override;

  // ---- being hit. Server only; its hit boxes have asked already whether it may be.
  void ApplyDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                   const HitWith& with, int32_t randomSeed);
  // It has been hurt: its hit points are already lower. A fall has no damage map.
  virtual void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                              CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with);
  bool CallAllAppendCombatText(CombatAmountType combatAmountType, DamageSource damageSource, int32_t dataId,
                               int32_t amount);

  virtual void OnIsImmuneChange(bool /*isInitial*/, const bool& /*isImmune*/) {}
  virtual void OnCurrentHpChange(bool /*isInitial*/, const int32_t& /*hp*/) {}
  engine::SyncField<bool> isImmune{*this, &DamageableEntity::OnIsImmuneChange};
  engine::SyncField<int32_t> currentHp{*this, &DamageableEntity::OnCurrentHpChange};

 protected:
  virtual void ReceivingDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                               const DamageMap& damageAmounts, const HitWith& with);
  // Decides whether it is hurt and how much, and takes the hit points. Nothing hurts it here.
  virtual void ApplyReceiveDamage(const Vector3& /*fromPosition*/, const EntityInfo& /*instigator*/,
                                  const DamageMap& /*damageAmounts*/, const HitWith& /*with*/, int32_t /*randomSeed*/,
                                  CombatAmountType& /*combatAmountType*/, int32_t& /*totalDamage*/) {}
  void EntityStart() override;
  void ShowMovement() override;
  void EntityOnDestroy() override;
  virtual void AllAppendCombatText(CombatAmountType combatAmountType, DamageSource damageSource, int32_t dataId,
                                   int32_t amount);

 private:
  DamageableHitBox& CreateHitBox();

  std::vector<Ref<DamageableHitBox>> hitBoxes_;
  double inSafeAreaAt_ = -1;  // that step's time
};

}  // namespace Kalvora
