#include "world/player/PlayerCharacterItemLockAndExpireComponent.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterItemLockAndExpireComponent> registered;

}  // namespace Kalvora
