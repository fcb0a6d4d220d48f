#include "world/ItemsContainerEntity.h"

namespace Kalvora {

static const engine::Register<ItemsContainerEntity> registered;

}  // namespace Kalvora
