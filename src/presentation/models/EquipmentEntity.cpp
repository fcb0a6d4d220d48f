#include "presentation/models/EquipmentEntity.h"

namespace Kalvora {

static const engine::Register<EquipmentEntity> registered;

}  // namespace Kalvora
