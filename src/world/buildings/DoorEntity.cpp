#include "world/buildings/DoorEntity.h"

#include "engine/nav/NavMeshObstacle.h"

namespace Kalvora {

static const engine::Register<DoorEntity> registered;

void DoorEntity::OnIsOpenChange(bool isInitial, const bool& open) {
  OpenableBuildingEntity::OnIsOpenChange(isInitial, open);
  if (open) passable_.Open(gameObject->GetComponentsInChildren<engine::Collider>(true));
  else passable_.Close();
  for (engine::NavMeshObstacle* leaf : gameObject->GetComponentsInChildren<engine::NavMeshObstacle>(true))
    leaf->SetEnabled(!open);
}

}  // namespace Kalvora
