// Shooter controls, with a crosshair in the middle of the screen. The camera is over the shoulder (third person), or at
// the eyes (first person); keys move the character relative to its view, buttons fire the weapons.
//
//   in each frame: what lies under the crosshair -> where the hero walks -> what the player wants -> the hero's view
//
// ShooterPlayerCharacterController.cpp has the frame, the views and walking, _Aim.cpp the crosshair and what lies under
// it, _Battle.cpp what the player wants done, _Building.cpp buildings and the second trigger of weapons.
#pragma once

#include <optional>

#include "core/MovementState.h"
#include "engine/task/Task.h"
#include "entities/PhysicFunctions.h"
#include "gamedata/IWeaponAbilityController.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "presentation/control/InputStateManager.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"

namespace engine {
class Image;
class Rectangle;
}  // namespace engine

namespace Kalvora {

class IShooterGameplayCameraController;
class IWeaponItem;

class ShooterPlayerCharacterController
    : public Described<ShooterPlayerCharacterController, BasePlayerCharacterController>,
      public virtual IZoomWeaponAbilityController {
 public:
  enum class ControllerMode : int32_t {
    Adventure,  // the character looks where it walks, unless it aims
    Combat      // the hero always looks where the camera looks, and goes sideways
  };
  enum class ExtraMoveActiveMode : int32_t { None, Toggle, Hold };
  enum class EmptyAmmoAutoReload : int32_t { ReloadImmediately, ReloadOnKeysReleased, DoNotReload };

  // The click that places a building doesn't shoot as well.
  static constexpr uint8_t PAUSE_FIRE_INPUT_FRAMES_AFTER_CONFIRM_BUILD = 3;

  static void Describe(ClassBuilder<ShooterPlayerCharacterController>& controller);

  // ---- set by the designer
  ControllerMode mode = ControllerMode::Adventure;
  EmptyAmmoAutoReload emptyAmmoAutoReload = EmptyAmmoAutoReload::ReloadImmediately;
  bool canSwitchViewMode = false;  // by key; weapons may do so anyway
  ShooterControllerViewMode viewMode = ShooterControllerViewMode::Tps;
  ExtraMoveActiveMode sprintActiveMode = ExtraMoveActiveMode::None, walkActiveMode = ExtraMoveActiveMode::None,
                      crouchActiveMode = ExtraMoveActiveMode::None, crawlActiveMode = ExtraMoveActiveMode::None;
  bool unToggleCrouchWhenJump = false, unToggleCrawlWhenJump = false;  // the hero gets up in place of jumping
  float findTargetRaycastDistance = 16;                                // how far beyond the hero it looks for a target
  bool showConfirmConstructionUI = false;                              // asks before it builds
  std::string defaultCameraRotationSpeedScaleSaveKey{CameraRotationSpeedScaleSetting::DEFAULT_KEY};

  // Over the shoulder.
  float tpsZoomDistance = 3, tpsMinZoomDistance = 3, tpsMaxZoomDistance = 3;
  Vector3 tpsTargetOffset{0.75f, 1.25f, 0}, tpsTargetOffsetWhileCrouching{0.75f, 0.75f, 0},
      tpsTargetOffsetWhileCrawling{0.75f, 0.5f, 0};
  float tpsFov = 60, tpsNearClipPlane = 0.3f, tpsFarClipPlane = 1000;
  // Out of the hero's eyes.
  float fpsZoomDistance = 0;
  Vector3 fpsTargetOffset;
  float fpsFov = 40, fpsNearClipPlane = 0.01f, fpsFarClipPlane = 1000;

  // Turning: how fast; 0 is at once.
  bool turnForwardWhileDoingAction = true;  // with the camera; what is behind the hero is no target
  float durationBeforeStopAimming = 0.5f;   // seconds that the hero goes on aiming
  float turnSpeed = 0, turnSpeedWhileSprinting = 0, turnSpeedWhileWalking = 0, turnSpeedWhileCrouching = 0,
        turnSpeedWileCrawling = 0, turnSpeedWileSwimming = 0, turnSpeedWileDoingAction = 0;

  // Help with aiming (FollowCameraControls).
  bool enableAimAssist = false, enableAimAssistX = false, enableAimAssistY = true;
  bool aimAssistOnFireOnly = true;
  float aimAssistRadius = 0.5f, aimAssistXSpeed = 20, aimAssistYSpeed = 20;
  bool aimAssistCharacter = true, aimAssistBuilding = false, aimAssistHarvestable = false;

  // How much of a weapon's kick is felt.
  float recoilRateWhileMoving = 1.5f, recoilRateWhileSprinting = 2, recoilRateWhileWalking = 1,
        recoilRateWhileCrouching = 0.5f, recoilRateWhileCrawling = 0.5f, recoilRateWhileSwimming = 0.5f;

  Ref<engine::Rectangle> crosshairRect;   // as wide as shots may stray
  Ref<engine::Image> zoomCrosshairImage;  // what is seen through a scope

  bool IsShooter() const override { return true; }
  BaseGameEntity* ShownEntity() const override { return shownEntity_; }
  bool IsBlockController() const { return isBlockController_; }  // a window has the keys and the pointer
  ControllerMode Mode() const;                                   // Combat whenever the view is out of the hero's eyes
  const Vector2& CurrentCrosshairSize() const { return currentCrosshairSize_; }
  bool CanHitSelected() const { return canHitSelected_; }  // with the equipped weapon, from the present position

  void ConfirmBuild() override;
  AimPosition UpdateBuildAimControls(const Vector2& aimAxes, Ref<BuildingEntity> prefab) override;

  // ---- for weapon abilities
  ShooterControllerViewMode ViewMode() const override { return viewMode; }
  void SetViewMode(ShooterControllerViewMode value) override { viewMode = value; }
  float CameraZoomDistance() const override { return IsFps() ? fpsZoomDistance : tpsZoomDistance; }
  float CameraMinZoomDistance() const override { return IsFps() ? fpsZoomDistance : tpsMinZoomDistance; }
  float CameraMaxZoomDistance() const override { return IsFps() ? fpsZoomDistance : tpsMaxZoomDistance; }
  Vector3 CameraTargetOffset() const override;
  float CameraFov() const override { return IsFps() ? fpsFov : tpsFov; }
  float CameraNearClipPlane() const override { return IsFps() ? fpsNearClipPlane : tpsNearClipPlane; }
  float CameraFarClipPlane() const override { return IsFps() ? fpsFarClipPlane : tpsFarClipPlane; }
  const CrosshairSetting& CurrentCrosshairSetting() const override { return currentCrosshairSetting_; }
  float CurrentCameraFov() const override;
  void SetCurrentCameraFov(float fov) override;
  float DefaultCameraRotationSpeedScale() const override;
  float CameraRotationSpeedScale() const override;
  void SetCameraRotationSpeedScale(float scale) override;
  bool HideCrosshair() const override { return hideCrosshair_; }
  void SetHideCrosshair(bool hide) override { hideCrosshair_ = hide; }
  void UpdateCameraSettings() override;
  BaseWeaponAbility* WeaponAbility() const override { return weaponAbility_; }
  enum WeaponAbilityState WeaponAbilityState() const override { return weaponAbilityState_; }
  void InitialZoomCrosshair() override;
  void SetZoomCrosshairSprite(engine::Sprite* sprite) override;
  bool ShowZoomCrosshair() const override;
  void SetShowZoomCrosshair(bool show) override;

 protected:
  void Awake() override;
  void OnDestroy() override;
  void LateUpdate() override;
  void Setup(BasePlayerCharacterEntity& character) override;
  void Desetup(BasePlayerCharacterEntity* character) override;
  void Steer() override;
  void UseBuildingItem() override;

  // ---- for controllers that derive from this one
  virtual void UpdateTarget_BattleMode();
  virtual engine::Task<> UpdateInputs_BattleMode();
  virtual void UpdateMovementInputs();
  virtual void UpdateCrosshair(const CrosshairSetting& setting, bool isAttack, float power);
  virtual void UpdateRecoil();
  virtual bool Attack(bool isLeftHand);
  virtual void Reload();

 private:
  BasePlayerCharacterEntity& Character() const { return *PlayerCharacterEntity(); }
  bool IsFps() const { return viewMode == ShooterControllerViewMode::Fps; }

  // ---- the frame
  void UpdateView();
  void UpdateViewMode();
  void UpdateCursor();
  void Rest();
  bool IsAskedAboutBuilding() const;
  void AnswerByClick();
  void LookAhead();
  void UpdateExtraMovement();
  void Walk();
  static bool DetectExtraActive(const char* key, ExtraMoveActiveMode activeMode, bool& state);
  void SetupEquipWeapons();

  // ---- aiming
  bool IsInFront(const Vector3& position) const;
  float ReadFireButtons(bool& isAttacking);  // returns how far the hero could hit
  float FindTarget(float reach, bool isAttacking);
  const BaseCharacterEntity* FindAssailant() const;
  const BaseCharacterEntity* FindFoeRunningPast() const;
  void SelectAtHand(float distance);
  const BaseGameEntity* FindFarther(UseSet uses) override;
  PhysicFunctions::Hits HitsUnderCrosshair(float distance);
  std::span<engine::PhysicsHit> HitsBesideCrosshair(float distance, float beside,
                                                    std::span<engine::PhysicsHit> room) const;
  float DegreesFromCrosshair(const BaseCharacterEntity& foe) const;
  void UpdateAimAssist();
  void UpdateAim();
  void ShowTarget();
  const BaseGameEntity* FindFoe() override;
  bool SetTargetLookDirectionWhileDoingAction();  // whether the hero may act now
  void SetTargetLookDirectionWhileMoving();
  void TurnTo(const Vector3& direction, float speed);
  float CurrentTurnSpeed() const;
  void UpdateLookAtTarget();
  void UpdateCrosshair();

  // ---- what the player wants done
  engine::Task<> Aimming();  // until the hero looks there and may act
  engine::Task<> ReleaseFireKey();
  void ReloadEmptyWeapons();
  void DoAtOnce();
  engine::Task<> DoAction();
  BaseGameEntity* FindBuildingOrTell();
  BaseGameEntity* FindTappedOrTell();
  bool IsWastedOnTree();
  bool IsSkillWastedOnTree();
  FireType FireTypeOf(bool isLeftHand) const;
  bool CanAct() const;  // else presses are for something else than the hero's hands
  void DropPresses();
  void UseSkill();
  void ActivateWeaponAbility();
  void DeactivateWeaponAbility();
  void ForceWeaponAbilityOff();
  void TakeWeaponAbility(BaseWeaponAbility* ability, const CharacterItemPtr& weapon);

  IShooterGameplayCameraController* camera_ = nullptr;  // of the base's
  std::optional<PhysicFunctions> physicFunctions_;
  Ref<BaseCharacterModel> fpsModel_;  // the hero's hands, before the camera
  std::optional<ShooterControllerViewMode> shownViewMode_, viewModeBeforeDead_;
  bool isBlockController_ = false;

  InputStateManager activateInput_{"Activate"}, reloadInput_{"Reload"}, exitVehicleInput_{"ExitVehicle"},
      switchEquipWeaponSetInput_{"SwitchEquipWeaponSet"};
  InputStateManager* const inputs_[4] = {&activateInput_, &reloadInput_, &exitVehicleInput_,
                                         &switchEquipWeaponSetInput_};

  // ---- of this frame
  engine::Ray centerRay_;  // through the crosshair
  float centerOriginToCharacterDistance_ = 0;
  bool canHitSelected_ = false;
  Ref<BaseGameEntity> inShotsWay_;  // the foe that a shot meets before what the crosshair lies on
  Ref<BaseGameEntity> shownEntity_;
  Vector3 cameraForward_, cameraRight_;  // on the ground
  Vector3 moveDirection_, moveLookDirection_;
  Vector3 aimTargetPosition_, turnDirection_;  // what the crosshair lies on; the way there, on the ground
  enum MovementState movementState_ = MovementState::None;
  enum ExtraMovementState extraMovementState_ = ExtraMovementState::None;
  bool toggleSprintOn_ = false, toggleWalkOn_ = false, toggleCrouchOn_ = false, toggleCrawlOn_ = false;
  Vector3 targetLookDirection_ = Vector3::Forward();

  // ---- weapons
  const IWeaponItem* rightHandWeapon_ = nullptr;  // an empty hand has the game's
  const IWeaponItem* leftHandWeapon_ = nullptr;
  BaseWeaponAbility* weaponAbility_ = nullptr;  // the right one's
  enum WeaponAbilityState weaponAbilityState_ = WeaponAbilityState::Deactivated;
  CrosshairSetting currentCrosshairSetting_;
  Vector2 currentCrosshairSize_;
  bool hideCrosshair_ = false, updateAttackingCrosshair_ = false, updateAttackedCrosshair_ = false;

  // ---- what the player wants done
  engine::Task<> updatingInputs_;  // one at a time
  bool pressAttackRight_ = false, pressAttackLeft_ = false, pressWeaponAbility_ = false;
  bool awaitsReload_ = false;         // a guest, until the server begins it
  bool isLeftHandAttacking_ = false;  // the next time
  bool mustReleaseFireKey_ = false;   // before it fires again
  bool hasTapped_ = false;            // "Activate", maybe in the middle of a blow: it counts when that is over
  Ref<BaseGameEntity> tappedOn_;      // what the key would have used as it went down
  bool isCharging_ = false;
  bool isAimming_ = false;         // the character looks there, not where it walks
  double lastAimmingTime_ = -1e9;  // on the unscaled clock
  double toldOfReachAt_ = -1e9;    // that the target is too far away
  uint8_t pauseFireInputFrames_ = 0;
};

}  // namespace Kalvora
