// A tree, a rock: gives what it holds to those who hit it.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

class HarvestableEntity : public Described<HarvestableEntity, DamageableEntity> {};

}  // namespace Kalvora
