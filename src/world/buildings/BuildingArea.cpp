#include "world/buildings/BuildingArea.h"

#include "core/PhysicUtils.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<BuildingArea, NoConstructionArea> registered;

void BuildingArea::Describe(ClassBuilder<BuildingArea>& area) {
  area.Fields<&BuildingArea::entity, &BuildingArea::buildingType, &BuildingArea::snapBuildingObject,
              &BuildingArea::allowRotateInSocket>();
}

void BuildingArea::Awake() {
  if (!entity) entity = gameObject->GetComponentInParent<BuildingEntity>(true);
  if (!entity) return;
  gameObject->GetOrAddComponent<UnHittable>();
  auto* collider = gameObject->GetComponent<engine::Collider>();
  if (!collider) return;
  // Only who builds looks for sockets. On a map server, where nobody does, a village has tens of thousands.
  const BaseGameNetworkManager* manager = BaseGameNetworkManager::Singleton();
  if (manager && manager->IsServer() && !manager->IsClient()) collider->SetEnabled(false);
  else PhysicUtils::MakeCarriedBody(*collider);
}

void NoConstructionArea::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

}  // namespace Kalvora
