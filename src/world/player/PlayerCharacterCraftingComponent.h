// What a player makes with his own hands, one order after the other.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterCraftingComponent
    : public Described<PlayerCharacterCraftingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
};

}  // namespace Kalvora
