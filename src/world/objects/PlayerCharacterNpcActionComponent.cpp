#include "world/objects/PlayerCharacterNpcActionComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterNpcActionComponent> registered;

}  // namespace Kalvora
