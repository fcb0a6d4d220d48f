// An item that lies in the world for somebody to pick up.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class ItemDropEntity : public Described<ItemDropEntity, BaseGameEntity> {};

}  // namespace Kalvora
