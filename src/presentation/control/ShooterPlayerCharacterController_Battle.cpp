// What the player wants done. Each frame begins a run that reads the buttons; before anything is done the hero looks
// there, which may take a while. Until then no other run begins, and the frame goes on looking through the
// crosshair.
#include "character/CharacterItem.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/IItem.h"
#include "gamedata/SimpleResurrectionSkill.h"
#include "gamedata/WeaponAbilities.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "presentation/control/input/InputManager.h"
#include "world/objects/HarvestableEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static double Now() { return engine::App::Current().time.unscaledTime; }

engine::Task<> ShooterPlayerCharacterController::Aimming() {
  while (!SetTargetLookDirectionWhileDoingAction()) {
    lastAimmingTime_ = Now();
    co_await engine::NextFrame();
    if (!CanAct()) throw engine::Cancelled();
  }
}

FireType ShooterPlayerCharacterController::FireTypeOf(bool isLeftHand) const {
  const IWeaponItem* weapon = isLeftHand ? leftHandWeapon_ : rightHandWeapon_;
  return weapon ? weapon->FireType() : FireType::SingleFire;
}

engine::Task<> ShooterPlayerCharacterController::UpdateInputs_BattleMode() {
  if (mustReleaseFireKey_) co_await ReleaseFireKey();
  const bool isFiring = pressAttackRight_ || pressAttackLeft_;
  bool anyKeyPressed = isCharging_ || queueUsingSkill.skill || isFiring || activateInput_.IsPress() || hasTapped_ ||
                       activateInput_.IsHold() || Character().IsPlayingAttackOrUseSkillAnimation();
  if (anyKeyPressed) co_await DoAction();

  anyKeyPressed |= pressWeaponAbility_;

  if ((pressAttackRight_ && FireTypeOf(false) != FireType::Automatic) ||
      (pressAttackLeft_ && FireTypeOf(true) != FireType::Automatic))
    mustReleaseFireKey_ = true;

  ReloadEmptyWeapons();
  if (anyKeyPressed) co_return;
  if (Now() - lastAimmingTime_ < static_cast<double>(durationBeforeStopAimming)) co_await Aimming();
  else SetTargetLookDirectionWhileMoving();
}

// Actions that need no turning, so they are done at once, also right after a shot.
void ShooterPlayerCharacterController::DoAtOnce() {
  // During an attack, the selected target may be an attacker far from the crosshair.
  if (activateInput_.IsPress())
    tappedOn_ = Character().IsPlayingAttackOrUseSkillAnimation() ? nullptr : FindUseTarget();
  hasTapped_ |= activateInput_.IsRelease();
  BasePlayerCharacterEntity& character = Character();
  UpdatePickUp();
  if (pressWeaponAbility_) {
    const bool isOn =
        weaponAbilityState_ == WeaponAbilityState::Activated || weaponAbilityState_ == WeaponAbilityState::Activating;
    if (isOn) DeactivateWeaponAbility();
    else ActivateWeaponAbility();
  }
  if (reloadInput_.IsPress()) Reload();
  if (exitVehicleInput_.IsPress()) character.CallServerExitVehicle();
  if (switchEquipWeaponSetInput_.IsPress()) SwitchEquipWeaponSet();
}

void ShooterPlayerCharacterController::ReloadEmptyWeapons() {
  const EquipWeaponsPtr weapons = Character().EquipWeapons();
  if (!weapons->rightHand->IsAmmoEmpty() && !weapons->leftHand->IsAmmoEmpty()) return;
  const bool isBusy = pressAttackRight_ || pressAttackLeft_ || reloadInput_.IsPress();
  if (emptyAmmoAutoReload == EmptyAmmoAutoReload::ReloadImmediately ||
      (emptyAmmoAutoReload == EmptyAmmoAutoReload::ReloadOnKeysReleased && !isBusy)) {
    Reload();
    awaitsReload_ = Character().CanDoActions();
  }
}

// A key that is still held doesn't fire again. Letting it go shoots what was charged.
engine::Task<> ShooterPlayerCharacterController::ReleaseFireKey() {
  pressAttackRight_ = pressAttackLeft_ = false;
  const bool isLeftHand = isLeftHandAttacking_;
  if (isLeftHand ? InputManager::GetButton("Fire2")
                 : InputManager::GetButton("Fire1") || InputManager::GetButton("Attack"))
    co_return;
  mustReleaseFireKey_ = false;
  co_await Aimming();
  if (!std::exchange(isCharging_, false)) co_return;
  const bool isDrawn = FireTypeOf(isLeftHand) == FireType::FireOnRelease;  // the hero may hold another weapon by now
  if (!isDrawn || !Attack(isLeftHand)) Character().StopCharge();
}

// A long press shows what can be done with it.
BaseGameEntity* ShooterPlayerCharacterController::FindBuildingOrTell() {
  if (UseOf(selectedEntity, Uses(Use::Manage)) == Use::None) return nullptr;
  if (IsInReach(*selectedEntity, Use::Manage)) return selectedEntity;
  Character().QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  return nullptr;
}

// The view may have moved on before the key comes up.
BaseGameEntity* ShooterPlayerCharacterController::FindTappedOrTell() {
  BaseGameEntity* tapped = std::exchange(tappedOn_, nullptr).Get();
  const Use use = UseOf(tapped, ACTIVATIONS);
  const bool isAtHand = use != Use::None && IsInReach(*tapped, use) && !IsBehindWall(*tapped, use);
  return isAtHand ? tapped : FindNearbyOrTell(ACTIVATIONS);
}

engine::Task<> ShooterPlayerCharacterController::DoAction() {
  if (isCharging_ || Character().IsPlayingAttackOrUseSkillAnimation()) co_return co_await Aimming();
  const bool isFiring = pressAttackRight_ || pressAttackLeft_, isHold = activateInput_.IsHold();
  const Ref<BaseGameEntity> target = isFiring     ? nullptr
                                     : isHold     ? FindBuildingOrTell()
                                     : hasTapped_ ? FindTappedOrTell()
                                                  : nullptr;
  hasTapped_ = false;
  if (!queueUsingSkill.skill && !isFiring && !target) co_return;
  co_await Aimming();
  if (queueUsingSkill.skill) {
    UseSkill();
  } else if (isFiring) {
    const bool isLeftHand = isLeftHandAttacking_;
    if (FireTypeOf(isLeftHand) != FireType::FireOnRelease) Attack(isLeftHand);
    else if (pauseFireInputFrames_ == 0)  // if the key is already released, the next run shoots
      mustReleaseFireKey_ = isCharging_ =
          !IsWastedHere(CostsAmmo(isLeftHand), FindFoe()) && Character().StartCharge(isLeftHand);
  } else if (target && isHold) {
    targetEntity = target;
    ShowCurrentBuildingDialog();
  } else if (target) {
    Activate(*target);
  }
}

// ---------------------------------------------------------------- with the hands

// A tree takes only the tool for it: a bow would lose its arrows there.
bool ShooterPlayerCharacterController::IsWastedOnTree() {
  if (!canHitSelected_ || !LacksToolFor(selectedEntity) || inShotsWay_ || FindFoeRunningPast()) return false;
  Character().QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
  return mustReleaseFireKey_ = true;  // and isn't told again in each frame
}

// Skills don't fell it either. Those that strike all around may still meet somebody.
bool ShooterPlayerCharacterController::IsSkillWastedOnTree() {
  const auto& [aim, skill, level, itemId] = queueUsingSkill;
  if (!canHitSelected_ || !engine::Cast<HarvestableEntity>(selectedEntity.Get()) || !skill->IsAttack() ||
      skill->HasCustomAimControls() || skill->GetHarvestType() != HarvestType::None || inShotsWay_ ||
      FindFoeRunningPast())
    return false;
  const float reach = skill->GetCastDistance(Character(), level, isLeftHandAttacking_);
  const float fov = skill->GetCastFov(Character(), level, isLeftHandAttacking_);
  if (Character().FindNearestCharacter(reach, {.alive = true, .enemy = true, .fov = fov})) return false;
  Character().QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
  return true;
}

bool ShooterPlayerCharacterController::Attack(bool isLeftHand) {
  if (emptyAmmoAutoReload == EmptyAmmoAutoReload::ReloadImmediately && MustReload(isLeftHand)) return false;
  if (pauseFireInputFrames_ > 0 || IsWastedHere(CostsAmmo(isLeftHand), FindFoe()) || IsWastedOnTree() ||
      !Character().Attack(isLeftHand))
    return false;
  updateAttackingCrosshair_ = true;
  constexpr double REPEAT_AFTER = 3;  // seconds: not at each blow while the button is held
  if (!canHitSelected_ && !inShotsWay_ && Now() - toldOfReachAt_ > REPEAT_AFTER) {
    const BaseGameEntity* under = selectedEntity ? selectedEntity.Get() : FindFarther(Uses(Use::Strike));
    const auto* meant = engine::Cast<DamageableEntity>(under);  // not one's own companion
    if (UseOf(meant, Uses(Use::Strike)) != Use::None && meant->CanReceiveDamageFrom(Character().GetInfo())) {
      toldOfReachAt_ = Now();
      Character().QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
    }
  }
  return true;
}
bool ShooterPlayerCharacterController::CanAct() const {
  return PlayerCharacterEntity() && !Character().IsDead() && !ConstructingBuildingEntity() && !isBlockController_;
}
void ShooterPlayerCharacterController::DropPresses() {
  hasTapped_ = false;
  tappedOn_ = nullptr;
  if (std::exchange(isCharging_, false)) Character().StopCharge();
}
void ShooterPlayerCharacterController::UseSkill() {
  if (pauseFireInputFrames_ > 0) return;
  // The server refuses skills while it reloads. Scrolls need no ammunition, and come before.
  const bool comesAfterReload =
      queueUsingSkill.itemId.empty() &&
      (awaitsReload_ || queueUsingSkill.skill->requireAmmoType == RequireAmmoType::BasedOnWeapon);
  if (comesAfterReload && emptyAmmoAutoReload == EmptyAmmoAutoReload::ReloadImmediately &&
      MustReload(isLeftHandAttacking_))
    return;
  if (IsSkillWastedOnTree()) return ClearQueueUsingSkill();
  if (engine::Cast<SimpleResurrectionSkill>(queueUsingSkill.skill))
    SelectFallen(queueUsingSkill.skill->GetCastDistance(Character(), queueUsingSkill.level, isLeftHandAttacking_),
                 [&](const Vector3& place) { return Angle(centerRay_.direction, place - centerRay_.origin); });
  LaunchQueuedSkill(isLeftHandAttacking_);
}
void ShooterPlayerCharacterController::Reload() {
  if (weaponAbility_ && weaponAbility_->ShouldDeactivateWhenReload()) ForceWeaponAbilityOff();
  ReloadAmmo();
}

}  // namespace Kalvora
