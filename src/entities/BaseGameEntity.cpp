#include "entities/BaseGameEntity.h"

#include "core/Unbuilt.h"

namespace Kalvora {

int32_t BaseGameEntity::EntityId() const { return Unbuilt(); }
void BaseGameEntity::Teleport(const Vector3& position, const Quaternion& rotation) { Unbuilt(); }

}  // namespace Kalvora
