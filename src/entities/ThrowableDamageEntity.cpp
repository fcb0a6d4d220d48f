#include "entities/ThrowableDamageEntity.h"

namespace Kalvora {

static const engine::Register<ThrowableDamageEntity> registered;

}  // namespace Kalvora
