#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"
#include "engine/view/Camera.h"
#include "presentation/control/PlayerCharacterController.h"
#include "presentation/control/camera/IGameplayCameraController.h"
#include "presentation/control/camera/Occluders.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "presentation/control/input/MobileTouchArea.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/Wrappers.h"
#include "ui/hud/UIBaseGameEntity.h"
#include "world/buildings/BuildingEntity.h"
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
  if (controllerMode == PlayerCharacterControllerMode::WASD) return;
  const double now = engine::App::Current().time.unscaledTime;
  if (ConstructingBuildingEntity() || AimedHotkey()) return EndPress();  // what is pressed now is for these
  const Pointing pointing = FindPointing();
  if (pointing.isPressed) {
    isMouseDragOrHold_ = false;
    mouseDownTime_ = now;
    mouseDownPosition_ = pointing.position;
    RememberPressed(pointing.position);
  }
  // A window may close while the button is still held, or between the two clicks of an impatient player.
  const bool isForWindow = pointing.isPressed && engine::Pointers::Current().IsSecondClick(pointing.position);
  if (pointing.isOnWindow || isForWindow) EndPress();
  if (!mouseDownTime_ || !(pointing.isHeld || pointing.isReleased)) return;

  const bool isDrag = (pointing.position - mouseDownPosition_).SqrMagnitude() > DETECT_MOUSE_DRAG_DISTANCE_SQUARED;
  const bool isHold = pointing.isHeld && now - *mouseDownTime_ > DETECT_MOUSE_HOLD_DURATION;  // not by a slow frame
  isMouseDragOrHold_ |= isDrag || isHold;
  const bool isClick = pointing.isReleased && !isMouseDragOrHold_, isLongPress = isHold && !isDrag;
  if (InputManager::IsMobileInput() && !isClick && !isLongPress) return;  // fingers also press to look around

  ClearTarget(true);
  PickUnderPointer(isClick ? PressedPoint(pointing.position) : pointing.position, isClick, isLongPress);
  if (targetActionType_ == TargetActionType::ViewOptions) EndPress();  // it has found its building
  if (targetPosition_) GoToTargetPosition();
}

// ---------------------------------------------------------------- what lies under the pointer

constexpr float CLICK_DISTANCE = 100;  // metres
constexpr UseSet CLICKED = (ACTIVATIONS & ~Uses(Use::Travel)) | Uses(Use::Strike, Use::PickUp);

// The entity whose name plate is under the pointer: it counts like the entity itself. Not for monsters: their names
// cover so much ground that a click to walk would start a fight.
static BaseGameEntity* FindNamed(const engine::Camera& camera, Vector2 pointer, const Vector3& here,
                                 PhysicFunctions& functions) {
  constexpr float LABEL_DISTANCE = 40;  // metres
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
           here, LABEL_DISTANCE, GameInstance::Singleton()->GetTargetLayerMask())) {
    if (engine::Cast<BaseMonsterCharacterEntity>(entity) || UseOf(entity, CLICKED) == Use::None) continue;
    auto* label = entity->gameObject->GetComponentInChildren<UIBaseGameEntity>();
    if (label && label->CacheCanvas().IsActiveAndEnabled() && isOnTitle(*label)) return entity;
  }
  return nullptr;
}

PhysicFunctions::Hits PlayerCharacterController::HitsUnder(const engine::Camera& camera, Vector2 pointer,
                                                           Vector3& pointed) {
  const PhysicFunctions::Hits hits = physicFunctions_->RaycastPickObjects(
      camera, pointer, GameInstance::Singleton()->GetTargetLayerMask(), CLICK_DISTANCE, pointed);
  const auto isFoe = [&](const BaseGameEntity* entity) {
    return engine::Cast<BaseCharacterEntity>(entity) && UseOf(entity, Uses(Use::Strike)) != Use::None;
  };
  const auto seen = std::ranges::find_if(hits, [&](const engine::PhysicsHit& hit) {
    if (IsLookedPast(hit)) return false;
    const BaseGameEntity* entity = EntityAt(*hit.Object());
    if (hit.collider->IsTrigger() && UseOf(entity, CLICKED) == Use::None) return false;
    return isFoe(entity) || !Occluders::HasFaded(*hit.Object());
  });
  return seen != hits.end() && isFoe(EntityAt(*seen->Object())) ? PhysicFunctions::Hits{seen, hits.end()} : hits;
}

void PlayerCharacterController::RememberPressed(Vector2 pointer) {
  pressedOn_ = nullptr;
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera) return;
  Vector3 pointed;
  for (const engine::PhysicsHit& hit : HitsUnder(*camera, pointer, pointed)) {
    if (IsLookedPast(hit)) continue;
    const BaseGameEntity* entity = EntityAt(*hit.Object());
    if (hit.collider->IsTrigger() && UseOf(entity, CLICKED) == Use::None) continue;
    pressedOn_ = entity ? entity->gameObject : hit.Object();
    pressedOffset_ = (IsFlatWorld() ? pointed.XY() : hit.point) - pressedOn_->transform.Position();
    return;
  }
}

Vector2 PlayerCharacterController::PressedPoint(Vector2 pointer) const {
  if (!pressedOn_) return pointer;
  const Vector3 now =
      CacheGameplayCameraController().Camera()->WorldToScreenPoint(pressedOn_->transform.Position() + pressedOffset_);
  return now.z > 0 ? now.XY() : pointer;
}

void PlayerCharacterController::PickUnderPointer(Vector2 pointer, bool isClick, bool isHold) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera || !(isClick || isHold)) return;
  constexpr float TREE_REACH = 2;  // metres
  const Vector3 eye = camera->transform->Position(), here = Character().transform->Position();
  const auto distanceTo = [&](const BaseGameEntity& one) { return Distance(eye, one.transform->Position()); };
  BaseGameEntity* named = isClick ? FindNamed(*camera, pointer, here, *physicFunctions_) : nullptr;
  Vector3 pointed;
  PhysicFunctions::Hits hits = HitsUnder(*camera, pointer, pointed);
  if (isHold) {
    if (const engine::PhysicsHit* part = OnRay(hits, Uses(Use::Manage)))
      Follow(*EntityAt(*part->Object()), TargetActionType::ViewOptions);
    return;
  }
  // The hero has come to a tree and can't fell it: what lies behind it is meant.
  const auto isPassed = [&](const BaseGameEntity* entity) {
    return LacksToolFor(entity) && physicFunctions_->IsGameEntityHitBoxInDistance(*entity, here, TREE_REACH, false);
  };
  const auto ground = std::ranges::find_if(hits, [&](const engine::PhysicsHit& hit) {
    return !hit.collider->IsTrigger() && !IsLookedPast(hit) && !isPassed(EntityAt(*hit.Object()));
  });
  const bool isGround = ground != hits.end();
  if (isGround) hits = {hits.begin(), ground + 1};
  // A name hangs where its owner is: what is hit before that goes first, and the ground before that hides it.
  const auto behind =
      std::ranges::find_if(hits, [&](const auto& hit) { return named && hit.distance > distanceTo(*named); });
  if (isGround && behind == hits.end()) named = nullptr;
  const engine::PhysicsHit* used = OnRay({hits.begin(), behind}, CLICKED);
  // The things of a heap lie before each other: meant is the one whose middle is nearest to the pointer.
  const auto isThing = [&](const engine::PhysicsHit& hit) {
    return !IsLookedPast(hit) && UseOf(EntityAt(*hit.Object()), CLICKED) == Use::PickUp;
  };
  if (used && isThing(*used)) {
    const auto aside = [&](const engine::PhysicsHit& hit) {
      const Vector3 middle = hit.Object()->transform.Position();
      return isThing(hit) ? (camera->WorldToScreenPoint(middle).XY() - pointer).SqrMagnitude() : INFINITY;
    };
    used = &*std::ranges::min_element(std::ranges::subrange(hits.begin(), behind), {}, aside);
  }
  BaseGameEntity* entity = used ? EntityAt(*used->Object()) : named;
  if (isPassed(entity)) {
    while (used && isPassed(EntityAt(*used->Object()))) used = OnRay({used + 1, std::to_address(behind)}, CLICKED);
    entity = used ? EntityAt(*used->Object()) : nullptr;
    if (!entity) Character().QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
  }
  if (entity) {
    const bool isFoe = UseOf(entity, CLICKED) == Use::Strike;
    return Follow(*entity, isFoe ? TargetActionType::Attack : TargetActionType::Activate);
  }
  // A click on a portal means the portal, not the ground behind it, unless the character has just come through it and
  // has it at its back, or stands in it and isn't let through.
  const engine::PhysicsHit* light = OnRay(hits, Uses(Use::Travel));
  const auto* gate = light ? static_cast<const WarpPortalEntity*>(EntityAt(*light->Object())) : nullptr;
  if (gate && !gate->IsInside(Character()) && distanceTo(*gate) > Distance(eye, here))
    targetPosition_ = gate->transform->Position();
  else if (isGround) targetPosition_ = ground->point;
  else if (IsFlatWorld()) targetPosition_ = pointed.XY();  // there the ground is nothing that could be hit
  else targetPosition_ = FindLandUnder(pointer);           // hills, too far away for anything on them to be meant
  if (targetPosition_) selectedEntity = nullptr;
}

std::optional<Vector3> PlayerCharacterController::FindLandUnder(Vector2 pointer) const {
  constexpr float VIEW_DISTANCE = 400;
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera || IsFlatWorld()) return std::nullopt;
  engine::PhysicsHit hill;
  const engine::Ray ray = camera->ScreenPointToRay(pointer);
  const engine::QueryFilter land{
      .layers = engine::LayerMask(GameInstance::Singleton()->GetGameEntityGroundDetectionLayerMask()),
      .triggers = engine::QueryTriggers::Ignore};
  if (!engine::Physics3D().Raycast(ray.origin, ray.direction, VIEW_DISTANCE, hill, land)) return std::nullopt;
  return hill.point;
}

void PlayerCharacterController::Follow(BaseGameEntity& entity, TargetActionType action) {
  isClickedAgain_ = selectedEntity == &entity;
  SetTarget(&entity, action, true);
  isFollowingTarget_ = true;
  hasUsedSelected_ = false;
}

// ---------------------------------------------------------------- the ground

void PlayerCharacterController::GoToTargetPosition() {
  HideNpcDialog();
  ClearQueueUsingSkill();
  isFollowingTarget_ = false;
  if (!IsHeldUp()) return OnPointClickOnGround(*targetPosition_);
  if (pointClickInterruptCastingSkill) Character().InterruptCastingSkill();
  destination_ = targetPosition_;
  isDestinationNext_ = true;
}

// Where no way leads to the place itself: as near as one can get.
static Vector3 NearestReachable(const Vector3& from, const Vector3& place) {
  constexpr float MAX_DISTANCE = 40;  // metres from a place that isn't walkable
  constexpr float SAME_PLACE = 1;
  engine::NavMesh& mesh = engine::NavMesh::Current();
  Vector3 ground;
  std::vector<Vector3> corners;
  if (IsFlatWorld() || !mesh.FindNearest(place, MAX_DISTANCE, ground) || !mesh.FindPathTowards(from, ground, corners))
    return place;
  return Distance(corners.back(), place) < SAME_PLACE ? place : corners.back();
}

void PlayerCharacterController::OnPointClickOnGround(const Vector3& clicked) {
  const Vector3 here = Character().MovementTransform().Position(), targetPosition = NearestReachable(here, clicked);
  if (Distance(here, targetPosition) <= MIN_START_MOVE_DISTANCE) return;
  destination_ = targetPosition;
  isDestinationNext_ = false;
  destinationTime_ = engine::App::Current().time.unscaledTime;
  Character().PointClickMovement(targetPosition);
}

}  // namespace Kalvora
