// Somebody to talk to.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class NpcEntity : public Described<NpcEntity, BaseGameEntity> {};

}  // namespace Kalvora
