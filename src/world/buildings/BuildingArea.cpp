#include "world/buildings/BuildingArea.h"

#include "core/PhysicUtils.h"
#include "engine/object/Layers.h"
#include "engine/physics/Collider.h"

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
  if (const auto* collider = gameObject->GetComponent<engine::Collider>()) PhysicUtils::MakeCarriedBody(*collider);
}

void NoConstructionArea::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

}  // namespace Kalvora
