#include "combat/SpawnOrigin.h"

#include "core/GameInstance.h"

namespace Kalvora {

Quaternion RandomYaw() {
  if (GameInstance::Singleton()->dimensionType == DimensionType::Dimension2D) return {};
  return Quaternion::Euler(0, static_cast<float>(engine::App::Current().random.Range(0, 360)), 0);
}

}  // namespace Kalvora
