#include "entities/MissileDamageEntity.h"

namespace Kalvora {

static const engine::Register<MissileDamageEntity> registered;

}  // namespace Kalvora
