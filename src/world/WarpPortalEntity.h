// Takes whoever enters it elsewhere.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class WarpPortalEntity : public Described<WarpPortalEntity, BaseGameEntity> {};

}  // namespace Kalvora
