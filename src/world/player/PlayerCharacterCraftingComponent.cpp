#include "world/player/PlayerCharacterCraftingComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterCraftingComponent> registered;

}  // namespace Kalvora
