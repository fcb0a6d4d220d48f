// The target under the crosshair, the character's view direction, the spread of shots.
#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Rectangle.h"
#include "engine/view/Camera.h"
#include "entities/DamageInfoExtensions.h"
#include "entities/DamageableHitBox.h"
#include "gamedata/BaseSkill.h"
#include "presentation/control/ShooterPlayerCharacterController.h"
#include "presentation/control/camera/ShooterGameplayCameraController.h"
#include "presentation/control/input/InputManager.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

constexpr float SIGHT = 115;  // degrees to each side; what lies further round is behind the hero

bool ShooterPlayerCharacterController::IsInFront(const Vector3& position) const {
  return Angle(cameraForward_, position - Character().transform->Position()) < SIGHT;
}

// Nothing that could be hurt, and no shot gets past it.
static bool IsWall(const GameObject& object) {
  return !DamageInfoExtensions::IsPassable(object) && !GameInstance::Singleton()->IsDamageableLayer(object.layer) &&
         !DamageableHitBox::Find(object);
}

// ---------------------------------------------------------------- what lies under the crosshair

void ShooterPlayerCharacterController::UpdateTarget_BattleMode() {
  BasePlayerCharacterEntity& character = Character();
  bool isAttacking = false;
  const float reach = ReadFireButtons(isAttacking);
  float seen = FindTarget(reach, isAttacking);
  const bool isOnFoe = canHitSelected_ && UseOf(selectedEntity, Uses(Use::Strike)) != Use::None;
  if (isAttacking && (!isOnFoe || LacksToolFor(selectedEntity))) {
    const BaseCharacterEntity* foe = FindAssailant();  // without looking down at it, or at the wall of the room
    if (!foe && LacksToolFor(selectedEntity)) foe = FindFoeRunningPast();
    if (foe) {
      const Vector3 way = foe->OpponentAimTransform().transform.Position() - centerRay_.origin;
      centerRay_.direction = way.Normalized();
      seen = FindTarget(reach, isAttacking);
      if (selectedEntity == foe) aimTargetPosition_ = centerRay_.origin + way;  // beside the hero, shots would graze it
    }
  }
  if (!selectedEntity) SelectAtHand(std::min(seen, centerOriginToCharacterDistance_ + findTargetRaycastDistance));
  const Vector3 way = aimTargetPosition_ - character.transform->Position();
  turnDirection_ = way.Horizontal().Normalized();

  if (character.GetTargetEntity() != selectedEntity) character.SetTargetEntity(selectedEntity);
  UpdateAimAssist();
}

// The foe that a shot would strike; but what can be used stays shown as long as nothing is fired.
void ShooterPlayerCharacterController::ShowTarget() {
  const Use use = UseOf(selectedEntity, ANYTHING);
  const bool isForShots = pressAttackRight_ || pressAttackLeft_ || use == Use::None || use == Use::Strike;
  shownEntity_ = inShotsWay_ && isForShots ? inShotsWay_ : selectedEntity;
  if (uiSceneGameplay) uiSceneGameplay->SetTargetEntity(shownEntity_);
}

// Near misses count: the crosshair may lie on a shield, which no shot meets.
const BaseGameEntity* ShooterPlayerCharacterController::FindFoe() {
  constexpr float SHIELD = 0.6f;  // metres from the crosshair
  if (inShotsWay_) return inShotsWay_;
  if (const BaseCharacterEntity* foe = FindFoeRunningPast()) return foe;
  if (const BaseGameEntity* foe = BasePlayerCharacterController::FindFoe()) return foe;
  engine::PhysicsHit room[32];
  const engine::PhysicsHit* hit =
      OnRay(HitsBesideCrosshair(Distance(centerRay_.origin, aimTargetPosition_), SHIELD, room), Uses(Use::Strike));
  return hit ? EntityAt(*hit->Object()) : nullptr;
}

float ShooterPlayerCharacterController::ReadFireButtons(bool& isAttacking) {
  pressAttackRight_ = pressAttackLeft_ = pressWeaponAbility_ = false;
  if (AimedHotkey() && !InputManager::IsMobileInput()) {
    // The press that ends its aim is no shot. A button held since before goes on firing.
    mustReleaseFireKey_ |= InputManager::GetButtonDown("Fire1") || InputManager::GetButtonDown("Fire2");
    return 0;
  }
  const auto isPressed = [](const char* name) {  // also when quick hands have let it go already
    return InputManager::GetButton(name) || InputManager::GetButtonDown(name);
  };
  pressAttackRight_ = isPressed("Fire1") || isPressed("Attack");
  if (weaponAbility_) pressWeaponAbility_ = InputManager::GetButtonDown("Fire2");
  else pressAttackLeft_ = isPressed("Fire2");

  const BasePlayerCharacterEntity& character = Character();
  const ICharacterAttackComponent* attacks = character.AttackComponent();
  const ICharacterUseSkillComponent* skills = character.UseSkillComponent();
  const bool isUsingSkill = skills && skills->IsUsingSkill();
  const bool isFiring = pressAttackRight_ || pressAttackLeft_, isBusy = attacks && attacks->IsAttacking();
  if (isFiring && !isUsingSkill && !isBusy) isLeftHandAttacking_ = pressAttackLeft_ && !pressAttackRight_;
  isAttacking = isFiring || isBusy;  // a shot leaves the bow after the click that began it

  const auto castDistance = [&](const BaseSkill* skill, int16_t level) -> std::optional<float> {
    if (!skill || !skill->IsAttack()) return std::nullopt;
    isAttacking = true;
    return skill->GetCastDistance(character, level, isLeftHandAttacking_);
  };
  std::optional<float> distance =
      isUsingSkill ? castDistance(skills->UsingSkill(), skills->UsingSkillLevel()) : std::nullopt;
  if (!distance) distance = castDistance(queueUsingSkill.skill, queueUsingSkill.level);
  return distance.value_or(character.GetAttackDistance(isLeftHandAttacking_));
}

// Casts a ray along the view, and selects the target in reach. What stops the ray stops shots. Returns the distance
// from the camera to its end.
float ShooterPlayerCharacterController::FindTarget(float reach, bool isAttacking) {
  const BasePlayerCharacterEntity& character = Character();
  const Vector3 hand = CharacterDataExtension::GetWeaponDamageInfo(character, isLeftHandAttacking_)
                           .GetDamageTransform(character, isLeftHandAttacking_)
                           .Position();
  canHitSelected_ = false;
  float seen = centerOriginToCharacterDistance_ + std::max(reach, findTargetRaycastDistance);
  for (const engine::PhysicsHit& hit : physicFunctions_->Raycast(centerRay_.origin, centerRay_.direction, seen,
                                                                 ~(1 << engine::Layers::IGNORE_RAYCAST))) {
    const GameObject* object = hit.Object();
    if (IsLookedPast(hit) || (turnForwardWhileDoingAction && !IsInFront(hit.point))) continue;
    const DamageableHitBox* hitBox = DamageableHitBox::Find(*object);
    DamageableEntity* entity = hitBox ? hitBox->DamageableEntity() : nullptr;
    const bool canBeHurt = entity && !entity->IsDead() && entity->CanReceiveDamageFrom(character.GetInfo());
    // Dead characters and allies are no targets, and shots pass through them.
    const bool isTarget = entity && !entity->IsHide() && (canBeHurt || !isAttacking);
    if (!isTarget && !IsWall(*object)) continue;
    seen = hit.distance;
    const bool isInReach = isTarget && hit.collider->Overlaps(engine::Shape::Sphere(hand, reach));
    if (isInReach) selectedEntity = EntityAt(*object);
    const auto* building = engine::Cast<BuildingEntity>(entity);
    canHitSelected_ = isInReach && canBeHurt && !(building && building->IsSparedBy(character.GetInfo()));
    break;
  }
  aimTargetPosition_ = centerRay_.GetPoint(seen);
  return seen;
}

float ShooterPlayerCharacterController::DegreesFromCrosshair(const BaseCharacterEntity& foe) const {
  return Angle(centerRay_.direction, foe.OpponentAimTransform().transform.Position() - centerRay_.origin);
}

// An enemy that attacks the character at arm's length, where it is below the crosshair. Of several, the one closest to
// the crosshair.
const BaseCharacterEntity* ShooterPlayerCharacterController::FindAssailant() const {
  constexpr float ARMS_LENGTH = 2.5f;
  const BasePlayerCharacterEntity& character = Character();
  std::vector<BaseCharacterEntity*> foes = character.FindCharacters(ARMS_LENGTH, {.alive = true, .enemy = true});
  std::erase_if(foes, [&](const BaseCharacterEntity* foe) {
    return foe->GetTargetEntity() != &character || !IsInFront(foe->transform->Position()) ||
           character.IsBlowBarred(*foe);
  });
  const auto closest =
      std::ranges::min_element(foes, {}, [&](const BaseCharacterEntity* foe) { return DegreesFromCrosshair(*foe); });
  return closest == foes.end() ? nullptr : *closest;
}

// With the crosshair on what the hero can't strike, as a tree that the weapon doesn't fell: the foe that runs past it
// is meant.
const BaseCharacterEntity* ShooterPlayerCharacterController::FindFoeRunningPast() const {
  constexpr float PASSING = 10;  // degrees
  const BasePlayerCharacterEntity& character = Character();
  std::vector<BaseCharacterEntity*> foes =
      character.FindCharacters(character.GetAttackDistance(isLeftHandAttacking_), {.alive = true, .enemy = true});
  std::erase_if(foes, [](const BaseCharacterEntity* foe) { return AttackErrorOf(foe) != UITextKeys::NONE; });
  const auto degrees = [&](const BaseCharacterEntity* foe) { return DegreesFromCrosshair(*foe); };
  const auto closest = std::ranges::min_element(foes, {}, degrees);
  return closest == foes.end() || degrees(*closest) > PASSING ? nullptr : *closest;
}

PhysicFunctions::Hits ShooterPlayerCharacterController::HitsUnderCrosshair(float distance) {
  constexpr float SUNKEN = 0.3f;  // metres: things lie a little in the ground
  return physicFunctions_->Raycast(centerRay_.origin, centerRay_.direction, distance + SUNKEN,
                                   GameInstance::Singleton()->GetTargetLayerMask());
}

std::span<engine::PhysicsHit> ShooterPlayerCharacterController::HitsBesideCrosshair(
    float distance, float beside, std::span<engine::PhysicsHit> room) const {
  const size_t count =
      engine::Physics3D().CastAll(engine::Shape::Sphere(centerRay_.origin, beside), centerRay_.direction, distance,
                                  room, {.layers = {GameInstance::Singleton()->GetTargetLayerMask()}});
  std::ranges::sort(room.first(count), {}, &engine::PhysicsHit::distance);
  return room.first(count);
}

const BaseGameEntity* ShooterPlayerCharacterController::FindFarther(UseSet uses) {
  const engine::PhysicsHit* hit = OnRay(HitsUnderCrosshair(Distance(centerRay_.origin, aimTargetPosition_)), uses);
  return hit ? EntityAt(*hit->Object()) : nullptr;
}

// Selects what the crosshair lies on within reach; else the NPC or item that the next press on a key would mean.
void ShooterPlayerCharacterController::SelectAtHand(float distance) {
  constexpr float BESIDE = 0.3f;  // metres from the crosshair: near misses count
  const auto find = [&](std::span<const engine::PhysicsHit> hits, UseSet uses) {
    const engine::PhysicsHit* hit = OnRay(hits, uses, Reach::FromHere);
    if (hit) selectedEntity = EntityAt(*hit->Object());
    return hit;
  };
  if (const engine::PhysicsHit* hit = find(HitsUnderCrosshair(distance), ANYTHING)) {
    if (!turnForwardWhileDoingAction || IsInFront(hit->point)) aimTargetPosition_ = hit->point;
    return;
  }
  // Only a wider look for a selection: shots still go where the crosshair is.
  engine::PhysicsHit room[32];
  if (find(HitsBesideCrosshair(distance, BESIDE, room), Uses(Use::Talk, Use::Travel, Use::Loot, Use::PickUp))) return;
  BaseGameEntity* target = FindUseTarget();
  selectedEntity = UseOf(target, Uses(Use::Talk)) != Use::None ? target : FindItemToPickUp();
}

void ShooterPlayerCharacterController::UpdateAimAssist() {
  const bool isFiring = pressAttackRight_ || pressAttackLeft_;
  camera_->SetEnableAimAssist(enableAimAssist && (isFiring || !aimAssistOnFireOnly) &&
                              !engine::Cast<DamageableEntity>(selectedEntity.Get()));
  camera_->SetEnableAimAssistX(enableAimAssistX);
  camera_->SetEnableAimAssistY(enableAimAssistY);
  camera_->SetAimAssistCharacter(aimAssistCharacter);
  camera_->SetAimAssistBuilding(aimAssistBuilding);
  camera_->SetAimAssistHarvestable(aimAssistHarvestable);
  camera_->SetAimAssistRadius(aimAssistRadius);
  camera_->SetAimAssistXSpeed(aimAssistXSpeed);
  camera_->SetAimAssistYSpeed(aimAssistYSpeed);
  camera_->SetAimAssistMaxAngleFromFollowingTarget(SIGHT);
}

// ---------------------------------------------------------------- where the shot goes

// From the weapon to what the crosshair lies on. Where a corner or a trunk hides that from the weapon, or it stands
// closer than the weapon reaches, the shot begins beside the hero, on the line of sight. Else it may meet a foe at the
// hero's feet that the crosshair looks past.
void ShooterPlayerCharacterController::UpdateAim() {
  constexpr float CLOSE = 0.3f;  // metres: before what is aimed at, and from there on nothing is in the way
  BasePlayerCharacterEntity& character = Character();
  const Vector3 target = aimTargetPosition_;
  // A point, not a direction: those travel in hundredths, which is a hand's breadth at the end of a long shot.
  character.aimPosition = AimPosition::CreatePosition(target);
  bool isLeftHand = isLeftHandAttacking_;
  const DamageInfo& damage = CharacterDataExtension::GetWeaponDamageInfo(character, isLeftHand);
  inShotsWay_ = nullptr;
  if (damage.damageType == DamageType::Melee) return;

  const Vector3 weapon = damage.GetDamageTransform(character, isLeftHand).Position();
  const float ahead = Dot(target - weapon, centerRay_.direction);
  const auto isInTheWay = [&](const engine::PhysicsHit& hit) {
    if (!hit.Object() || IsOwn(*hit.Object())) return false;
    const DamageableHitBox* hitBox = DamageableHitBox::Find(*hit.Object());
    return hitBox ? !engine::Cast<BaseCharacterEntity>(hitBox->DamageableEntity()) : IsWall(*hit.Object());
  };
  // Looks from there to the weapon: a ray doesn't meet the trunk that it begins in.
  const auto hits = physicFunctions_->Raycast(target - (target - weapon).Normalized() * CLOSE, weapon,
                                              ~(1 << engine::Layers::IGNORE_RAYCAST));
  if (ahead > CLOSE && std::ranges::none_of(hits, isInTheWay)) {
    for (const engine::PhysicsHit& hit : hits)  // the last is the nearest to the weapon
      if (const DamageableHitBox* hitBox = hit.Object() ? DamageableHitBox::Find(*hit.Object()) : nullptr;
          hitBox && !hitBox->IsDead() && hitBox->CanReceiveDamageFrom(character.GetInfo()) && !IsOwn(*hit.Object()))
        inShotsWay_ = hitBox->Entity();
    return;
  }
  const float back = std::max(ahead, CLOSE);
  const auto hundredths = [](float part) { return static_cast<int8_t>(engine::RoundToInt(part * 100)); };
  const auto& [x, y, z] = centerRay_.direction;
  AimPosition aim{AimPositionType::Direction, {}, hundredths(x), hundredths(y), hundredths(z)};
  aim.position = target - aim.Direction().Normalized() * back;  // it still meets the target
  character.aimPosition = aim;
}

// ---------------------------------------------------------------- where the hero looks

void ShooterPlayerCharacterController::TurnTo(const Vector3& direction, float speed) {
  if (direction == Vector3::Zero()) return;
  if (speed <= 0) {
    targetLookDirection_ = direction;
    return;
  }
  targetLookDirection_ = Slerp(Quaternion::LookRotation(targetLookDirection_), Quaternion::LookRotation(direction),
                               speed * engine::App::Current().time.deltaTime) *
                         Vector3::Forward();
}

bool ShooterPlayerCharacterController::SetTargetLookDirectionWhileDoingAction() {
  constexpr float ALMOST = 15;  // degrees
  Vector3 wanted = IsFps() || turnForwardWhileDoingAction ? cameraForward_ : turnDirection_;
  // The camera looks past the shoulder, and an attacker may stand beside the view: melee attacks along the camera's
  // axis would miss. Targets that can't be hit don't count: the character would strike at the middle of its own wall,
  // and miss the monster in front of it.
  if (const auto* met = engine::Cast<DamageableEntity>(selectedEntity.Get()); met && canHitSelected_) {
    const Vector3 way = (met->transform->Position() - Character().transform->Position()).Horizontal();
    if (way != Vector3::Zero()) wanted = way.Normalized();
  }
  isAimming_ = true;
  TurnTo(wanted, IsFps() ? 0 : turnSpeedWileDoingAction);
  UpdateLookAtTarget();
  return Angle(targetLookDirection_, wanted) <= ALMOST && Character().CanDoNextAction();
}

void ShooterPlayerCharacterController::SetTargetLookDirectionWhileMoving() {
  if (IsFps()) targetLookDirection_ = cameraForward_;
  else if (moveDirection_ != Vector3::Zero()) TurnTo(moveLookDirection_, CurrentTurnSpeed());
}

float ShooterPlayerCharacterController::CurrentTurnSpeed() const {
  if (Has(Character().MovementState(), MovementState::IsUnderWater)) return turnSpeedWileSwimming;
  switch (Character().ExtraMovementState()) {
    case ExtraMovementState::IsSprinting:
      return turnSpeedWhileSprinting;
    case ExtraMovementState::IsWalking:
      return turnSpeedWhileWalking;
    case ExtraMovementState::IsCrouching:
      return turnSpeedWhileCrouching;
    case ExtraMovementState::IsCrawling:
      return turnSpeedWileCrawling;
    default:
      return turnSpeed;
  }
}

void ShooterPlayerCharacterController::UpdateLookAtTarget() {
  Character().SetLookRotation(Quaternion::LookRotation(targetLookDirection_));
}

// ---------------------------------------------------------------- how far shots may stray

// It jumps up in the frame after a shot, and again in the next one.
void ShooterPlayerCharacterController::UpdateCrosshair() {
  const CrosshairSetting& setting = currentCrosshairSetting_;
  if (std::exchange(updateAttackingCrosshair_, false)) {
    UpdateCrosshair(setting, true, setting.expandPerFrameWhileAttacking);
    updateAttackedCrosshair_ = true;
  } else if (std::exchange(updateAttackedCrosshair_, false)) {
    UpdateCrosshair(setting, true, setting.shrinkPerFrameWhenAttacked);
  } else {
    const bool isMoving = HasDirection(movementState_) || Has(movementState_, MovementState::IsJump);
    UpdateCrosshair(setting, false, isMoving ? setting.expandPerFrameWhileMoving : -setting.shrinkPerFrame);
  }
}

void ShooterPlayerCharacterController::UpdateCrosshair(const CrosshairSetting& setting, bool isAttack, float power) {
  if (!crosshairRect) return;
  crosshairRect->gameObject->SetActive(!(setting.hidden || hideCrosshair_) || ConstructingBuildingEntity());
  for (float Vector2::* side : {&Vector2::x, &Vector2::y}) {
    float& size = currentCrosshairSize_.*side;
    size += power;
    if (!isAttack) size = std::clamp(size, setting.minSpread, std::max(setting.minSpread, setting.maxSpread));
  }
  crosshairRect->SetSize(currentCrosshairSize_);
}

void ShooterPlayerCharacterController::UpdateRecoil() {
  float rate = 1;
  if (HasDirection(movementState_)) {
    const bool isUnderWater = Has(Character().MovementState(), MovementState::IsUnderWater);
    rate = isUnderWater                                             ? recoilRateWhileSwimming
           : extraMovementState_ == ExtraMovementState::IsWalking   ? recoilRateWhileWalking
           : extraMovementState_ == ExtraMovementState::IsSprinting ? recoilRateWhileSprinting
                                                                    : recoilRateWhileMoving;
  } else if (extraMovementState_ == ExtraMovementState::IsCrawling) {
    rate = recoilRateWhileCrawling;
  } else if (extraMovementState_ == ExtraMovementState::IsCrouching) {
    rate = recoilRateWhileCrouching;
  }
  const float x = currentCrosshairSetting_.recoilX * rate, y = currentCrosshairSetting_.recoilY * rate;
  if (x > 0 || y > 0) camera_->Recoil(y, engine::App::Current().random.Range(-x, x));
}

}  // namespace Kalvora
