#include "world/buildings/PlayerCharacterBuildingComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterBuildingComponent> registered;

}  // namespace Kalvora
