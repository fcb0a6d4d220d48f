// A player's side of a trade with another one.
#pragma once

#include "entities/EntityComponent.h"

namespace Kalvora {

class PlayerCharacterDealingComponent
    : public Described<PlayerCharacterDealingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>> {
 public:
  bool IsDealing() const { return false; }
};

}  // namespace Kalvora
