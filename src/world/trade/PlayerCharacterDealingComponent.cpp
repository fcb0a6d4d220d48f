#include "world/trade/PlayerCharacterDealingComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterDealingComponent> registered;

}  // namespace Kalvora
