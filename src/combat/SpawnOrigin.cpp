#include "combat/SpawnOrigin.h"

#include "core/GameplayUtils.h"
#include "engine/object/App.h"

namespace Kalvora {

Quaternion RandomYaw() {
  if (IsFlatWorld()) return {};
  return Quaternion::Euler(0, static_cast<float>(engine::App::Current().random.Range(0, 360)), 0);
}

}  // namespace Kalvora
