// Takes players elsewhere: at once when they enter its trigger, or when they ask for it. Where it leads may depend on
// the player's faction.
#pragma once

#include "core/Placements.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

class WarpPortalEntity : public Described<WarpPortalEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<WarpPortalEntity>& portal);

  // ---- set by the designer
  std::vector<Ref<GameObject>> warpSignals;  // shown to a player in it that can use it
  bool warpImmediatelyWhenEnter = false;     // players needn't ask
  WarpPortalType warpPortalType = WarpPortalType::Default;
  BaseMapInfo* warpToMapInfo = nullptr;  // not set: the map it stands on
  Vector3 warpToPosition;
  bool warpOverrideRotation = false;
  Vector3 warpToRotation;                                   // Euler angles
  std::vector<WarpPointByCondition> warpPointsByCondition;  // go before it, each for one faction or for all

  virtual void EnterWarp(BasePlayerCharacterEntity& character);  // server
  // A player has several colliders: the first one enters, the last one leaves.
  bool IsInside(const BasePlayerCharacterEntity& character) const;

  void OnTriggerEnter(engine::Collider& other) override;
  void OnTriggerExit(engine::Collider& other) override;

 protected:
  void EntityAwake() override;
  void EntityStart() override;  // labels on it say its title
  // Its destination for this character: one of the points for its faction, or else for any, or else the portal's own.
  WarpPointByCondition TargetFor(const BasePlayerCharacterEntity& character) const;
  static void Warp(BasePlayerCharacterEntity& character, const WarpPointByCondition& target);
  static std::string MapIdOf(const WarpPointByCondition& target);  // empty: the map one is on

 private:
  using WarpPoints = std::vector<WarpPointByCondition>;
  const OrderedMap<int32_t, WarpPoints>& CacheWarpPointsByCondition() const;  // by faction, 0: any
  void ShowSignals(bool shown) const;

  std::vector<Ref<engine::Collider>> inside_;
  mutable std::optional<OrderedMap<int32_t, WarpPoints>> cacheWarpPointsByCondition_;
};

}  // namespace Kalvora
