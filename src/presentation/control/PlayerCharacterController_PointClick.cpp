#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Pointers.h"
#include "engine/view/Camera.h"
#include "engine/view/MeshRenderer.h"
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

// The mouse, or the last finger that neither walks nor presses a button: the other thumb may do that meanwhile, or
// still lie where it has looked around.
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
  for (const engine::Touch& touch : input.Touches())
    if (touch.phase == TouchPhase::Began && !onSticks.contains(touch.id) && !isOnWindow(touch.position))
      pointingFinger_ = touch.id;
  for (const engine::Touch& touch : input.Touches()) {
    const bool begins = touch.phase == TouchPhase::Began, ends = touch.phase >= TouchPhase::Ended;
    if (pointingFinger_ != touch.id) continue;
    if (ends) pointingFinger_.reset();
    return {touch.position, begins, !ends, ends, isOnWindow(touch.position)};
  }
  pointingFinger_.reset();
  return {};
}

constexpr UseSet CLICKED = (ACTIVATIONS & ~Uses(Use::Travel)) | Uses(Use::Strike, Use::PickUp);

// Fingers tremble more than mice, and on larger screens both do by more pixels.
bool PlayerCharacterController::HasDragged(Vector2 pointer) const {
  constexpr int32_t FINGER = 0, MOUSE = engine::PointerEvent::LEFT;
  const float trembling =
      engine::Pointers::Current().DragThreshold(engine::Input::Current().IsMobile() ? FINGER : MOUSE);
  return (pointer - press_->place).SqrMagnitude() > std::max(DETECT_MOUSE_DRAG_DISTANCE_SQUARED, trembling * trembling);
}

static double Now() { return engine::App::Current().time.unscaledTime; }

void PlayerCharacterController::BeginPress(Vector2 place) {
  // The second of two quick clicks is for what the first was for, though the view has moved on with the hero since. Of
  // more, each is for what it meets: some players run by click after click.
  constexpr double DOUBLE_CLICK_SECONDS = 0.45;  // from press to press
  const bool isAnother =
      press_ && !press_->isDragOrHold && Now() - press_->since < DOUBLE_CLICK_SECONDS && !HasDragged(place);
  press_ = Press{.place = place,
                 .since = Now(),
                 .clicks = isAnother ? press_->clicks + 1 : 1,
                 .turnsView = !InputManager::IsMobileInput() && InputManager::GetButtonDown("CameraRotate")};
  if (press_->clicks != 2 || UseOf(meant_.entity, CLICKED) == Use::None) meant_ = FindMeant(place);
  // A window may have closed between the two clicks of an impatient player.
  if (engine::Pointers::Current().IsStraySecondClick(place)) press_.reset();
}

// A press is a click when it ends soon, where it began, and never met a window; a long press hasn't met one either.
// By mouse, a short press is one wherever it ends: hands in a fight don't stop for it. So is, at once, one that soon
// moves on. Fingers that sweep look around.
PlayerCharacterController::Gesture PlayerCharacterController::FollowPress(const Pointing& pointing) {
  // After a tap, touchpads hold the button while the finger is back soon and moves on: to the next foe, or to a window.
  constexpr double TAP_AND_ON = 0.35;  // seconds: the finger has been away for up to 0.18
  const bool isMobile = InputManager::IsMobileInput(), hasMoved = HasDragged(pointing.position);
  const double held = pointing.isHeld ? Now() - press_->since : 0;  // not by a slow frame
  const bool isDrag = hasMoved && (isMobile || held >= engine::Pointers::SHORT_PRESS);
  const bool movesOn =
      isDrag && held < TAP_AND_ON && !press_->isDragOrHold && !isMobile && !InputManager::GetButton("CameraRotate");
  if (pointing.isOnWindow && (isDrag ? !movesOn : !hasMoved)) press_.reset();
  if (!press_ || !(pointing.isHeld || pointing.isReleased)) return Gesture::None;
  const bool isHold = held > DETECT_MOUSE_HOLD_DURATION;
  press_->isDragOrHold |= isDrag || isHold;
  if (movesOn || (pointing.isReleased && !press_->isDragOrHold)) return Gesture::Click;
  if (isHold && !isDrag) return Gesture::LongPress;
  return isMobile || press_->turnsView ? Gesture::None : Gesture::Hold;
}

void PlayerCharacterController::UpdatePointClickInput() {
  if (controllerMode == PlayerCharacterControllerMode::WASD) return;
  if (ConstructingBuildingEntity() || AimedHotkey()) return press_.reset();  // what is pressed now is for these
  const Pointing pointing = FindPointing();
  if (pointing.isPressed) BeginPress(pointing.position);
  // The pointer rests while the view turns, so the press would still end as a click.
  if (press_ && press_->turnsView && engine::Input::Current().cursorLocked &&
      Now() - press_->since >= engine::Pointers::SHORT_PRESS)
    press_.reset();
  const Gesture gesture = press_ ? FollowPress(pointing) : Gesture::None;
  if (gesture == Gesture::None) return;
  // A door that is double-clicked opens and stays so.
  const bool isClick = gesture == Gesture::Click;
  if (isClick && press_->clicks == 2 && hasUsedSelected_ && selectedEntity == meant_.entity &&
      UseOf(meant_.entity, CLICKED) == Use::Operate)
    return;
  ClearTarget(true);
  if (isClick) DoWhatIsMeant();
  if (gesture == Gesture::LongPress) ManageUnder(pointing.position);
  // It has been used, or found its building.
  if ((isClick && pointing.isHeld) || IsPursuing(TargetActionType::ViewOptions)) press_.reset();
}

// ---------------------------------------------------------------- what lies under the pointer

constexpr float CLICK_DISTANCE = 100;  // metres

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

static Vector3 MiddleOf(const BaseGameEntity& thing) {
  const auto* shape = thing.gameObject->GetComponentInChildren<engine::MeshRenderer>();
  return shape ? shape->WorldBounds().center : thing.transform->Position();
}

// Whether it was only met beside the body of another player: the room in which blows meet a player is twice as wide,
// and friends stand close together around a foe.
static bool IsBesideBody(const Vector3& eye, const engine::PhysicsHit& hit, const BaseGameEntity* entity) {
  constexpr float BODY = 0.25f;  // metres from the middle
  const auto* player = engine::Cast<BasePlayerCharacterEntity>(entity);
  if (!player || player->IsDead() || player->PassengingVehicleEntity() || IsFlatWorld()) return false;
  const Vector3 way = (hit.point - eye).Horizontal().Normalized();
  return Cross(way, (player->transform->Position() - eye).Horizontal()).Magnitude() > BODY;
}

// By its light, or by its frame.
static const WarpPortalEntity* GateOf(const engine::PhysicsHit& hit) {
  return hit.Object()->GetComponentInParent<WarpPortalEntity>();
}

PlayerCharacterController::Offer PlayerCharacterController::OfferOf(const engine::PhysicsHit& hit) {
  constexpr float TREE_REACH = 2;  // metres
  if (IsLookedPast(hit)) return Offer::None;
  const BaseGameEntity* entity = EntityAt(*hit.Object());
  const Vector3 here = Character().transform->Position();
  const Vector3 eye = CacheGameplayCameraController().Camera()->transform->Position();
  if (LacksToolFor(entity) && physicFunctions_->IsGameEntityHitBoxInDistance(*entity, here, TREE_REACH, false))
    return Offer::Refusal;
  const Use use = UseOf(entity, CLICKED);
  if (use == Use::Strike) return Offer::Use;  // also faint: so is a foe that attacks from behind
  const bool isOpenDoor = use == Use::Operate && hit.collider->IsTrigger();
  const bool isSeenPast = isOpenDoor || IsBesideBody(eye, hit, entity) || Occluders::IsFaint(*hit.Object());
  if (use != Use::None) return isSeenPast ? Offer::UseInFront : Offer::Use;
  // A hero that has just come through a gate has it at the back; one that isn't let through stands in it.
  const WarpPortalEntity* gate = GateOf(hit);
  if (UseOf(gate, Uses(Use::Travel)) != Use::None && !gate->IsInside(Character()) &&
      Distance(eye, gate->transform->Position()) > Distance(eye, here))
    return Offer::Gate;
  return hit.collider->IsTrigger() ? Offer::None : Offer::Ground;
}

PlayerCharacterController::Meant PlayerCharacterController::FindMeant(Vector2 pointer) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera) return {};
  // A name hangs where its owner is: there the look ends.
  BaseGameEntity* named = FindNamed(*camera, pointer, Character().transform->Position(), *physicFunctions_);
  const float farthest = named ? Distance(camera->transform->Position(), named->transform->Position()) : CLICK_DISTANCE;
  Meant meant;
  Offer best = Offer::None;
  float least = 0;  // pixels from the pointer to the middle of the thing that is meant
  Vector3 pointed;
  for (const engine::PhysicsHit& hit : physicFunctions_->RaycastPickObjects(
           *camera, pointer, GameInstance::Singleton()->GetTargetLayerMask(), farthest, pointed)) {
    const Offer offer = OfferOf(hit);
    if (offer == Offer::None) continue;
    meant.isRefused |= offer == Offer::Refusal;
    BaseGameEntity* entity = EntityAt(*hit.Object());
    // The things of a heap lie before each other: meant is the one whose middle is nearest to the pointer.
    const bool isThing = UseOf(entity, CLICKED) == Use::PickUp;
    const float aside = isThing ? Distance(camera->WorldToScreenPoint(MiddleOf(*entity)).XY(), pointer) : 0;
    if (offer > best || (offer == best && isThing && aside < least)) {
      best = offer;
      least = aside;
      meant.entity = offer >= Offer::UseInFront ? entity : nullptr;
      meant.place = offer == Offer::Gate ? GateOf(hit)->transform->Position() : hit.point;
    }
    const bool isSeenPast = offer == Offer::Refusal || offer == Offer::UseInFront || IsFlatWorld();
    if (!hit.collider->IsTrigger() && !isSeenPast) return meant;
  }
  if (named && best < Offer::Use) meant.entity = named;
  else if (best == Offer::None) meant.place = IsFlatWorld() ? pointed.XY() : FindLandUnder(pointer);
  return meant;
}

void PlayerCharacterController::DoWhatIsMeant() {
  clickCountsUntil_ = Now() + A_MOMENT;
  if (!meant_.entity) {  // a click ahead of a running foe means the foe that is there by now
    const Meant now = FindMeant(press_->place);
    const bool isCharacter = engine::Cast<BaseCharacterEntity>(now.entity.Get());
    if (isCharacter && UseOf(now.entity, Uses(Use::Strike)) != Use::None) meant_ = now;
  }
  const Use use = UseOf(meant_.entity, CLICKED);
  if (use != Use::None)
    return Follow(*meant_.entity, use == Use::Strike ? TargetActionType::Attack : TargetActionType::Activate);
  if (meant_.isRefused) Character().QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
  if (!meant_.place) return;
  selectedEntity = nullptr;
  GoToPlace(*meant_.place);
}

void PlayerCharacterController::ManageUnder(Vector2 pointer) {
  const engine::Camera* camera = CacheGameplayCameraController().Camera();
  if (!camera) return;
  Vector3 pointed;
  const PhysicFunctions::Hits hits = physicFunctions_->RaycastPickObjects(
      *camera, pointer, GameInstance::Singleton()->GetTargetLayerMask(), CLICK_DISTANCE, pointed);
  if (const engine::PhysicsHit* part = OnRay(hits, Uses(Use::Manage)))
    Follow(*EntityAt(*part->Object()), TargetActionType::ViewOptions);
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
  const bool wasClicked = selectedEntity == &entity;
  SetTarget(&entity, action, true);
  if (targetEntity == &entity) errand_ = Pursuit{action, wasClicked ? AskedBy::AnotherClick : AskedBy::Click};
  hasUsedSelected_ = false;
}

// ---------------------------------------------------------------- the ground

void PlayerCharacterController::GoToPlace(const Vector3& place) {
  HideNpcDialog();
  ClearQueueUsingSkill();
  if (!IsHeldUp()) return OnPointClickOnGround(place);
  if (pointClickInterruptCastingSkill) Character().InterruptCastingSkill();
  errand_ = Walk{.place = place, .isNext = true};
}

void PlayerCharacterController::OnPointClickOnGround(const Vector3& clicked) {
  const Vector3 here = Character().MovementTransform().Position(), targetPosition = Way::NearestTo(clicked, here);
  if (Distance(here, targetPosition) <= MIN_START_MOVE_DISTANCE) return;
  errand_ = Walk{.place = targetPosition, .since = engine::App::Current().time.time};
  Character().PointClickMovement(targetPosition);
}

}  // namespace Kalvora
