#include "world/ItemDropEntity.h"

namespace Kalvora {

static const engine::Register<ItemDropEntity> registered;

}  // namespace Kalvora
