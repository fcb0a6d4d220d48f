#include "presentation/control/PlayerCharacterController.h"

#include "character/CharacterDataExtension.h"
#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Modal.h"
#include "entities/NearbyEntityDetector.h"
#include "presentation/control/camera/DefaultGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "world/buildings/DoorEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

static const engine::Register<PlayerCharacterController> registered;

void PlayerCharacterController::Describe(ClassBuilder<PlayerCharacterController>& controller) {
  using Self = PlayerCharacterController;
  controller.Fields<&Self::controllerMode, &Self::wasdLockAttackTarget, &Self::lockAttackTargetDistance,
                    &Self::wasdClearTargetDistance, &Self::pointClickSetTargetImmediately,
                    &Self::pointClickInterruptCastingSkill, &Self::targetObjectPrefab, &Self::buildGridSnap,
                    &Self::buildGridOffsets, &Self::buildGridSize>();
}

// ---------------------------------------------------------------- made, bound, ended

void PlayerCharacterController::Awake() {
  BasePlayerCharacterController::Awake();
  TakeCameras<IGameplayCameraController, DefaultGameplayCameraController>();
  if (targetObjectPrefab) targetObject_ = &engine::Instantiate(*targetObjectPrefab, {.active = false});

  MakeDetectors("_ActivatingEntityDetector");
  NearbyEntityDetector& enemies = MakeDetector("_EnemyEntityDetector", lockAttackTargetDistance);
  enemies.findPlayer = enemies.findOnlyAlivePlayers = enemies.findPlayerToAttack = true;
  enemies.findMonster = enemies.findOnlyAliveMonsters = enemies.findMonsterToAttack = true;
  enemyEntityDetector_ = &enemies;
  physicFunctions_.emplace();
}

void PlayerCharacterController::OnDestroy() {
  BasePlayerCharacterController::OnDestroy();
  if (enemyEntityDetector_) engine::Destroy(*enemyEntityDetector_->gameObject);
  if (targetObject_) engine::Destroy(*targetObject_);
  engine::Input::Current().cursorLocked = false;
}

// ---------------------------------------------------------------- the frame

void PlayerCharacterController::Steer() {
  const BasePlayerCharacterEntity& character = Character();
  CacheGameplayCameraController().SetFollowingEntityTransform(&character.CameraTarget());
  if (character.IsDead()) {
    errand_ = {};
    selectedEntity = nullptr;  // otherwise the first skill after a respawn would move the character there again
  }
  const bool isTrading = character.Dealing().IsDealing();
  if (!std::exchange(wasTrading_, isTrading) && isTrading) StandStill();  // the way would end the trade
  // Clears the target after a teleport, or the character would run back; also by a click that began before. Also clears
  // a selected entity that is far away by now.
  constexpr float SELECTION_DISTANCE = 30, TELEPORT_DISTANCE = 10;  // metres
  constexpr float MAX_SPEED = 15;  // metres a second, on a horse's back and in a slow frame
  const Vector3 here = character.transform->Position();
  if (Distance(here, std::exchange(lastPosition_, here)) >
      TELEPORT_DISTANCE + MAX_SPEED * engine::App::Current().time.unscaledDeltaTime) {
    DropTarget();
    StandStill();
    press_.reset();
  }
  if (selectedEntity && !IsPursuing() && Distance(selectedEntity->transform->Position(), here) > SELECTION_DISTANCE)
    selectedEntity = nullptr;
  if (uiSceneGameplay) uiSceneGameplay->SetTargetEntity(selectedEntity);
  UpdateDestination();
  UpdateInput();
  if (IsPursuing()) UpdateFollowTarget();
  HandleStuck();
  UpdateAim();
}

std::optional<Vector3> PlayerCharacterController::Destination() const {
  const auto* walk = std::get_if<Walk>(&errand_);
  return walk ? std::optional(walk->place) : std::nullopt;
}

// It has arrived when it is near, and also when there is no way that leads nearer.
void PlayerCharacterController::UpdateDestination() {
  constexpr float NEAR_ENOUGH = 0.5f;
  constexpr double SECONDS_TO_START = 0.5;
  const BasePlayerCharacterEntity& character = Character();
  if (!character.CanMove()) {  // a stun has stopped it: afterwards it is sent there again
    way_.End();
    if (auto* walk = std::get_if<Walk>(&errand_)) walk->isNext = true;
  }
  if (const auto* walk = std::get_if<Walk>(&errand_); walk && walk->isNext && !IsHeldUp()) {
    const Vector3 place = walk->place;
    errand_ = {};
    OnPointClickOnGround(place);
  }
  if (const auto* walk = std::get_if<Walk>(&errand_)) {
    const bool stands = !HasDirection(character.MovementState()) && !IsHeldUp();
    const bool hasGivenUp = stands && engine::App::Current().time.time - walk->since > SECONDS_TO_START;
    if (hasGivenUp ||
        Distance(character.MovementTransform().Position(), walk->place) < character.StoppingDistance() + NEAR_ENOUGH)
      errand_ = {};
  }
  if (!targetObject_) return;
  const std::optional<Vector3> destination = Destination();
  if (destination) targetObject_->transform.SetPosition(*destination);
  targetObject_->SetActive(destination.has_value());
}

void PlayerCharacterController::UpdateInput() {
  BasePlayerCharacterEntity& character = Character();
  const bool isWriting = GenericUtils::IsFocusInputField();
  // Fingers turn the view by controls that are made for it, like the one that attacks.
  const bool isOnWindow = !InputManager::IsMobileInput() && uiSceneGameplay && uiSceneGameplay->IsPointerOverUIObject();
  UpdateCamera(!isWriting && !isOnWindow);
  if (isWriting || character.IsDead()) {
    press_.reset();
    isSteered_ = false;
    return character.KeyMovement({}, MovementState::None);
  }
  if (!ConstructingBuildingEntity()) UpdateKeyActions();
  enemyEntityDetector_->detectingRadius = std::max(character.GetAttackDistance(false), lockAttackTargetDistance);
  UpdateQueuedSkill();
  UpdatePointClickInput();
  UpdateWASDInput();
  // After them: the click that has it built is for nothing else.
  if (ConstructingBuildingEntity() && !AimedHotkey()) MovePlacedBuilding();
  character.SetExtraMovementState(isSprinting_ ? ExtraMovementState::IsSprinting
                                  : isWalking_ ? ExtraMovementState::IsWalking
                                               : ExtraMovementState::None);
}

void PlayerCharacterController::UpdateCamera(bool isFree) {
  const bool isConsole = engine::Input::Current().platform == engine::Platform::Console;
  IGameplayCameraController& camera = CacheGameplayCameraController();
  camera.SetUpdateRotationX(false);
  camera.SetUpdateRotationY(false);
  // What the pointer moved in the frame of the press, it mostly moved before.
  const bool isTurned = InputManager::GetButton("CameraRotate") && !InputManager::GetButtonDown("CameraRotate");
  camera.SetUpdateRotation(isFree && (isConsole || isTurned));
  // Held from the hand's first movement on, or the turn would end at the window's edge.
  engine::Input& input = engine::Input::Current();
  input.cursorLocked = isFree && isTurned && !InputManager::IsMobileInput() &&
                       (input.cursorLocked || input.PointerMovement() != Vector2());
  camera.SetUpdateZoom(isFree);
}

void PlayerCharacterController::UpdateAim() {
  CharacterDataExtension::GetAvailableWeapon(Character(), isLeftHandAttacking_);  // an empty hand gives way
  BasePlayerCharacterEntity& character = Character();
  const auto* target = engine::Cast<DamageableEntity>(character.GetTargetEntity());
  // At the very point: a direction travels in hundredths, and arrows fly far.
  character.aimPosition = target && target != &character
                              ? AimPosition::CreatePosition(target->OpponentAimTransform().transform.Position())
                              : character.GetAttackAimPosition(isLeftHandAttacking_);
}

// ---------------------------------------------------------------- keys that do something

void PlayerCharacterController::UpdateKeyActions() {
  BasePlayerCharacterEntity& character = Character();
  // A question has to be answered first: whatever opens now would lie behind it.
  if (InputManager::GetButtonDown("Activate") && !engine::Modal::Front()) ActivateNearest();
  UpdatePickUp();
  if (InputManager::GetButtonDown("Reload")) ReloadAmmo();
  if (InputManager::GetButtonDown("FindEnemy")) FindEnemy();
  if (InputManager::GetButtonDown("ExitVehicle")) character.CallServerExitVehicle();
  if (InputManager::GetButtonDown("SwitchEquipWeaponSet")) SwitchEquipWeaponSet();

  // A key turns it on and off; the switch that fingers have for it stays pressed while it is on.
  if (InputManager::IsMobileInput() ? InputManager::GetButton("Sprint") != isSprinting_
                                    : InputManager::GetButtonDown("Sprint")) {
    isSprinting_ = !isSprinting_;
    isWalking_ = false;
  } else if (InputManager::GetButtonDown("Walk")) {
    isWalking_ = !isWalking_;
    isSprinting_ = false;
  }
  const EquipWeaponsPtr weapons = character.EquipWeapons();
  if (weapons->rightHand->IsAmmoEmpty() || weapons->leftHand->IsAmmoEmpty()) ReloadAmmo();
}

void PlayerCharacterController::ActivateNearest() {
  BaseGameEntity* target = FindNearbyOrTell(ACTIVATIONS);
  if (!target) return;
  hasUsedSelected_ = true;
  if (UseOf(target, Uses(Use::Talk, Use::Operate, Use::Meet)) != Use::None) selectedEntity = target;
  Activate(*target);
  if (!engine::Cast<DoorEntity>(target)) StandStill();  // out of reach, the window couldn't be used
}

// Each press goes on to the next one; the first, and the one after a fight, takes the nearest.
void PlayerCharacterController::FindEnemy() {
  std::vector<Ref<BaseCharacterEntity>> enemies = enemyEntityDetector_->characters;  // the nearest first
  std::erase_if(enemies, [](const auto& enemy) { return !enemy || enemy->IsHideOrDead(); });
  if (enemies.empty()) return void(TellIfForbidden(FindNearestEnemy(lockAttackTargetDistance)));
  if (IsPursuing() && !IsPursuing(TargetActionType::Attack)) errand_ = {};  // it only selects
  const auto last = std::ranges::find(enemies, selectedEntity.Get(), &Ref<BaseCharacterEntity>::Get);
  BaseCharacterEntity* next = last == enemies.end() || last + 1 == enemies.end() ? enemies.front() : last[1];
  SetTarget(nullptr, TargetActionType::Attack, true);
  SetTarget(next, TargetActionType::Attack, true);
  if (selectedEntity) TurnCharacterTo(*selectedEntity);
}

// ---------------------------------------------------------------- walking by keys

void PlayerCharacterController::UpdateWASDInput() {
  if (controllerMode == PlayerCharacterControllerMode::PointClick) return;
  BasePlayerCharacterEntity& character = Character();
  const GameObject* camera = CacheGameplayCameraController().CameraTransform();
  const bool isRaw = !InputManager::IsMobileInput();
  Vector3 direction;
  if (camera) {
    const float aside = InputManager::GetAxis("Horizontal", isRaw), ahead = InputManager::GetAxis("Vertical", isRaw);
    direction = GameplayUtils::GetDirectionByAxes(camera->transform, aside, ahead);
    // Seen from straight above, ahead is what lies up in the picture.
    if (!IsFlatWorld() && camera->transform.Forward().Horizontal().Normalized() == Vector3::Zero())
      direction += Cross(camera->transform.Right(), Vector3::Up()) * ahead;
  }
  direction = SteeredTo(direction.Normalized());
  isSteered_ = direction != Vector3::Zero();
  const double now = engine::App::Current().time.unscaledTime;
  if (!isSteered_) clickCountsUntil_ = 0;
  if (isSteered_) {
    HideNpcDialog();
    way_.End();
    // The hero goes after nothing now, but a skill is still used when its target is in reach. The keys that were held
    // during a click may be let go a little later.
    if (!IsPursuing(TargetActionType::UseSkill) && now > clickCountsUntil_) errand_ = {};
    if (!IsPursuing() && targetEntity &&
        Distance(character.transform->Position(), targetEntity->transform->Position()) >= wasdClearTargetDistance)
      ClearTarget(false);
    if (character.BaseCharacterEntity::CanDoActions()) character.SetLookRotation(Quaternion::LookRotation(direction));
  }
  // On the run, a press counts for a moment: the foe may be just out of reach, and the hero goes after nothing.
  const bool isPressed = InputManager::GetButtonDown("Attack");
  if (isPressed) attackCountsUntil_ = now + A_MOMENT;
  if (!isSteered_ || character.IsPlayingActionAnimation()) attackCountsUntil_ = 0;
  // A skill comes between two blows.
  if (isPressed || ((InputManager::GetButton("Attack") || now < attackCountsUntil_) && !queueUsingSkill.skill))
    UpdateWASDAttack();
  character.KeyMovement(direction, InputManager::GetButtonDown("Jump") ? MovementState::Forward | MovementState::IsJump
                                                                       : MovementState::Forward);
}

void PlayerCharacterController::TurnCharacterTo(const Vector3& point) {
  const Vector3 direction = (point - Character().transform->Position()).Normalized();
  if (direction != Vector3::Zero()) Character().SetLookRotation(Quaternion::LookRotation(direction));
}
void PlayerCharacterController::TurnCharacterTo(const BaseGameEntity& entity) {
  TurnCharacterTo(entity.transform->Position());
}
void PlayerCharacterController::StopMove() {
  Character().StopMove();
  way_.End();
}
bool PlayerCharacterController::IsHeldUp() const {
  return isSteered_ || Character().IsPlayingActionAnimation() || !Character().CanMove();
}
void PlayerCharacterController::StandStill() {
  errand_ = {};
  StopMove();
}

}  // namespace Kalvora
