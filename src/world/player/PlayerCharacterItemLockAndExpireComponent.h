// Ends what a player's items have for a time only: locks, and the items themselves.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterItemLockAndExpireComponent
    : public Described<PlayerCharacterItemLockAndExpireComponent,
                       BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
};

}  // namespace Kalvora
