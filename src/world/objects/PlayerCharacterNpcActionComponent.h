// A player's talk with the people of the world.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterNpcActionComponent
    : public Described<PlayerCharacterNpcActionComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
};

}  // namespace Kalvora
