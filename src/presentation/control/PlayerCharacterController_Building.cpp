#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/input/Input.h"
#include "engine/view/Camera.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "world/buildings/BuildingArea.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static bool Is2D() { return GameInstance::Singleton()->dimensionType == DimensionType::Dimension2D; }

void PlayerCharacterController::UseBuildingItem() {
  destination_.reset();
  StopMove();
  BasePlayerCharacterController::UseBuildingItem();
}

AimPosition PlayerCharacterController::UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab) {
  const engine::Camera* camera = gameplayCamera_->Camera();
  if (!PlayerCharacterEntity() || !camera || !prefab) return {};
  if (!constructingBuildingEntity) {
    InstantiateConstructingBuilding(*prefab);
    buildYRotate = 0;
  }
  BuildingEntity& preview = *constructingBuildingEntity;
  RotateBuilding();
  preview.SetRotation(Quaternion::Euler(0, buildYRotate, 0));

  constexpr auto TRIGGERS = engine::QueryTriggers::Include;  // areas to build in are triggers
  const int32_t layers = GameInstance::Singleton()->GetBuildLayerMask();
  const Vector3 here = Character().MovementTransform().Position();
  if (InputManager::IsMobileInput()) {
    const float reach = preview.buildDistance - BuildingEntity::BUILD_DISTANCE_BUFFER;
    Vector3 point = here + GameplayUtils::GetDirectionByAxes(*camera->transform, aimAxes.x, aimAxes.y) * reach;
    if (!Is2D()) point.y += 1;
    LoopSetBuildingArea(
        physicFunctions_->RaycastDown(point, layers, BUILDING_CONSTRUCTING_GROUND_FINDING_DISTANCE, TRIGGERS));
  } else {
    const float distance = Distance(camera->transform->Position(), here) + preview.buildDistance;
    Vector3 pointed;
    LoopSetBuildingArea(physicFunctions_->RaycastPickObjects(*camera, engine::Input::Current().PointerPosition(),
                                                             layers, distance, pointed, TRIGGERS));
  }
  return AimPosition::CreatePosition(preview.Position());
}

Vector3 PlayerCharacterController::GetBuildingPlacePosition(const Vector3& position) const {
  if (!buildGridSnap || buildGridSize == 0) return position;
  const auto snap = [&](float value, float offset) { return Snap(value, buildGridSize) + offset; };
  const Vector3& offsets = buildGridOffsets;
  if (Is2D()) return {snap(position.x, offsets.x), snap(position.y, offsets.y), offsets.z};
  return {snap(position.x, offsets.x), position.y + offsets.y, snap(position.z, offsets.z)};
}

// The first surface that will do. Where nothing is hit the preview stays where it was.
void PlayerCharacterController::LoopSetBuildingArea(PhysicFunctions::Hits hits) {
  BuildingEntity& preview = *constructingBuildingEntity;
  preview.buildingArea = nullptr;
  preview.hitSurface = false;
  for (const engine::PhysicsHit& hit : hits) {
    const GameObject* object = hit.Object();
    if (!object || object->IsChildOf(*preview.gameObject)) continue;
    auto* area = object->GetComponent<BuildingArea>();
    if (hit.collider->IsTrigger() && !area) continue;  // nothing that one could stand on
    Vector3 place = hit.point;
    if (!Is2D()) {  // on top of it, when it is a wall
      const PhysicFunctions::Hits below =
          groundFunctions_->RaycastDown(hit.point, GameInstance::Singleton()->GetBuildLayerMask(),
                                        BUILDING_CONSTRUCTING_GROUND_FINDING_DISTANCE, engine::QueryTriggers::Include);
      const auto top = std::ranges::find(below, object, &engine::PhysicsHit::Object);
      if (top == below.end()) continue;
      place = top->point;
    }
    preview.SetPosition(GetBuildingPlacePosition(place));
    const bool isFitting = area && std::ranges::count(preview.buildingTypes, area->buildingType) > 0;
    if (!isFitting && object->GetComponentInParent<BuildingEntity>()) continue;
    if (isFitting) preview.buildingArea = area;
    preview.hitSurface = true;
    return;
  }
}

}  // namespace Kalvora
