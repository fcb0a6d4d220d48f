#include "presentation/control/ShooterPlayerCharacterController.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/GenericUtils.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Image.h"
#include "engine/view/Camera.h"
#include "gamedata/IItem.h"
#include "gamedata/WeaponAbilities.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"
#include "presentation/control/camera/ShooterGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/models/BaseCharacterModel.h"
#include "presentation/models/CharacterModelManager.h"
#include "presentation/models/EyeLevel.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/UIBlockController.h"
#include "world/buildings/BuildingEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<ShooterPlayerCharacterController> registered;

void ShooterPlayerCharacterController::Describe(ClassBuilder<ShooterPlayerCharacterController>& controller) {
  using Self = ShooterPlayerCharacterController;
  controller
      .Fields<&Self::mode, &Self::emptyAmmoAutoReload, &Self::canSwitchViewMode, &Self::viewMode,
              &Self::sprintActiveMode, &Self::walkActiveMode, &Self::crouchActiveMode, &Self::crawlActiveMode,
              &Self::unToggleCrouchWhenJump, &Self::unToggleCrawlWhenJump, &Self::findTargetRaycastDistance,
              &Self::showConfirmConstructionUI, &Self::defaultCameraRotationSpeedScaleSaveKey, &Self::tpsZoomDistance,
              &Self::tpsMinZoomDistance, &Self::tpsMaxZoomDistance, &Self::tpsTargetOffset,
              &Self::tpsTargetOffsetWhileCrouching, &Self::tpsTargetOffsetWhileCrawling, &Self::tpsFov,
              &Self::tpsNearClipPlane, &Self::tpsFarClipPlane, &Self::fpsZoomDistance, &Self::fpsTargetOffset,
              &Self::fpsFov, &Self::fpsNearClipPlane, &Self::fpsFarClipPlane, &Self::turnForwardWhileDoingAction,
              &Self::durationBeforeStopAimming, &Self::turnSpeed, &Self::turnSpeedWhileSprinting,
              &Self::turnSpeedWhileWalking, &Self::turnSpeedWhileCrouching, &Self::turnSpeedWileCrawling,
              &Self::turnSpeedWileSwimming, &Self::turnSpeedWileDoingAction, &Self::enableAimAssist,
              &Self::enableAimAssistX, &Self::enableAimAssistY, &Self::aimAssistOnFireOnly, &Self::aimAssistRadius,
              &Self::aimAssistXSpeed, &Self::aimAssistYSpeed, &Self::aimAssistCharacter, &Self::aimAssistBuilding,
              &Self::aimAssistHarvestable, &Self::recoilRateWhileMoving, &Self::recoilRateWhileSprinting,
              &Self::recoilRateWhileWalking, &Self::recoilRateWhileCrouching, &Self::recoilRateWhileCrawling,
              &Self::recoilRateWhileSwimming, &Self::crosshairRect, &Self::zoomCrosshairImage>();
}

// ---------------------------------------------------------------- made, bound, ended

void ShooterPlayerCharacterController::Awake() {
  BasePlayerCharacterController::Awake();
  camera_ = &TakeCameras<IShooterGameplayCameraController, ShooterGameplayCameraController>();
  physicFunctions_.emplace();
  MakeDetectors("_WarpPortalEntityDetector");
}

static void FreeCursor(bool isFree) {
  engine::Input& input = engine::Input::Current();
  input.cursorLocked = !isFree;
  input.cursorVisible = isFree;
}

void ShooterPlayerCharacterController::OnDestroy() {
  BasePlayerCharacterController::OnDestroy();
  FreeCursor(true);
}

// As the player has switched it: each map makes a controller of its own.
struct ChosenViewMode {
  std::optional<ShooterControllerViewMode> mode;
};
static std::optional<ShooterControllerViewMode>& ChosenView() {
  return engine::App::Current().Shared<ChosenViewMode>().mode;
}

void ShooterPlayerCharacterController::Setup(BasePlayerCharacterEntity& character) {
  BasePlayerCharacterController::Setup(character);
  if (canSwitchViewMode) viewMode = ChosenView().value_or(viewMode);
  targetLookDirection_ = character.MovementTransform().Forward();
  SetupEquipWeapons();
  character.onEquipWeaponSetChange.Add(this, [this](uint8_t) { SetupEquipWeapons(); });
  character.onSelectableWeaponSetsOperation.Add(this, [this](engine::ListOperation, int) { SetupEquipWeapons(); });
  character.onLaunchDamageEntity.Add(this, [this](const DamageLaunch&, const DamageHitObjects&) { UpdateRecoil(); });
  if (fpsModel_) engine::Destroy(*fpsModel_->gameObject);
  if (GameObject* eye = camera_->CameraTransform()) fpsModel_ = character.ModelManager().InstantiateFpsModel(*eye);
  UpdateViewMode();
}

void ShooterPlayerCharacterController::Desetup(BasePlayerCharacterEntity* character) {
  if (character) {
    TakeWeaponAbility(nullptr, nullptr);
    character->onEquipWeaponSetChange.RemoveAllOf(this);
    character->onSelectableWeaponSetsOperation.RemoveAllOf(this);
    character->onLaunchDamageEntity.RemoveAllOf(this);
    character->ModelManager().SetIsFps(false);
    character->SetPitch(0);  // other controllers don't aim up or down: the hero would stay bent
  }
  BasePlayerCharacterController::Desetup(character);
}

void ShooterPlayerCharacterController::SetupEquipWeapons() {
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (!character) return;
  currentCrosshairSetting_ = character->GetCrosshairSetting();
  UpdateCrosshair(currentCrosshairSetting_, false, -currentCrosshairSetting_.shrinkPerFrame);

  const EquipWeaponsPtr weapons = character->EquipWeapons();
  rightHandWeapon_ = weapons->rightHand->GetWeaponItem();
  leftHandWeapon_ = weapons->leftHand->GetWeaponItem();
  TakeWeaponAbility(rightHandWeapon_ && !leftHandWeapon_ ? rightHandWeapon_->WeaponAbility() : nullptr,
                    weapons->rightHand);
  for (const IWeaponItem** weapon : {&rightHandWeapon_, &leftHandWeapon_})
    if (!*weapon) *weapon = GameInstance::Singleton()->DefaultWeaponItem();
}

// ---------------------------------------------------------------- the frame

void ShooterPlayerCharacterController::Steer() {
  if (pauseFireInputFrames_ > 0) --pauseFireInputFrames_;
  if (!camera_->Camera()) return;
  const float seconds = engine::App::Current().time.deltaTime;
  UpdateView();
  for (InputStateManager* input : inputs_) input->OnUpdate(seconds);
  UpdateCursor();
  selectedEntity = shownEntity_ = nullptr;
  UpdateCrosshair();
  movementState_ = MovementState::None;
  extraMovementState_ = ExtraMovementState::None;
  SetCameraRotationSpeedScale(DefaultCameraRotationSpeedScale());
  if (weaponAbility_) weaponAbilityState_ = weaponAbility_->UpdateActivation(weaponAbilityState_, seconds);
  if (isBlockController_ || GenericUtils::IsFocusInputField()) {
    Rest();
    if (IsAskedAboutBuilding()) AnswerByClick();
    return;
  }

  LookAhead();
  if (!ConstructingBuildingEntity()) {
    UpdateTarget_BattleMode();
  } else {
    camera_->SetEnableAimAssist(false);
    // On touch screens the player turns the view while the dialog to confirm is open.
    if (InputManager::IsMobileInput() && !AimedHotkey()) UpdateBuildAimControls({}, ConstructingBuildingEntity());
  }
  UpdateMovementInputs();
  UpdateAim();
  if (!ConstructingBuildingEntity()) ShowTarget();
  if (CanAct()) DoAtOnce();
  else DropPresses();
  isAimming_ = !updatingInputs_.IsDone();
  if (updatingInputs_.IsDone()) {
    if (CanAct()) updatingInputs_ = UpdateInputs_BattleMode();
    else SetTargetLookDirectionWhileMoving();
  }

  moveDirection_ = SteeredTo(moveDirection_);
  if (moveDirection_ != Vector3::Zero()) HideNpcDialog();
  UpdateExtraMovement();
  Walk();
  UpdateLookAtTarget();
  if (!canSwitchViewMode || !InputManager::GetButtonDown("SwitchViewMode")) return;
  ForceWeaponAbilityOff();  // a scope magnifies the view that it was raised in
  ChosenView() = viewMode = IsFps() ? ShooterControllerViewMode::Tps : ShooterControllerViewMode::Fps;
}

void ShooterPlayerCharacterController::LateUpdate() {
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (character && Has(character->MovementState(), MovementState::IsUnderWater))
    toggleSprintOn_ = toggleWalkOn_ = toggleCrouchOn_ = toggleCrawlOn_ = false;
  for (InputStateManager* input : inputs_) input->OnLateUpdate();
}

// The player reads or writes.
void ShooterPlayerCharacterController::Rest() {
  mustReleaseFireKey_ = false;
  SteeredTo({});  // the walking keys may be let go meanwhile
  DropPresses();
  Character().KeyMovement({}, MovementState::None);
  DeactivateWeaponAbility();
}

void ShooterPlayerCharacterController::UpdateCursor() {
  const bool wasFree = !isBlockController_;
  const bool isMobile = InputManager::IsMobileInput();  // there, fingers work beside a window
  isBlockController_ = (uiSceneGameplay && uiSceneGameplay->IsBlockController()) || IsAskedAboutBuilding() ||
                       (!isMobile && UINeedsPointer::IsAnyOpen());
  // A skill would be cast when the window closes. Only a scroll that is read in the bag waits for that.
  if (isBlockController_ && (wasFree || queueUsingSkill.itemId.empty())) ClearQueueUsingSkill();
  FreeCursor(isMobile || isBlockController_);
  camera_->SetUpdateRotationX(false);
  camera_->SetUpdateRotationY(false);
  camera_->SetUpdateRotation(isMobile ? InputManager::GetButton("CameraRotate") : !isBlockController_);
  camera_->SetUpdateZoom(!isBlockController_);
}

// ---------------------------------------------------------------- the view

void ShooterPlayerCharacterController::UpdateView() {
  const BasePlayerCharacterEntity& character = Character();
  if (character.IsDead()) {
    ForceWeaponAbilityOff();
    if (!viewModeBeforeDead_) viewModeBeforeDead_ = viewMode;
    viewMode = ShooterControllerViewMode::Tps;
  } else if (viewModeBeforeDead_) {
    viewMode = *std::exchange(viewModeBeforeDead_, std::nullopt);
  }
  if (viewMode != shownViewMode_) UpdateViewMode();
  camera_->SetTargetOffset(CameraTargetOffset());
  camera_->SetEnableWallHitSpring(!IsFps());
  camera_->SetFollowingEntityTransform(IsFps() ? character.fpsCameraTargetTransform.Get() : &character.CameraTarget());
}

void ShooterPlayerCharacterController::UpdateViewMode() {
  shownViewMode_ = viewMode;
  UpdateCameraSettings();
  camera_->SetMinZoomDistance(CameraMinZoomDistance());
  camera_->SetMaxZoomDistance(CameraMaxZoomDistance());
  camera_->SetCurrentZoomDistance(CameraZoomDistance());
}
void ShooterPlayerCharacterController::UpdateCameraSettings() {
  if (engine::Camera* camera = camera_->Camera()) {
    camera->fieldOfView = CameraFov();
    camera->nearClipPlane = CameraNearClipPlane();
    camera->farClipPlane = CameraFarClipPlane();
  }
  if (const BasePlayerCharacterEntity* character = PlayerCharacterEntity()) character->ModelManager().SetIsFps(IsFps());
}

ShooterPlayerCharacterController::ControllerMode ShooterPlayerCharacterController::Mode() const {
  return IsFps() ? ControllerMode::Combat : mode;
}
Vector3 ShooterPlayerCharacterController::CameraTargetOffset() const {
  const BasePlayerCharacterEntity* character = PlayerCharacterEntity();
  if (IsFps()) {
    const GameObject* eyes = character ? character->fpsCameraTargetTransform.Get() : nullptr;
    const auto* level = eyes ? eyes->GetComponent<EyeLevel>() : nullptr;
    return fpsTargetOffset + Vector3{level ? level->Aside() : 0, 0, 0};
  }
  const auto state = character ? character->ExtraMovementState() : ExtraMovementState::None;
  if (state == ExtraMovementState::IsCrouching) return tpsTargetOffsetWhileCrouching;
  return state == ExtraMovementState::IsCrawling ? tpsTargetOffsetWhileCrawling : tpsTargetOffset;
}
float ShooterPlayerCharacterController::CurrentCameraFov() const {
  return camera_->Camera() ? camera_->Camera()->fieldOfView : CameraFov();
}
void ShooterPlayerCharacterController::SetCurrentCameraFov(float fov) {
  if (camera_->Camera()) camera_->Camera()->fieldOfView = fov;
}
float ShooterPlayerCharacterController::DefaultCameraRotationSpeedScale() const {
  return CameraRotationSpeedScaleSetting::GetCameraRotationSpeedScaleByKey(defaultCameraRotationSpeedScaleSaveKey, 1);
}
float ShooterPlayerCharacterController::CameraRotationSpeedScale() const { return camera_->CameraRotationSpeedScale(); }
void ShooterPlayerCharacterController::SetCameraRotationSpeedScale(float scale) {
  camera_->SetCameraRotationSpeedScale(scale);
}

static Vector3 OnGround(const Vector3& way) { return way.Horizontal().Normalized(); }

// The crosshair's line begins beside the hero: what is between the camera and the hero was never meant.
void ShooterPlayerCharacterController::LookAhead() {
  constexpr float BESIDE = 0.5f;  // metres before the hero's middle
  const engine::Transform& eye = camera_->CameraTransform()->transform;
  centerRay_ = {eye.Position(), eye.Forward()};
  const Vector3 head = Character().CameraTarget().transform.TransformPoint({0, camera_->TargetOffset().y, 0});
  const float toHead = Dot(head - eye.Position(), eye.Forward());
  if (!IsFps() && toHead > BESIDE) centerRay_.origin = centerRay_.GetPoint(toHead - BESIDE);
  centerOriginToCharacterDistance_ = Distance(centerRay_.origin, Character().transform->Position());
  cameraForward_ = OnGround(eye.Forward());
  cameraRight_ = OnGround(eye.Right());
  if (cameraForward_ == Vector3::Zero()) cameraForward_ = Cross(cameraRight_, Vector3::Up());  // straight down or up
}

// ---------------------------------------------------------------- walking

void ShooterPlayerCharacterController::UpdateMovementInputs() {
  const float pitch = camera_->CameraTransform()->transform.EulerAngles().x;
  Character().SetPitch(pitch);
  const bool isRaw = !InputManager::IsMobileInput();
  moveDirection_ = cameraForward_ * InputManager::GetAxis("Vertical", isRaw) +
                   cameraRight_ * InputManager::GetAxis("Horizontal", isRaw);
  const Vector3 onGround = moveDirection_;
  // Swimming and flying follow the view up and down.
  if (moveDirection_ != Vector3::Zero()) moveDirection_.y = engine::DeltaAngle(0, pitch) / -90;
  moveDirection_ = moveDirection_.Normalized();
  moveLookDirection_ = Mode() == ControllerMode::Combat ? cameraForward_ : onGround;
  if (IsFps()) targetLookDirection_ = cameraForward_;
}

bool ShooterPlayerCharacterController::DetectExtraActive(const char* key, ExtraMoveActiveMode activeMode, bool& state) {
  if (activeMode == ExtraMoveActiveMode::Toggle) state ^= InputManager::GetButtonDown(key);
  if (activeMode == ExtraMoveActiveMode::Hold) state = InputManager::GetButton(key);
  return state;
}

// Of several the last one wins, and ends the others.
void ShooterPlayerCharacterController::UpdateExtraMovement() {
  using enum ExtraMovementState;
  const BasePlayerCharacterEntity& character = Character();
  if (InputManager::GetButtonDown("Jump")) {
    const auto state = character.ExtraMovementState();
    if (unToggleCrouchWhenJump && state == IsCrouching) toggleCrouchOn_ = false;
    else if (unToggleCrawlWhenJump && state == IsCrawling) toggleCrawlOn_ = false;
    else movementState_ = movementState_ | MovementState::IsJump;
  } else if (Has(character.MovementState(), MovementState::IsGrounded)) {
    const struct {
      const char* key;
      ExtraMoveActiveMode activeMode;
      bool& isOn;
      enum ExtraMovementState state;
    } all[] = {{"Sprint", sprintActiveMode, toggleSprintOn_, IsSprinting},
               {"Walk", walkActiveMode, toggleWalkOn_, IsWalking},
               {"Crouch", crouchActiveMode, toggleCrouchOn_, IsCrouching},
               {"Crawl", crawlActiveMode, toggleCrawlOn_, IsCrawling}};
    for (const auto& each : all) {
      if (!DetectExtraActive(each.key, each.activeMode, each.isOn)) continue;
      extraMovementState_ = each.state;
      for (const auto& other : all)
        if (&other != &each) other.isOn = false;
    }
  }
}

void ShooterPlayerCharacterController::Walk() {
  BasePlayerCharacterEntity& character = Character();
  if (moveDirection_ != Vector3::Zero()) {
    const bool goesSideways = Mode() == ControllerMode::Combat || isAimming_;
    movementState_ =
        movementState_ | (goesSideways ? GameplayUtils::GetMovementStateByDirection(
                                             OnGround(moveDirection_), character.MovementTransform().Forward())
                                       : MovementState::Forward);
  }
  character.KeyMovement(moveDirection_, movementState_);
  character.SetExtraMovementState(extraMovementState_);
}

}  // namespace Kalvora
