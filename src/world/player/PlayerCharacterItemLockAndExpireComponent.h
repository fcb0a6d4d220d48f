// Ends what a player's items have for a time only: locks, and the items themselves. It looks at what he carries, each
// second, on the server.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterItemLockAndExpireComponent
    : public Described<PlayerCharacterItemLockAndExpireComponent, BaseGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  static constexpr float ITEM_UPDATE_DURATION = 1;  // seconds
  void EntityUpdate() override;

 private:
  float updatingTime_ = 0;  // seconds since it last looked
};

}  // namespace Kalvora
