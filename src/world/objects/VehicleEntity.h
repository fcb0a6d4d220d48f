// A vehicle: a cart that belongs to the map, or a mount summoned by a player. The character in the first seat drives
// it; that player's client moves it, by the same calls as for walking. It can be attacked and destroyed; then its
// passengers are put out, and one of the map respawns after a while.
//
// Getting on and off begins with the character (BaseGameEntity_Vehicle.cpp).
#pragma once

#include "combat/SpawnOrigin.h"
#include "core/Amounts.h"
#include "entities/DamageableEntity.h"

namespace Kalvora {

enum class VehicleMoveSpeedType : int32_t { FixedMovedSpeed, BasedOnDriverMoveSpeed };

class VehicleEntity : public Described<VehicleEntity, DamageableEntity>, public virtual IVehicleEntity {
 public:
  static void Describe(ClassBuilder<VehicleEntity>& vehicle);

  // ---- set by the designer
  class VehicleType* vehicleType = nullptr;
  VehicleMoveSpeedType moveSpeedType = VehicleMoveSpeedType::FixedMovedSpeed;
  float moveSpeed = 5;               // its own
  float driverMoveSpeedRate = 1.5f;  // or of its driver's
  std::vector<VehicleSeat> seats;    // the driver's first
  bool canBeAttacked = false;
  int16_t level = 0;  // of what follows
  IncrementalInt hp;
  std::vector<ResistanceIncremental> resistances;
  std::vector<ArmorIncremental> armors;
  float destroyDelay = 2;         // seconds that its wreck stays
  float destroyRespawnDelay = 5;  // and until there is another one, where it belongs to the map
  Event<> onVehicleDestroy;       // on every client

  // ---- seats: the same on every program, once it knows these characters
  class VehicleType* VehicleType() const override { return vehicleType; }
  const std::vector<VehicleSeat>& Seats() const override { return seats; }
  bool HasDriver() const override { return GetPassenger(0) != nullptr; }
  bool IsAttackable(uint8_t seatIndex) const override { return seatIndex < seats.size() && seats[seatIndex].canAttack; }
  BaseGameEntity* GetPassenger(uint8_t seatIndex) const override;
  std::vector<BaseGameEntity*> GetAllPassengers() const override;
  bool IsSeatAvailable(uint8_t seatIndex) const override;
  bool GetAvailableSeat(uint8_t& seatIndex) const override;
  bool IsDestroyWhenDriverExit() const override { return false; }
  void SetPassenger(uint8_t seatIndex, BaseGameEntity& entity) override;
  bool RemovePassenger(uint8_t seatIndex) override;
  void RemoveAllPassengers() override;
  engine::SyncList<uint32_t> syncPassengerIds{*this};  // one for each seat; 0: free

  // ---- moving
  float GetMoveSpeed() const override;
  bool CanMove() const override;

  // ---- being hurt
  virtual bool ShouldBeAttackTarget() const { return HasDriver() && canBeAttacked && !IsDead(); }
  bool IsImmune() const override { return DamageableEntity::IsImmune() || !canBeAttacked; }
  int32_t MaxHp() const override { return canBeAttacked ? hp.GetAmount(level) : 1; }
  const ElementMap& Resistances() const { return resistances_; }
  const ElementMap& Armors() const { return armors_; }
  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;

  // ---- its life
  const Vector3& SpawnPosition() const { return life_.origin.position; }
  float DestroyDelay() const { return destroyDelay; }
  float DestroyRespawnDelay() const { return destroyRespawnDelay; }
  virtual void InitStats();  // server: as new
  void UpdateStats();        // after a change of its level
  virtual void Destroy();    // server
  bool CallAllOnVehicleDestroy();
  void PrepareRelatesData() override;

 protected:
  void EntityAwake() override;
  void OnSetup() override;
  void EntityUpdate() override;
  void ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                          const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                          int32_t& totalDamage) override;
  virtual void AllOnVehicleDestroy() { onVehicleDestroy.Raise(); }

 private:
  const BaseGameEntity* Driver() const;
  bool HasFallenOut() const;  // below the map
  bool IsForgotten();         // left alone somewhere, for long

  ElementMap resistances_, armors_;
  MovementSecure defaultMovementSecure_ = MovementSecure::NotSecure;
  Respawning<VehicleEntity> life_{*this};
  double aloneSince_ = 0;  // away from its place, on the unscaled clock
};

// A mount, summoned by an item or a skill.
class MountEntity : public Described<MountEntity, VehicleEntity> {};

}  // namespace Kalvora
