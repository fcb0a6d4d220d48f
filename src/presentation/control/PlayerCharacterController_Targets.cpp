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
  const bool onlySelects = checkControllerMode && controllerMode == PlayerCharacterControllerMode::WASD;
  const bool isChosen =
      pointClickSetTargetImmediately || (entity && selectedEntity == entity) || engine::Cast<ItemDropEntity>(entity);
  if (onlySelects || isChosen) {
    if (auto* pursuit = std::get_if<Pursuit>(&errand_)) pursuit->action = targetActionType;
    else errand_ = {};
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
  way_.End();
  attackedNext_ = nullptr;
  if (IsPursuing()) errand_ = {};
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
  errand_ = Pursuit{action};
  hasUsedSelected_ = true;  // by the skill or the blow
}

// When the character has hardly moved for a while: attacks an enemy in the way, with the queued skill if there is one,
// since no path leads between monsters side by side; or else gives up.
void PlayerCharacterController::HandleStuck() {
  constexpr float REACH = 1, FIELD_OF_VIEW = 150;  // metres, degrees
  constexpr double GIVE_UP_SECONDS = 2;
  const BasePlayerCharacterEntity& character = Character();
  const bool isOnItsWay = IsPursuing() ? way_.IsBegun() : Destination().has_value();
  way_.Watch(character.transform->Position(), isOnItsWay && !IsHeldUp());
  const double stuck = way_.SecondsWithoutProgress();
  if (stuck < Way::STUCK_SECONDS) return;
  BaseCharacterEntity* enemy =
      character.FindNearestCharacter(REACH, {.alive = true, .enemy = true, .fov = FIELD_OF_VIEW});
  if (IsAttackable(enemy) && !character.IsBlowBarred(*enemy)) {
    if (enemy != targetEntity) AttackOnTheWay(*enemy);
    return;
  }
  const bool mayComeNearer =
      IsPursuing() && !IsPursuing(TargetActionType::Activate) && engine::Cast<BaseCharacterEntity>(targetEntity.Get());
  if (mayComeNearer || stuck < GIVE_UP_SECONDS) return;
  if (IsPursuing()) Character().QueueGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
  StandStill();
}

void PlayerCharacterController::AttackOnTheWay(BaseCharacterEntity& enemy) {
  const Ref<BaseGameEntity> meant = IsAttackable(targetEntity) ? targetEntity : nullptr;
  if (queueUsingSkill.skill && !queueUsingSkill.skill->IsAttack()) ClearQueueUsingSkill();
  GoAfter(enemy, queueUsingSkill.skill ? TargetActionType::UseSkill : TargetActionType::Attack);
  attackedNext_ = meant;
}

void PlayerCharacterController::UpdateFollowTarget() {
  // The server clears the target of a character that gets off a horse, and its next shots would go straight on.
  if (Character().GetTargetEntity() != targetEntity) Character().SetTargetEntity(targetEntity);
  auto* damageable = engine::Cast<DamageableEntity>(targetEntity.Get());
  const BaseSkill* skill = queueUsingSkill.skill;
  const bool isAttacked = IsPursuing(TargetActionType::Attack), isForSkill = IsPursuing(TargetActionType::UseSkill);
  const bool isFight = damageable && (isAttacked || (isForSkill && skill && skill->IsAttack()));
  if (isFight && damageable->IsHideOrDead()) return GoToNextFoe();
  if (isFight && TellIfForbidden(damageable)) {
    ClearQueueUsingSkill();
    ClearTarget(true);
    return StandStill();
  }
  // A foe that can't be hurt is waited for, until it comes out of a safe area.
  if (isAttacked && damageable && (damageable->IsImmune() || IsAttackable(damageable)))
    AttackOrMoveToEntity(*damageable);
  else if (isForSkill && damageable) UseSkillOrMoveToEntity(*damageable);
  else UpdateActivateTarget();
}

void PlayerCharacterController::GoToNextFoe() {
  const Ref<BaseGameEntity> next = attackedNext_;
  const bool isSelfCast = queueUsingSkill.skill && !queueUsingSkill.skill->IsAttack();
  const UsingSkillData waits = isSelfCast ? queueUsingSkill : UsingSkillData();
  DropTarget();
  queueUsingSkill = waits;
  if (next) GoAfter(*next, TargetActionType::Attack);
}

void PlayerCharacterController::UpdateActivateTarget() {
  BaseGameEntity* target = targetEntity;
  const Pursuit pursuit = std::get<Pursuit>(errand_);
  const UseSet wanted = pursuit.action == TargetActionType::ViewOptions ? Uses(Use::Manage)
                        : pursuit.action == TargetActionType::Activate  ? ACTIVATIONS | Uses(Use::PickUp)
                                                                        : UseSet();
  const Use use = UseOf(target, wanted);
  if (use == Use::None) {  // it is gone, or somebody else's by now
    if (way_.IsBegun()) StopMove();
    errand_ = {};
    return;
  }
  const Vector3 here = Character().transform->Position(), there = target->transform->Position();
  const float reach = ReachFor(use, target);
  // Round a corner the hero walks on, though it is near enough. Where no path leads, the player is soon told that it is
  // too far away.
  if (!way_.IsStuck() && IsBehindWall(*target, use))
    return GoNear(*target, {here, there, Character().StoppingDistance()});
  if (Distance(here, there) > reach && !physicFunctions_->IsGameEntityInDistance(*target, here, reach, false))
    return GoNear(*target, {here, there, reach});
  StandStill();
  const bool isUsed = use != Use::Meet || pursuit.askedBy == AskedBy::AnotherClick;  // the first one only leads there
  hasUsedSelected_ |= isUsed;
  if (use == Use::Manage) ShowCurrentBuildingDialog();
  else if (isUsed) Activate(*target);
  if (use == Use::PickUp || use == Use::Ride) ClearTarget(false);
  OnDoActionOnEntity();
}

void PlayerCharacterController::GoNear(const BaseGameEntity& entity, const Way::Span& span) {
  const bool mayDrop = std::get<Pursuit>(errand_).askedBy != AskedBy::Key;  // from a floor
  if (!IsHeldUp()) way_.Lead(Character(), entity, span, mayDrop);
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
  if (engine::Cast<BaseCharacterEntity>(selectedEntity.Get()) && IsAttackable(selectedEntity))
    SetTarget(selectedEntity, TargetActionType::Attack, false);
  if (wasdLockAttackTarget) {
    auto* enemy = IsAttackable(targetEntity) ? engine::Cast<BaseCharacterEntity>(targetEntity.Get()) : nullptr;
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
  errand_ = {};
}

// ---------------------------------------------------------------- met with a skill

void PlayerCharacterController::UseSkillOrMoveToEntity(DamageableEntity& entity) {
  BasePlayerCharacterEntity& character = Character();
  const auto& [aim, skill, level, itemId] = queueUsingSkill;
  if (!skill) {
    errand_ = Pursuit{TargetActionType::Activate};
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
    errand_ = {};
    return;
  }
  if (!struck) return GoNear(entity, {source, target, isInReach ? 0 : distance});
  if (!isSteered_) StopMove();
  TurnCharacterTo(*struck);
  if (skill->IsAttack() && entity.IsImmune()) return;
  errand_ = Pursuit{skill->IsAttack() ? TargetActionType::Attack : TargetActionType::Activate};
  RequestUsePendingSkill();
  OnUseSkillOnEntity();
}

}  // namespace Kalvora
