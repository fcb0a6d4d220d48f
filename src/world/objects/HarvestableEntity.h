// A tree, a rock, a vein of ore: gives an item with every hit, by what it is hit with, until it is used up; later it is
// back. What a hit takes from it is not the weapon's damage but what that weapon or skill harvests.
#pragma once

#include "combat/SpawnOrigin.h"
#include "entities/DamageableEntity.h"

namespace Kalvora {

enum class HarvestableCollectType : uint8_t { CollectToInventory, DropToGround };

class HarvestableEntity : public Described<HarvestableEntity, DamageableEntity> {
 public:
  HarvestableEntity();
  static void Describe(ClassBuilder<HarvestableEntity>& harvestable);

  // ---- set by the designer
  int32_t maxHp = 100;
  Harvestable* harvestable = nullptr;  // what works on it, and what that yields
  HarvestableCollectType collectType = HarvestableCollectType::CollectToInventory;  // what fits, that is
  float colliderDetectionRadius = 2;  // kept clear around it where it grows
  float destroyDelay = 2;             // seconds it stays when it is used up
  float destroyRespawnDelay = 5;      // and until there is another
  Event<> onHarvestableDestroy;       // used up; on every client

  std::string EntityTitle() const override;
  int32_t MaxHp() const override { return maxHp; }
  bool CanReceiveDamageFrom(const EntityInfo&) const override { return true; }
  void PrepareRelatesData() override;
  bool CanBeHarvestedBy(const BaseCharacterEntity& character) const;  // with what is in its hands

  // ---- on the server
  virtual void SetSpawnArea(SpawnOrigin<HarvestableEntity> origin) { life_.origin = std::move(origin); }
  const SpawnOrigin<HarvestableEntity>& Origin() const { return life_.origin; }
  void ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap* damageAmounts,
                      CombatAmountType combatAmountType, int32_t totalDamage, const HitWith& with) override;
  virtual void InitStats();  // as good as new
  virtual void DestroyAndRespawn();
  void MakeWayForBuildings();  // when its scene has loaded

 protected:
  bool NeedsFrames() const override { return HasParts() || model; }
  void EntityAwake() override;
  void OnSetup() override;
  void ApplyReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                          const HitWith& with, int32_t randomSeed, CombatAmountType& combatAmountType,
                          int32_t& totalDamage) override;
  virtual void AllOnHarvestableDestroy() { onHarvestableDestroy.Raise(); }

 private:
  void Yield(BaseCharacterEntity* harvester, const ItemDropByWeight& drop, float damage);
  void RefuseTool(const EntityInfo& instigator);

  double nextRefusal_ = 0;                           // when it may say so again
  Respawning<HarvestableEntity> life_{*this, true};  // rooted
};

}  // namespace Kalvora
