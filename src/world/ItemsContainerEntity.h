// Items that lie together in the world: what a dead character leaves.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class ItemsContainerEntity : public Described<ItemsContainerEntity, BaseGameEntity> {};

}  // namespace Kalvora
