#include <cmath>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/physics/Colliders3D.h"
#include "entities/PhysicFunctions.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/BuildingSockets.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/items/UICharacterHotkeys.h"
#include "world/buildings/BuildingArea.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// On phones the preview stands in front of the character and moves along until it fits somewhere.
void BasePlayerCharacterController::ShowConstructBuildingDialog() {
  if (!constructingBuildingEntity) return;
  if (!InputManager::IsMobileInput() && !CanBuildPreview()) return HoldBuilding(KindOfBuildingItem());
  if (uiSceneGameplay) uiSceneGameplay->ShowConstructBuildingDialog(constructingBuildingEntity);
}

const BuildingEntity* BasePlayerCharacterController::PartHeldByFingers() const {
  return InputManager::IsMobileInput() ? constructingBuildingEntity.Get() : nullptr;
}

bool BasePlayerCharacterController::CanBuildPreview() const {
  const UITextKeys whyNot = constructingBuildingEntity->PlacementError(true);
  if (whyNot != UITextKeys::NONE) PlayerCharacterEntity()->QueueGameMessage(whyNot);
  return whyNot == UITextKeys::NONE;
}

void BasePlayerCharacterController::ConfirmBuild() {
  BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!constructingBuildingEntity || !character) return;
  const BuildingEntity& preview = *constructingBuildingEntity;
  // Only characters are in the way: the player confirms again once they have left.
  if (!preview.CanBuild() && preview.CanBuild(true)) return;
  const BaseItem* kind = KindOfBuildingItem();
  if (!kind) {
    character->QueueGameMessage(UITextKeys::UI_ERROR_NOT_ENOUGH_ITEMS);
    return DestroyConstructingBuilding();
  }
  if (CanBuildPreview()) {
    const bool isLast = CharacterDataExtension::CountNonEquipItems(*character, kind->DataId()) < 2;
    character->Building().CallServerConstructBuilding(
        static_cast<int16_t>(IndexOfItem(buildingItemId)), preview.Position(), preview.Rotation(),
        preview.buildingArea ? preview.buildingArea->GetEntityObjectId() : 0);
    if (isLast) kind = nullptr, builtLastPartAt_ = engine::App::Current().time.unscaledTime;
  }
  HoldBuilding(kind);
}

bool BasePlayerCharacterController::EndBuilding() {
  constexpr double JUST_BUILT_SECONDS = 3;
  const double now = engine::App::Current().time.unscaledTime;
  return now - std::exchange(builtLastPartAt_, -JUST_BUILT_SECONDS) < JUST_BUILT_SECONDS;
}

const BaseItem* BasePlayerCharacterController::KindOfBuildingItem() const {
  const int32_t index = IndexOfItem(buildingItemId);
  return index < 0 ? nullptr : PlayerCharacterEntity()->NonEquipItems()[static_cast<size_t>(index)]->GetItem();
}

void BasePlayerCharacterController::HoldBuilding(const BaseItem* kind) {
  DestroyConstructingBuilding();
  if (kind) UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, kind->Id());
}

BuildingEntity& BasePlayerCharacterController::InstantiateConstructingBuilding(const BuildingEntity& prefab) {
  BuildingEntity& preview = engine::Instantiate(prefab);
  constructingBuildingEntity = &preview;
  placeFunctions_ = std::make_unique<PhysicFunctions>();
  groundFunctions_ = std::make_unique<PhysicFunctions>();
  turnedFor_ = nullptr;
  preview.SetupAsBuildMode(*PlayerCharacterEntity());
  return preview;
}
void BasePlayerCharacterController::DestroyConstructingBuilding() {
  if (!constructingBuildingEntity) return;
  engine::Destroy(*constructingBuildingEntity->gameObject);
  HideConstructBuildingDialog();  // there is nothing left to ask about
}

AimPosition BasePlayerCharacterController::UpdateBuildAimControls(const Vector2&, Ref<BuildingEntity>) { return {}; }
void BasePlayerCharacterController::FinishBuildAimControls(bool isCancel) {
  if (isCancel) CancelBuild();
}

// ---------------------------------------------------------------- how it is turned

float BasePlayerCharacterController::Snap(float value, float step) {
  return step == 0 ? value : std::nearbyint(value / step) * step;
}

BuildingEntity& BasePlayerCharacterController::TurnPreview(const BuildingEntity& prefab) {
  if (constructingBuildingEntity && constructingBuildingEntity->EntityId() != prefab.EntityId())
    DestroyConstructingBuilding();  // another building item was selected meanwhile
  if (!constructingBuildingEntity) InstantiateConstructingBuilding(prefab);
  BuildingEntity& preview = *constructingBuildingEntity;
  if (IsFlatWorld()) return preview;
  const auto turns = [](auto asks) { return static_cast<float>(asks("RotateRight") - asks("RotateLeft")); };
  constexpr float CORNER = 90;  // degrees: in a house nothing fits askew
  const bool isInHouse = preview.buildingArea && preview.buildingArea->snapBuildingObject;
  const float angle = isInHouse ? std::max(buildRotateAngle, CORNER) : buildRotateAngle;
  if (buildRotationSnap) buildYRotate = Snap(buildYRotate + turns(&InputManager::GetButtonDown) * angle, angle);
  else buildYRotate += turns(&InputManager::GetButton) * buildRotateSpeed * engine::App::Current().time.deltaTime;
  preview.buildYRotation = buildYRotate;
  return preview;
}

// ---------------------------------------------------------------- where it may stand

static constexpr float GROUND_FINDING_DISTANCE = 100;
static constexpr auto TRIGGERS = engine::QueryTriggers::Include;  // areas to build in are triggers

std::optional<Vector3> BasePlayerCharacterController::FindBuildingPlaceBelow(Vector3 point, const IsPlace& isPlace,
                                                                             const engine::Ray* sight) {
  constexpr float OVER_FLOORS = 1;  // metres: on a slope or a bank they lie above the land, and mean more than it
  if (!IsFlatWorld()) point.y = std::max(point.y, LandAt(point).value_or(point.y) + OVER_FLOORS);
  const auto down = [&](PhysicFunctions& functions, int32_t layers, engine::QueryTriggers triggers) {
    return functions.RaycastDown(point, layers, GROUND_FINDING_DISTANCE, triggers);
  };
  const auto isBelow = [&](const engine::PhysicsHit& hit) {
    const auto* area = hit.Object()->GetComponent<BuildingArea>();
    return !(area && BuildingSockets::IsInTheAir(*area, *constructingBuildingEntity, *groundFunctions_)) &&
           (!isPlace || isPlace(hit));
  };
  return FindBuildingPlace(down, isBelow, sight);
}

// Whether the player means the ground behind a building's socket: the socket is above the hero's head, and the first
// solid thing behind it is no building.
bool BasePlayerCharacterController::PointsPast(const BuildingArea& area,
                                               std::span<const engine::PhysicsHit> behind) const {
  constexpr float OVERHEAD = 2.7f;  // metres: the next storey is higher, a floor that stands on a slope is not
  if (!area.entity || !constructingBuildingEntity->canBuildOnAnySurface || IsFlatWorld() ||
      area.transform->Position().y < PlayerCharacterEntity()->transform->Position().y + OVERHEAD)
    return false;
  const auto solid = std::ranges::find_if(behind, [](const auto& hit) { return !hit.collider->IsTrigger(); });
  return solid != behind.end() && !solid->Object()->GetComponentInParent<BuildingEntity>();
}

engine::Bounds BasePlayerCharacterController::PreviewBounds() const {
  const BuildingEntity& preview = *constructingBuildingEntity;
  engine::Bounds bounds{preview.Position(), {}};
  for (const BuildingMaterial* part : preview.gameObject->GetComponentsInChildren<BuildingMaterial>())
    if (const auto* collider = part->gameObject->GetComponent<engine::Collider>())
      bounds.Encapsulate(collider->UnrotatedBounds());
  bounds.center -= preview.Position();
  return bounds;
}

// Nothing can stand on trees, posts, harvestable rocks or characters: the ray passes them.
static bool IsNoGround(const engine::PhysicsHit& hit) {
  const auto* part = hit.Object()->GetComponent<IGameEntity>();
  return part ? !engine::Cast<BuildingEntity>(part->Entity())
              : engine::Cast<engine::CapsuleCollider>(hit.collider.Get()) != nullptr;
}

std::optional<float> BasePlayerCharacterController::LandAt(const Vector3& place) const {
  for (const engine::PhysicsHit& hit :
       groundFunctions_->RaycastDown(place, GameInstance::Singleton()->GetBuildLayerMask(), GROUND_FINDING_DISTANCE,
                                     engine::QueryTriggers::Ignore))
    if (!hit.Object()->GetComponentInParent<BuildingEntity>() && !IsNoGround(hit)) return hit.point.y;
  return std::nullopt;
}

static constexpr float FURNITURE_WIDTH = 2;  // metres: wider things are floors and stairs

// What is as wide as a room lies on the highest ground below it, or a slope would come through its planks.
void BasePlayerCharacterController::LiftOutOfSlope(Vector3& place) {
  constexpr float MAX_RISE = 1.3f;  // metres: as far as ground that feet can climb rises there
  const BuildingEntity& preview = *constructingBuildingEntity;
  const engine::Bounds around = PreviewBounds();
  if (std::min(around.size.x, around.size.z) < FURNITURE_WIDTH) return;
  const Vector3 middle = around.center, half = around.Extents();
  float highest = place.y;
  for (const float x : {-1.0f, 0.0f, 1.0f})
    for (const float z : {-1.0f, 0.0f, 1.0f}) {
      const Vector3 below = place + preview.Rotation() * Vector3{middle.x + half.x * x, 0, middle.z + half.z * z};
      highest = std::max(highest, std::min(LandAt(below).value_or(highest), place.y + MAX_RISE));
    }
  place.y = highest;
}

// Pointing at a wall places a chest before it, not behind it.
static bool IsWallFace(const engine::PhysicsHit& hit) {
  constexpr float STEEP = 0.5f;
  return !IsFlatWorld() && !hit.collider->IsTrigger() && std::abs(hit.normal.y) < STEEP;
}

// A floor held outside of a house doesn't stop at its wall: it becomes the ceiling of the room there.
Vector3 BasePlayerCharacterController::BeforeWalls(const Vector3& from, const Vector3& to) const {
  constexpr auto SOLID = engine::QueryTriggers::Ignore;
  const Vector3 high{0, 1.5f, 0};  // metres: over the edge of a floor that lies higher
  const Vector3 way = (to - from).Normalized(), half = PreviewBounds().Extents();
  const int32_t layers = GameInstance::Singleton()->GetBuildLayerMask();
  const PhysicFunctions::Hits below = groundFunctions_->RaycastDown(from, layers, GROUND_FINDING_DISTANCE, SOLID);
  const bool isInside = !below.empty() && below[0].Object()->GetComponentInParent<BuildingEntity>();
  if (!isInside && std::min(half.x, half.z) * 2 > FURNITURE_WIDTH) return to;
  const Vector3 turned = constructingBuildingEntity->Rotation().Inverse() * way;
  const float room = half.x * std::abs(turned.x) + half.z * std::abs(turned.z);
  for (const engine::PhysicsHit& hit : groundFunctions_->Raycast(from + high, to + high, layers, SOLID))
    if (IsWallFace(hit) && !IsNoGround(hit)) return from + way * std::max(hit.distance - room, 0.0f);
  return to;
}

// Whether another socket is meant than the one that was pointed at, if any. Fingers don't point: on phones a part goes
// on to the next free one.
static bool IsOtherMeant(const BuildingEntity& preview, bool isTaken, PhysicFunctions& functions) {
  const BuildingArea* socket = preview.buildingArea;
  if (socket && socket->snapBuildingObject)
    isTaken = BuildingSockets::IsTaken(socket->transform->Position(), preview, functions);
  return isTaken ? InputManager::IsMobileInput() : !socket && !preview.canBuildOnAnySurface;
}

std::optional<Vector3> BasePlayerCharacterController::FindBuildingPlace(const SendRay& sendRay, const IsPlace& isPlace,
                                                                        const engine::Ray* sight) {
  const int32_t layers = GameInstance::Singleton()->GetBuildLayerMask();
  BuildingEntity& preview = *constructingBuildingEntity;
  preview.buildingArea = nullptr;
  preview.hitSurface = false;
  std::optional<Vector3> place;
  bool isTaken = false;
  const Vector3 half = PreviewBounds().Extents();
  const bool isWide = !IsFlatWorld() && std::min(half.x, half.z) * 2 > FURNITURE_WIDTH;
  const std::span<const engine::PhysicsHit> hits = sendRay(*placeFunctions_, layers, TRIGGERS);
  for (const engine::PhysicsHit& hit : hits) {
    const GameObject* object = hit.Object();
    if (!object || object->IsChildOf(*preview.gameObject) || Occluders::HasFaded(*object) || IsNoGround(hit)) continue;
    auto* area = object->GetComponent<BuildingArea>();
    if (hit.collider->IsTrigger() && !area) continue;  // nothing that one could stand on
    if (isPlace && !isPlace(hit)) continue;
    const bool isFitting = area && std::ranges::count(preview.buildingTypes, area->buildingType) > 0;
    const auto* building = object->GetComponentInParent<BuildingEntity>();
    const bool isBuilding = building != nullptr;
    if (isBuilding && !isFitting && IsWallFace(hit)) {
      if (preview.canBuildOnAnySurface)
        return FindBuildingPlaceBelow(hit.point + hit.normal * std::max(half.x, half.z), isPlace);
      if (BuildingArea* taken = BuildingSockets::Of(hit, preview, *groundFunctions_)) {
        preview.buildingArea = BuildingSockets::OrAbove(taken, preview, *groundFunctions_);
        preview.hitSurface = true;
        return preview.buildingArea->transform->Position();
      }
    }
    if (building && !hit.collider->IsTrigger() && building->EntityId() == preview.EntityId()) {
      if (BuildingArea* above = BuildingSockets::FindAbove(building->Position(), preview, *groundFunctions_)) {
        preview.buildingArea = above;
        preview.hitSurface = true;
        place = above->transform->Position();
        break;
      }
      isTaken = true;
    }
    if (area && PointsPast(*area, hits.subspan(static_cast<size_t>(&hit - hits.data()) + 1))) continue;
    if (isTaken && isWide && !isBuilding) {  // the land below a floor isn't meant
      preview.hitSurface = true;
      break;
    }
    Vector3 top = hit.point;
    if (!IsFlatWorld()) {              // on top of it, when it is a wall
      constexpr float INSIDE = 0.01f;  // metres: right along its face, the way down would miss it every other time
      const PhysicFunctions::Hits below =
          groundFunctions_->RaycastDown(hit.point - hit.normal * INSIDE, layers, GROUND_FINDING_DISTANCE, TRIGGERS);
      const auto found = std::ranges::find(below, object, &engine::PhysicsHit::Object);
      if (found == below.end()) continue;
      top = found->point;
    }
    place = top;
    if (!isFitting && isBuilding) continue;
    if (isFitting) preview.buildingArea = BuildingSockets::OrAbove(area, preview, *groundFunctions_);
    else if (!IsFlatWorld()) LiftOutOfSlope(*place);
    preview.hitSurface = true;
    break;
  }
  if (sight && IsOtherMeant(preview, isTaken, *groundFunctions_))
    if (BuildingArea* free = BuildingSockets::FindFree(*sight, preview, *groundFunctions_)) {
      preview.buildingArea = free;
      preview.hitSurface = true;
      place = free->transform->Position();
    }
  // Turned once for each socket that it comes to; from there on the player turns it.
  if (const Ref<BuildingArea>& area = preview.buildingArea;
      area && area->allowRotateInSocket && std::exchange(turnedFor_, area) != area)
    if (const std::optional<float> turn = BuildingSockets::FindTurn(*area, preview, *groundFunctions_))
      preview.buildYRotation = buildYRotate = *turn;
  return place;
}

}  // namespace Kalvora
