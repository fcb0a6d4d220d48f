// Expires a player's temporary items and locks. It checks them each second, on the server, if there are any. When many
// expire together, they go one after the other.
#pragma once

#include <map>

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterItemLockAndExpireComponent
    : public Described<PlayerCharacterItemLockAndExpireComponent, BaseGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  static constexpr float ITEM_UPDATE_DURATION = 1;  // seconds
  void EntityAwake() override;
  void EntityUpdate() override;

  // After one of a kind was used, all of them wait, also those that come later: from a chest, the ground, a shop.
  void Rest(int32_t dataId, float seconds);
  float RestOf(int32_t dataId) const;  // seconds left; 0: none

 private:
  bool PassTime(CharacterItemList& items, int index, int64_t now);  // whether it has changed

  bool hasTimed_ = false;                 // perhaps
  float updatingTime_ = 0;                // seconds since it last began to look ...
  float passed_ = 0;                      // ... and then, since the time before
  int next_ = -1;                         // where it goes on looking, towards the first
  std::map<int32_t, double> restsUntil_;  // kinds, on the unscaled clock
};

}  // namespace Kalvora
