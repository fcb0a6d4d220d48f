// How a player builds: places, opens, locks and tears down.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterBuildingComponent
    : public Described<PlayerCharacterBuildingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
};

}  // namespace Kalvora
