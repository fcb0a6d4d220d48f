#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "entities/AttackReach.h"
#include "gamedata/Skill.h"
#include "presentation/control/PlayerCharacterController.h"
#include "world/buildings/BuildingEntity.h"
#include "world/objects/ItemDropEntity.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

// ---------------------------------------------------------------- chosen and dropped

void PlayerCharacterController::SetTarget(BaseGameEntity* entity, TargetActionType targetActionType,
                                          bool checkControllerMode) {
  targetPosition_.reset();
  const bool onlySelects = checkControllerMode && controllerMode == PlayerCharacterControllerMode::WASD;
  const bool isChosen =
      pointClickSetTargetImmediately || (entity && selectedEntity == entity) || engine::Cast<ItemDropEntity>(entity);
  if (onlySelects || isChosen) {
    targetActionType_ = targetActionType;
    destination_.reset();
  }
  if (!onlySelects && isChosen) {
    if (targetEntity != entity) {
      way_.End();
      attackedNext_ = nullptr;
    }
    targetEntity = entity;
    Character().SetTargetEntity(entity);
  }
  selectedEntity = entity;
}

void PlayerCharacterController::ClearTarget(bool exceptSelectedTarget) {
  if (!exceptSelectedTarget) selectedEntity = nullptr;
  targetEntity = nullptr;
  if (BasePlayerCharacterEntity* character = PlayerCharacterEntity()) character->SetTargetEntity(nullptr);
  targetPosition_.reset();
  way_.End();
  attackedNext_ = nullptr;
  targetActionType_ = TargetActionType::Activate;
}

void PlayerCharacterController::DeselectBuilding() {
  BasePlayerCharacterController::DeselectBuilding();
  ClearTarget(false);
}

void PlayerCharacterController::DropTarget() {
  ClearQueueUsingSkill();
  StopMove();
  ClearTarget(false);
}

// Also from within a safe area: the character leaves it on the way.
bool PlayerCharacterController::IsAttackable(const BaseGameEntity* entity) const {
  const auto* damageable = engine::Cast<DamageableEntity>(entity);
  EntityInfo attacker = Character().GetInfo();
  attacker.isInSafeArea = false;
  return damageable && damageable != &Character() && damageable->CanReceiveDamageFrom(attacker);
}

// One that can't be hurt now, or is behind a wall, is only chosen when there is no other.
BaseCharacterEntity* PlayerCharacterController::NearestOf(const std::vector<BaseCharacterEntity*>& enemies) const {
  const BasePlayerCharacterEntity& character = Character();
  const auto nearest = std::ranges::min_element(enemies, {}, [&](const BaseCharacterEntity* enemy) {
    return std::tuple(!IsAttackable(enemy), character.IsBlowBarred(*enemy),
                      Distance(enemy->transform->Position(), character.transform->Position()));
  });
  return nearest == enemies.end() ? nullptr : *nearest;
}
BaseCharacterEntity* PlayerCharacterController::FindNearestEnemy(float distance) const {
  return NearestOf(Character().FindCharacters(distance, {.alive = true, .enemy = true}));
}
// The nearest enemy around, or else the nearest that attacks the character from farther away.
BaseCharacterEntity* PlayerCharacterController::FindEnemyToLock(float reach) const {
  constexpr float MAX_SHOT = 25;  // metres; no weapon reaches farther
  if (BaseCharacterEntity* enemy = FindNearestEnemy(std::max(reach, lockAttackTargetDistance))) return enemy;
  std::vector<BaseCharacterEntity*> assailants = Character().FindCharacters(MAX_SHOT, {.alive = true, .enemy = true});
  std::erase_if(assailants, [&](const BaseCharacterEntity* enemy) { return enemy->GetTargetEntity() != &Character(); });
  return NearestOf(assailants);
}

bool PlayerCharacterController::TellIfForbidden(const BaseGameEntity* foe) {
  return AttackErrorOf(foe) != UITextKeys::NONE && IsWastedHere(true, foe);
}

// ---------------------------------------------------------------- gone after

void PlayerCharacterController::GoAfter(BaseGameEntity& entity, TargetActionType action) {
  selectedEntity = &entity;
  SetTarget(&entity, action, false);
  isFollowingTarget_ = true;
  isClickedAgain_ = false;
  hasUsedSelected_ = true;  // by the skill or the blow
}

// When the character has hardly moved for a while: attacks an enemy in the way, with the queued skill if there is one,
// since no path leads between monsters side by side; or else gives up.
void PlayerCharacterController::HandleStuck() {
  constexpr float REACH = 1, FIELD_OF_VIEW = 150;  // metres, degrees
  constexpr double GIVE_UP_SECONDS = 2;
  const BasePlayerCharacterEntity& character = Character();
  const bool isOnItsWay = isFollowingTarget_ ? way_.IsBegun() : destination_.has_value();
  way_.Watch(character.transform->Position(), isOnItsWay && !IsHeldUp());
  const double stuck = way_.SecondsWithoutProgress();
  if (stuck < Way::STUCK_SECONDS) return;
  BaseCharacterEntity* enemy =
      character.FindNearestCharacter(REACH, {.alive = true, .enemy = true, .fov = FIELD_OF_VIEW});
  if (IsAttackable(enemy) && !character.IsBlowBarred(*enemy)) {
    if (enemy != targetEntity) AttackOnTheWay(*enemy);
    return;
  }
  const bool mayComeNearer = isFollowingTarget_ && targetActionType_ != TargetActionType::Activate &&
                             engine::Cast<BaseCharacterEntity>(targetEntity.Get());
  if (mayComeNearer || stuck < GIVE_UP_SECONDS) return;
  if (isFollowingTarget_) Character().QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  StandStill();
}

void PlayerCharacterController::AttackOnTheWay(BaseCharacterEntity& enemy) {
  const Ref<BaseGameEntity> meant = IsAttackable(targetEntity) ? targetEntity : nullptr;
  if (queueUsingSkill.skill && !queueUsingSkill.skill->IsAttack()) ClearQueueUsingSkill();
  GoAfter(enemy, queueUsingSkill.skill ? TargetActionType::UseSkill : TargetActionType::Attack);
  attackedNext_ = meant;
}

void PlayerCharacterController::UpdateFollowTarget() {
  // The server has a character that gets off a horse forget whom it is after, and its next shots would go straight on.
  if (Character().GetTargetEntity() != targetEntity) Character().SetTargetEntity(targetEntity);
  auto* damageable = engine::Cast<DamageableEntity>(targetEntity.Get());
  const bool isGone = damageable && damageable->IsHideOrDead();
  const bool isFight = queueUsingSkill.skill && targetActionType_ == TargetActionType::UseSkill
                           ? queueUsingSkill.skill->IsAttack()
                           : targetActionType_ == TargetActionType::Attack;
  if (isFight && !isGone && TellIfForbidden(damageable)) {
    ClearQueueUsingSkill();
    ClearTarget(true);
    return StandStill();
  }
  const bool isImmune = damageable && damageable->IsImmune();  // until it comes out of a safe area
  if (targetActionType_ == TargetActionType::Attack && (isImmune || IsAttackable(damageable))) {
    if (!isGone) return AttackOrMoveToEntity(*damageable);
    const Ref<BaseGameEntity> next = attackedNext_;
    const bool isSelfCast = queueUsingSkill.skill && !queueUsingSkill.skill->IsAttack();
    const UsingSkillData waits = isSelfCast ? queueUsingSkill : UsingSkillData();
    DropTarget();
    queueUsingSkill = waits;
    if (next) GoAfter(*next, TargetActionType::Attack);
  } else if (targetActionType_ == TargetActionType::UseSkill && damageable) {
    if (isGone && queueUsingSkill.skill && queueUsingSkill.skill->IsAttack()) DropTarget();
    else UseSkillOrMoveToEntity(*damageable);
  } else {
    UpdateActivateTarget();
  }
}

// Whether a wall separates the character from a target that is near enough, so that it has to walk on. Where no path
// leads there, the player is soon told that it is too far away.
bool PlayerCharacterController::IsAroundCorner(const BaseGameEntity& entity, Use use) const {
  return !way_.IsStuck() && IsBehindWall(entity, use);
}

void PlayerCharacterController::UpdateActivateTarget() {
  BaseGameEntity* target = targetEntity;
  const UseSet wanted = targetActionType_ == TargetActionType::ViewOptions ? Uses(Use::Manage)
                        : targetActionType_ == TargetActionType::Activate  ? ACTIVATIONS | Uses(Use::PickUp)
                                                                           : UseSet();
  const Use use = UseOf(target, wanted);
  if (use == Use::None) {  // it is gone, or somebody else's by now
    if (way_.IsBegun()) StopMove();
    isFollowingTarget_ = false;
    return;
  }
  if (IsAroundCorner(*target, use))
    return GoNear(*target,
                  {Character().transform->Position(), target->transform->Position(), Character().StoppingDistance()});
  DoActionOrMoveToEntity(*target, ReachFor(use, target), [&] {
    isFollowingTarget_ = false;
    const bool isUsed = use != Use::Meet || isClickedAgain_;  // the first click only leads to other players
    hasUsedSelected_ |= isUsed;
    if (use == Use::Manage) ShowCurrentBuildingDialog();
    else if (isUsed) Activate(*target);
    if (use == Use::PickUp || use == Use::Ride) ClearTarget(false);
  });
}

template <class Act>
void PlayerCharacterController::DoActionOrMoveToEntity(BaseGameEntity& entity, float distance, Act act) {
  const Vector3 source = Character().transform->Position(), target = entity.transform->Position();
  if (Distance(source, target) > distance && !physicFunctions_->IsGameEntityInDistance(entity, source, distance, false))
    return GoNear(entity, {source, target, distance});
  StopMove();
  act();
  OnDoActionOnEntity();
}

// A click sends the hero down from a floor, a key doesn't.
void PlayerCharacterController::GoNear(const BaseGameEntity& entity, const Way::Span& span) {
  if (!IsHeldUp()) way_.Lead(Character(), entity, span, PointedEntity());
}

// ---------------------------------------------------------------- attacked

// How much nearer than its reach the character goes. The server may have a guest's character further back, by its way
// between two messages, and attacks from the very edge of reach would miss there. Where no way leads nearer, it attacks
// all the same.
float PlayerCharacterController::Margin() {
  constexpr float BEHIND = 0.2f;  // metres
  const bool isAtEnd = way_.EndsAt(Character().transform->Position());
  return Character().StoppingDistance() + (Character().IsServer() || isSteered_ || isAtEnd ? 0 : BEHIND);
}

float PlayerCharacterController::AttackDistance() {
  CharacterDataExtension::GetAvailableWeapon(Character(), isLeftHandAttacking_);
  return Character().GetAttackDistance(isLeftHandAttacking_) - Margin();
}

// Attacks don't work from a safe area: the character leaves it on the way, unless the enemy stands there, too. It goes
// on for a moment behind the border, since the server has it a little further back.
static float FromHere(const BasePlayerCharacterEntity& character, const DamageableEntity& enemy, float reach) {
  constexpr double A_STEP = 0.15;  // seconds; half a metre on foot
  const bool mustLeave = character.WasInSafeArea(A_STEP) && !enemy.IsImmune();
  return mustLeave ? 0 : StrikeDistance(enemy, reach);
}

// The target; or the wall before it, if no way leads round and the character can smash it. None: something else is in
// the way. The line of a shot has to be free with a margin, since the hands move while shooting.
const BaseGameEntity* PlayerCharacterController::FindStruck(const Vector3& source, const DamageableEntity& entity,
                                                            DamageType type) const {
  constexpr float NEARBY = 3, MARGIN = 0.25f, ARM = 1, CHEST = 1;  // metres
  const bool mustTry = way_.IsStuck() && Distance(source, entity.OpponentAimTransform().transform.Position()) < NEARBY;
  if (!IsAttackBarred(Character(), source, entity, type, mustTry ? 0 : MARGIN)) return &entity;
  if (!way_.IsStuck() || IsFlatWorld()) return nullptr;
  const Vector3 chest = Character().MovementTransform().Position() + Vector3::Up() * CHEST;
  const Vector3 way = (entity.transform->Position() - chest).Horizontal().Normalized();
  engine::PhysicsHit hit;
  if (!physicFunctions_->SingleRaycast(chest, way, hit, ARM, GameInstance::Singleton()->buildingLayer.Mask(),
                                       engine::QueryTriggers::Ignore))
    return nullptr;
  const auto* wall = hit.Object()->GetComponentInParent<BuildingEntity>();
  return wall && !wall->IsSparedBy(Character().GetInfo()) ? wall : nullptr;
}

// With the wrong tool the hero still walks to a tree or rock, since it may just have been in the way of the click. Then
// the player is told, and nothing is attacked: a bow would waste its arrows.
void PlayerCharacterController::AttackOrMoveToEntity(DamageableEntity& entity) {
  constexpr float BESIDE = 1.5f;  // metres
  BasePlayerCharacterEntity& character = Character();
  const bool lacksTool = LacksToolFor(&entity);
  const float distance = lacksTool ? BESIDE : FromHere(character, entity, AttackDistance());
  const DamageInfo& damage = CharacterDataExtension::GetWeaponDamageInfo(character, isLeftHandAttacking_);
  const Vector3 source = damage.GetDamageTransform(character, isLeftHandAttacking_).Position();
  const Vector3 target = entity.OpponentAimTransform().transform.Position();
  if (Distance(source, target) > distance &&
      !physicFunctions_->IsGameEntityHitBoxInDistance(entity, source, distance, false))
    return GoNear(entity, {source, target, distance});
  if (lacksTool) {
    character.QueueGameMessage(UITextKeys::UI_ERROR_CANNOT_USE_SKILL_BY_CURRENT_WEAPON);
    StopMove();
    return ClearTarget(true);
  }
  const BaseGameEntity* struck = FindStruck(source, entity, damage.damageType);
  if (!struck) return GoNear(entity, {source, target, 0});
  StopMove();
  TurnCharacterTo(*struck);
  if (entity.IsImmune()) return;
  RequestAttack();
  OnAttackOnEntity();
}

void PlayerCharacterController::RequestAttack() {
  if (MustReload(isLeftHandAttacking_) || (CostsAmmo(isLeftHandAttacking_) && IsWastedHere(true))) return;
  if (Character().Attack(isLeftHandAttacking_)) isLeftHandAttacking_ = !isLeftHandAttacking_;
}

// Strikes by key. With wasdLockAttackTarget the hero keeps to one enemy, first of all the selected one, and goes after
// it; else each blow is for the nearest enemy.
void PlayerCharacterController::UpdateWASDAttack() {
  destination_.reset();
  if (engine::Cast<BaseCharacterEntity>(selectedEntity.Get()) && IsAttackable(selectedEntity))
    SetTarget(selectedEntity, TargetActionType::Attack, false);
  if (wasdLockAttackTarget) {
    auto* enemy = targetActionType_ == TargetActionType::Attack && IsAttackable(targetEntity)
                      ? engine::Cast<BaseCharacterEntity>(targetEntity.Get())
                      : nullptr;
    if (!enemy || enemy->IsHideOrDead()) enemy = FindEnemyToLock(AttackDistance());
    if (TellIfForbidden(enemy)) return;
    if (enemy && !enemy->IsHideOrDead()) return GoAfter(*enemy, TargetActionType::Attack);
  } else if (BaseCharacterEntity* enemy = FindNearestEnemy(AttackDistance())) {
    if (TellIfForbidden(enemy)) return;
    selectedEntity = enemy;
    TurnCharacterTo(*enemy);
  } else {
    ClearTarget(false);  // or it would strike at one that is far behind it
  }
  RequestAttack();
  isFollowingTarget_ = false;
}

// ---------------------------------------------------------------- met with a skill

void PlayerCharacterController::UseSkillOrMoveToEntity(DamageableEntity& entity) {
  BasePlayerCharacterEntity& character = Character();
  const auto& [aim, skill, level, itemId] = queueUsingSkill;
  if (!skill) {
    targetActionType_ = TargetActionType::Activate;
    return;
  }
  const float reach = skill->GetCastDistance(character, level, isLeftHandAttacking_) - Margin();
  const float distance = skill->IsAttack() ? FromHere(character, entity, reach) : reach;
  const Vector3 source = skill->GetApplyTransform(character, isLeftHandAttacking_).Position();
  const Vector3 target = entity.OpponentAimTransform().transform.Position();
  const bool isInReach = &entity == &character || Distance(source, target) <= distance ||
                         physicFunctions_->IsGameEntityHitBoxInDistance(entity, source, distance, false);
  const auto* shot = engine::Cast<Skill>(skill);
  const DamageType type = shot ? shot->GetDamageInfo(character, isLeftHandAttacking_).damageType : DamageType::Melee;
  const BaseGameEntity* struck = !isInReach ? nullptr : skill->IsAttack() ? FindStruck(source, entity, type) : &entity;
  if (isSteered_ && (!struck || (skill->IsAttack() && entity.IsImmune()))) {  // the player walks elsewhere
    ClearQueueUsingSkill();
    isFollowingTarget_ = false;
    return;
  }
  if (!struck) return GoNear(entity, {source, target, isInReach ? 0 : distance});
  if (!isSteered_) StopMove();
  TurnCharacterTo(*struck);
  if (skill->IsAttack() && entity.IsImmune()) return;
  targetActionType_ = skill->IsAttack() ? TargetActionType::Attack : TargetActionType::Activate;
  RequestUsePendingSkill();
  OnUseSkillOnEntity();
}

}  // namespace Kalvora
