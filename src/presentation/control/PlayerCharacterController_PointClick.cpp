#include <limits>

#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/input/Input.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/view/Camera.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/OpenHouse.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "presentation/control/input/MobileTouchArea.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/Wrappers.h"
#include "ui/hud/UIBaseGameEntity.h"
#include "world/buildings/BuildingEntity.h"
#include "world/buildings/BuildingMaterial.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/objects/NpcEntity.h"
#include "world/objects/VehicleEntity.h"
#include "world/objects/WarpPortalEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// The mouse, or the first finger that neither walks nor presses a button: the other thumb may do that meanwhile.
PlayerCharacterController::Pointing PlayerCharacterController::FindPointing() {
  using engine::KeyCode, engine::TouchPhase;
  const engine::Input& input = engine::Input::Current();
  const std::set<int32_t>& onSticks = MobileMovementJoystick::JoystickTouches();
  if (!input.IsMobile())
    return {
        input.PointerPosition(), input.IsPressed(KeyCode::Mouse0), input.IsHeld(KeyCode::Mouse0),
        input.IsReleased(KeyCode::Mouse0),
        onSticks.contains(engine::PointerEvent::LEFT) || (uiSceneGameplay && uiSceneGameplay->IsPointerOverUIObject())};
  const auto isOnWindow = [](Vector2 point) {  // areas to look around are the world
    return std::ranges::any_of(engine::Interface::Current().Hits(point),
                               [](const GameObject* hit) { return !hit->GetComponent<BaseMobileTouchArea>(); });
  };
  for (const engine::Touch& touch : input.Touches()) {
    const bool begins = touch.phase == TouchPhase::Began, ends = touch.phase >= TouchPhase::Ended;
    if (begins && !pointingFinger_ && !onSticks.contains(touch.id) && !isOnWindow(touch.position))
      pointingFinger_ = touch.id;
    if (pointingFinger_ != touch.id) continue;
    if (ends) pointingFinger_.reset();
    return {touch.position, begins, !ends, ends, isOnWindow(touch.position)};
  }
  pointingFinger_.reset();
  return {};
}

// A press is a click when it ends soon, where it began, and never met a window; a long press hasn't met one either.
void PlayerCharacterController::UpdatePointClickInput() {
  constexpr double NEVER = std::numeric_limits<double>::infinity();
  if (controllerMode == PlayerCharacterControllerMode::WASD) return;
  const double now = engine::App::Current().time.unscaledTime;
  if (constructingBuildingEntity || AimedHotkey()) {
    isMouseDragOrHoldOrOverUI_ = true;  // what is pressed now is for these, and so is its end
    mouseDownTime_ = NEVER;
    return;
  }
  const Pointing pointing = FindPointing();
  if (pointing.isPressed) {
    isMouseDragOrHoldOrOverUI_ = false;
    mouseDownTime_ = now;
    mouseDownPosition_ = pointing.position;
  }
  const bool isDrag = (pointing.position - mouseDownPosition_).SqrMagnitude() > DETECT_MOUSE_DRAG_DISTANCE_SQUARED;
  const bool isHold = now - mouseDownTime_ > DETECT_MOUSE_HOLD_DURATION;
  if (isDrag || isHold || pointing.isOnWindow) isMouseDragOrHoldOrOverUI_ = true;
  if (pointing.isOnWindow) mouseDownTime_ = NEVER;  // the window may close while the button is still held
  if (pointing.isOnWindow || !(pointing.isHeld || pointing.isReleased)) return;

  // A press that has found its building is done: the view moves on with the character.
  if (targetActionType_ == TargetActionType::ViewOptions && targetEntity && !pointing.isPressed) return;
  const bool isClick = pointing.isReleased && !isMouseDragOrHoldOrOverUI_, isLongPress = isHold && !isDrag;
  if (InputManager::IsMobileInput() && !isClick && !isLongPress) return;  // fingers also press to look around

  ClearTarget(true);
  didActionOnTarget_ = false;
  PickUnderPointer(pointing.position, isClick, isLongPress);
  if (targetPosition_) GoToTargetPosition();
}

// ---------------------------------------------------------------- what lies under the pointer

static BuildingEntity* BuildingOf(const GameObject& object) {
  const auto* part = object.GetComponent<BuildingMaterial>();
  return part ? part->BuildingEntity() : nullptr;
}

// The camera looks over its shoulder: clicks on the ground before it go past the character and what it rides.
static bool IsPartOf(const BasePlayerCharacterEntity& character, const BaseGameEntity* entity) {
  const IVehicleEntity* ridden = character.PassengingVehicleEntity();
  return entity && (entity == &character || (ridden && entity == ridden->Entity()));
}

// Whose name it is that the player points at: it means him, and not the ground behind it. Names of monsters hang over
// so much ground that a walk would end in a fight.
static BaseGameEntity* FindNamed(const engine::Camera& camera, Vector2 pointer, const Vector3& here,
                                 PhysicFunctions& functions) {
  constexpr float READABLE = 40;  // metres
  const auto isOnTitle = [&](const UIBaseGameEntity& label) {
    const auto* title = label.uiTextTitle ? label.uiTextTitle->gameObject->GetComponent<engine::Rectangle>() : nullptr;
    if (!title || !title->IsActiveAndEnabled()) return false;
    const engine::Rect area = title->Area();
    const Vector3 low = camera.WorldToScreenPoint(title->transform->TransformPoint({area.x, area.y, 0}));
    const Vector3 high =
        camera.WorldToScreenPoint(title->transform->TransformPoint({area.x + area.width, area.y + area.height, 0}));
    return low.z > 0 && pointer.x > low.x && pointer.x < high.x && pointer.y > low.y && pointer.y < high.y;
  };
  for (BaseGameEntity* entity : functions.FindGameEntitiesInDistance<BaseGameEntity>(
           here, READABLE, GameInstance::Singleton()->GetTargetLayerMask())) {
    if (engine::Cast<BaseMonsterCharacterEntity>(entity)) continue;
    auto* label = entity->gameObject->GetComponentInChildren<UIBaseGameEntity>();
    if (label && label->CacheCanvas().IsActiveAndEnabled() && isOnTitle(*label)) return entity;
  }
  return nullptr;
}

// Whether the player sees through what was hit: a tree between the camera and the hero is drawn as a stump.
static bool IsSeenThrough(const HarvestableEntity& tree, const engine::PhysicsHit& hit, float toHero) {
  constexpr float STUMP = 0.7f;  // metres
  return !IsFlatWorld() && hit.distance < toHero && hit.point.y > tree.transform->Position().y + STUMP;
}

void PlayerCharacterController::PickUnderPointer(Vector2 pointer, bool isClick, bool isHold) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera || !(isClick || isHold)) return;
  constexpr float FARTHEST = 100;
  const GameInstance& game = *GameInstance::Singleton();
  const auto distanceTo = [&](const BaseGameEntity& one) {
    return Distance(camera->transform->Position(), one.transform->Position());
  };
  BaseGameEntity* named =
      isClick ? FindNamed(*camera, pointer, Character().transform->Position(), *physicFunctions_) : nullptr;
  const float toNamed = named ? distanceTo(*named) : 0;
  // A click on a portal means the portal, not the ground behind it, unless the portal is between camera and hero: he
  // has just come out of it.
  const BaseGameEntity* gate = nullptr;
  Vector3 pointed;
  const PhysicFunctions::Hits hits =
      physicFunctions_->RaycastPickObjects(*camera, pointer, game.GetTargetLayerMask(), FARTHEST, pointed);
  for (const engine::PhysicsHit& hit : hits) {
    const GameObject* object = hit.Object();
    if (!object || OpenHouse::IsHidden(*object)) continue;
    if (isHold) {
      BuildingEntity* building = BuildingOf(*object);
      if (building && !building->IsDead()) return Follow(*building, TargetActionType::ViewOptions);
      continue;
    }
    BaseGameEntity* entity = EntityAt(*object);
    if (IsPartOf(Character(), entity)) continue;
    if (const auto* tree = engine::Cast<HarvestableEntity>(entity);
        tree && !tree->CanBeHarvestedBy(Character()) && IsSeenThrough(*tree, hit, distanceTo(Character())))
      continue;
    if (hit.distance > toNamed && ClickEntity(std::exchange(named, nullptr))) return;
    if (ClickEntity(entity)) return;
    if (engine::Cast<WarpPortalEntity>(entity) && distanceTo(*entity) > distanceTo(Character())) gate = entity;
    if (hit.collider->IsTrigger()) continue;
    selectedEntity = nullptr;  // the ground
    targetPosition_ = gate ? gate->transform->Position() : hit.point;
    return;
  }
  if (!isClick || ClickEntity(named)) return;
  if (IsFlatWorld()) {  // there the ground is nothing that could be hit
    ClearTarget(false);
    targetPosition_ = pointed.XY();
    return;
  }
  // Hills too far away for anything on them to be meant: he sets out for them.
  targetPosition_ = gate ? gate->transform->Position() : FindLandUnder(pointer);
}

std::optional<Vector3> PlayerCharacterController::FindLandUnder(Vector2 pointer) const {
  constexpr float HORIZON = 400;
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera || IsFlatWorld()) return std::nullopt;
  engine::PhysicsHit hill;
  const engine::Ray ray = camera->ScreenPointToRay(pointer);
  const engine::QueryFilter land{
      .layers = engine::LayerMask(GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()),
      .triggers = engine::QueryTriggers::Ignore};
  if (!engine::Physics3D().Raycast(ray.origin, ray.direction, HORIZON, hill, land)) return std::nullopt;
  return hill.point;
}

// False: it is nothing that one can do anything with, so the click goes past it.
bool PlayerCharacterController::ClickEntity(BaseGameEntity* entity) {
  const Use use = UseOf(entity, (ACTIVATIONS & ~Uses(Use::Travel)) | Uses(Use::Strike, Use::PickUp));
  if (use != Use::None) Follow(*entity, use == Use::Strike ? TargetActionType::Attack : TargetActionType::Activate);
  return use != Use::None;
}

void PlayerCharacterController::Follow(BaseGameEntity& entity, TargetActionType action) {
  SetTarget(&entity, action, true);
  isFollowingTarget_ = true;
  hasUsedSelected_ = false;
}

// ---------------------------------------------------------------- the ground

void PlayerCharacterController::GoToTargetPosition() {
  HideNpcDialog();
  ClearQueueUsingSkill();
  isFollowingTarget_ = false;
  if (!Character().IsPlayingActionAnimation()) return OnPointClickOnGround(*targetPosition_);
  if (pointClickInterruptCastingSkill) Character().InterruptCastingSkill();
  destination_ = targetPosition_;
  isDestinationNext_ = true;
}

// Where no way leads to the place itself: as near as one can get.
static Vector3 NearestReachable(const Vector3& from, const Vector3& place) {
  constexpr float FARTHEST = 40;  // metres from a place that nobody can stand on
  constexpr float THERE = 1;
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (IsFlatWorld() || !mesh.FindNearest(place, FARTHEST, ground) || !mesh.FindPathTowards(from, ground, corners))
    return place;
  return Distance(corners.back(), place) < THERE ? place : corners.back();
}

// Whether it is on stairs or an upper floor that players have built, or on the edge of one: no way is known there.
static bool IsUpstairs(const Vector3& place, PhysicFunctions& functions) {
  constexpr float DEPTH = 30, ABOVE = 0.3f, HIGH = 1;  // metres
  const PhysicFunctions::Hits below =
      functions.RaycastDown(place + Vector3{0, ABOVE, 0}, GameInstance::Singleton()->GetBuildLayerMask(), DEPTH,
                            engine::QueryTriggers::Ignore);
  const auto ground = std::ranges::find_if(
      below, [](const auto& hit) { return !hit.Object()->template GetComponentInParent<BuildingEntity>(); });
  return ground != below.end() && place.y - ground->point.y > HIGH;
}

// From up there he goes as by keys, when there is no wall before him: along the floor, or down from it.
bool PlayerCharacterController::GoesStraightTo(const Vector3& clicked) {
  constexpr float HOUSE = 6, CHEST = 1;  // metres
  const Vector3 here = Character().MovementTransform().Position();
  if (controllerMode != PlayerCharacterControllerMode::Both || IsFlatWorld() || !IsUpstairs(here, *physicFunctions_))
    return false;
  const Vector3 way = Vector3{clicked.x, std::max(clicked.y, here.y), clicked.z} - here;
  const Vector3 chest = here + Vector3{0, CHEST, 0};
  return !IsWallBetween(chest, chest + way.Normalized() * std::min(way.Magnitude(), HOUSE), {Character().gameObject});
}

void PlayerCharacterController::OnPointClickOnGround(const Vector3& clicked) {
  goesStraight_ = GoesStraightTo(clicked);
  if (goesStraight_) {
    StopMove();
    destination_ = clicked;
    isDestinationNext_ = false;
    destinationTime_ = engine::App::Current().time.unscaledTime;
    return;
  }
  const Vector3 targetPosition = NearestReachable(Character().MovementTransform().Position(), clicked);
  if (Distance(Character().MovementTransform().Position(), targetPosition) <= MIN_START_MOVE_DISTANCE) return;
  destination_ = targetPosition;
  isDestinationNext_ = false;
  destinationTime_ = engine::App::Current().time.unscaledTime;
  Character().PointClickMovement(targetPosition);
}

}  // namespace Kalvora
