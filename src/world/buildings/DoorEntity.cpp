#include "world/buildings/DoorEntity.h"

#include "engine/nav/NavMeshObstacle.h"
#include "engine/physics/Collider.h"

namespace Kalvora {

static const engine::Register<DoorEntity> registered;

void DoorEntity::OnIsOpenChange(bool isInitial, const bool& open) {
  OpenableBuildingEntity::OnIsOpenChange(isInitial, open);
  for (engine::Collider* leaf : gameObject->GetComponentsInChildren<engine::Collider>(true)) leaf->SetTrigger(open);
  for (engine::NavMeshObstacle* leaf : gameObject->GetComponentsInChildren<engine::NavMeshObstacle>(true))
    leaf->SetEnabled(!open);
}

}  // namespace Kalvora
