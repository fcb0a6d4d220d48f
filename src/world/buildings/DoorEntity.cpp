#include "world/buildings/DoorEntity.h"

#include "engine/nav/NavMeshObstacle.h"
#include "engine/physics/Collider.h"

namespace Kalvora {

static const engine::Register<DoorEntity> registered;

void DoorEntity::OnIsOpenChange(bool isInitial, const bool& open) {
  OpenableBuildingEntity::OnIsOpenChange(isInitial, open);
  if (open)
    for (engine::Collider* part : gameObject->GetComponentsInChildren<engine::Collider>(true))
      if (!part->IsTrigger()) passable_.emplace_back(part);
  for (const Ref<engine::Collider>& part : passable_)
    if (part) part->SetTrigger(open);
  if (!open) passable_.clear();
  for (engine::NavMeshObstacle* leaf : gameObject->GetComponentsInChildren<engine::NavMeshObstacle>(true))
    leaf->SetEnabled(!open);
}

}  // namespace Kalvora
