#include "combat/MonsterActivityComponent.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterDataExtension.h"
#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/physics/Collider.h"
#include "entities/AttackReach.h"
#include "gamedata/Skill.h"
#include "inventory/ItemStacks.h"
#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

static const engine::Register<MonsterActivityComponent, MonsterActivityComponent2D> registered;

void MonsterActivityComponent::Describe(ClassBuilder<MonsterActivityComponent>& activity) {
  activity
      .Fields<&MonsterActivityComponent::randomWanderDelayMin, &MonsterActivityComponent::randomWanderDelayMax,
              &MonsterActivityComponent::randomWanderDistance, &MonsterActivityComponent::findEnemyDelay,
              &MonsterActivityComponent::followTargetDuration, &MonsterActivityComponent::turnToEnemySpeed,
              &MonsterActivityComponent::isAttackBuilding, &MonsterActivityComponent::isAggressiveWhileSummonerIdle>();
}

static const engine::Time& Clock() { return engine::App::Current().time; }

// ---------------------------------------------------------------- each frame

void MonsterActivityComponent::EntityUpdate() {
  BaseMonsterCharacterEntity& monster = *Entity();
  if (!monster.IsServer() || !monster.characterDatabase) return;
  if (monster.IsDead()) {
    monster.StopMove();
    monster.SetTargetEntity(nullptr);
    return;
  }
  const float deltaTime = Clock().unscaledDeltaTime;
  if (!monster.Summoner() && monster.IsInSafeArea()) {  // a safe area
    randomedWanderElapsed_ += deltaTime;
    if (!std::exchange(previousIsInSafeArea_, true) || randomedWanderElapsed_ >= randomedWanderDelay_) {
      randomedWanderElapsed_ = 0;
      RandomWanderDestination();
    }
  } else {
    previousIsInSafeArea_ = false;
    if (UpdateAttackEnemy(deltaTime)) return;
    LookForEnemy(deltaTime);
    WanderOrFollow(deltaTime);
  }
  startedFollowEnemy_ = false;
}

void MonsterActivityComponent::WanderOrFollow(float deltaTime) {
  const BaseCharacterEntity* summoner = Entity()->Summoner();
  if (summoner && Distance(Entity()->MovementTransform().Position(), summoner->transform->Position()) >
                      GameInstance::Singleton()->minFollowSummonerDistance) {
    FollowSummoner();
  } else {
    randomedWanderElapsed_ += deltaTime;
    if (randomedWanderElapsed_ < randomedWanderDelay_) return;
    randomedWanderElapsed_ = 0;
    RandomWanderDestination();
  }
  startedAggressive_ = !summoner || IsAggressiveWhileSummonerIdle();
}

// ---------------------------------------------------------------- going about

bool MonsterActivityComponent::MayMoveAgain() {
  const double now = Clock().unscaledTime;
  if (now - lastSetDestinationTime_ <= SET_DESTINATION_DELAY) return false;
  lastSetDestinationTime_ = now;
  return true;
}

// Also a low one, as a crate, and a slit between two of them, unless it strikes from this distance over it.
static bool IsWallBefore(const BaseMonsterCharacterEntity& monster, const BaseGameEntity& target, float distance) {
  constexpr float CHEST = 1, KNEE = 0.6f, LEG = 0.3f;  // metres
  const Vector3 up = IsFlatWorld() ? Vector3() : Vector3::Up();
  const Vector3 here = monster.MovementTransform().Position(), enemy = target.transform->Position();
  const Vector3 place = enemy + (here - enemy).Normalized() * distance;
  const GameObject* own = target.Carrier().gameObject;
  return IsWallBetween(here + up * CHEST, enemy + up * CHEST, {target.gameObject, own}) ||
         IsWallBetween(here + up * KNEE, place + up * KNEE, {target.gameObject, own}, LEG);
}

// The point at this distance before the enemy, or beside it when another monster stands there: monsters are longer than
// their colliders, and would stand in each other. Not beyond a wall or a fence: it would run all around that.
static Vector3 PlaceBefore(const BaseMonsterCharacterEntity& monster, const Vector3& enemy, float distance) {
  constexpr float ROOM = 0.8f;  // metres
  const Vector3 here = monster.MovementTransform().Position(), ahead = (here - enemy).Normalized() * distance;
  const Vector3 axis = IsFlatWorld() ? Vector3::Forward() : Vector3::Up();
  const Vector3 knee = IsFlatWorld() ? Vector3() : Vector3::Up() * 0.5f;
  const auto isFree = [&](const Vector3& place) {
    return std::ranges::none_of(monster.FindPhysicFunctions().FindGameEntitiesInDistance<BaseMonsterCharacterEntity>(
                                    place, ROOM, GameInstance::Singleton()->characterLayer.Mask()),
                                [&](const auto* other) { return other != &monster && !other->IsDead(); });
  };
  if (distance <= 0 || isFree(enemy + ahead)) return enemy + ahead;
  for (const float degrees : {45, -45, 90, -90}) {
    const Vector3 beside = enemy + Quaternion::AngleAxis(degrees, axis) * ahead;
    if (isFree(beside) && !IsWallBetween(here + knee, beside + knee)) return beside;
  }
  return enemy + ahead;
}

void MonsterActivityComponent::SetDestination(const Vector3& destination, float distance) {
  if (!MayMoveAgain()) return;
  // The point before an enemy behind a wall may be at this side of it, and there it would stand for ever.
  if (const BaseGameEntity* enemy = Entity()->GetTargetEntity(); enemy && IsWallBefore(*Entity(), *enemy, distance))
    distance = 0;
  Entity()->SetExtraMovementState(ExtraMovementState::None);
  Entity()->PointClickMovement(PlaceBefore(*Entity(), destination, distance - Entity()->StoppingDistance()));
}
void MonsterActivityComponent::SetWanderDestination(const Vector3& destination) {
  if (!MayMoveAgain()) return;
  Entity()->SetExtraMovementState(ExtraMovementState::IsWalking);
  Entity()->PointClickMovement(destination);
}

Vector3 MonsterActivityComponent::HomePosition() const {
  if (BaseCharacterEntity* summoner = Entity()->Summoner())
    return GameInstance::Singleton()->gameplayRule->GetSummonPosition(*summoner);
  const Vector2 offset = engine::App::Current().random.InsideUnitCircle() * randomWanderDistance;
  return Entity()->SpawnPosition() + AlongGround(offset.x, offset.y);
}
void MonsterActivityComponent::RandomWanderDestination() {
  Entity()->SetTargetEntity(nullptr);
  SetWanderDestination(HomePosition());
  randomedWanderDelay_ = engine::App::Current().random.Range(randomWanderDelayMin, randomWanderDelayMax);
}
void MonsterActivityComponent::FollowSummoner() {
  Entity()->SetTargetEntity(nullptr);
  SetDestination(HomePosition(), 0);
}

// ---------------------------------------------------------------- enemies

bool MonsterActivityComponent::IsAggressiveWhileSummonerIdle() const {
  const MonsterCharacteristic characteristic = Entity()->Characteristic();
  return (isAggressiveWhileSummonerIdle || characteristic == MonsterCharacteristic::Aggressive) &&
         characteristic != MonsterCharacteristic::NoHarm;
}

bool MonsterActivityComponent::CanAttack(const DamageableEntity& target) const {
  return &target != Entity() && !target.IsHideOrDead() && target.CanReceiveDamageFrom(Entity()->GetInfo());
}

// Whether it is near its home. Only there it attacks by itself. Elsewhere it only strikes back: a player may have led
// it among beginners.
bool MonsterActivityComponent::IsAtHome() const {
  constexpr float AROUND = 3;  // metres, besides as far as it wanders
  return Entity()->IsSummoned() ||
         Distance(Entity()->transform->Position(), Entity()->SpawnPosition()) <= randomWanderDistance + AROUND;
}

void MonsterActivityComponent::LookForEnemy(float deltaTime) {
  if (!startedAggressive_ || !IsAtHome()) return;
  aggressiveElapsed_ += deltaTime;
  if (aggressiveElapsed_ < findEnemyDelay) return;
  aggressiveElapsed_ = 0;
  startedAggressive_ = !FindEnemy();
}

bool MonsterActivityComponent::FindEnemy() {
  BaseMonsterCharacterEntity& monster = *Entity();
  const bool isSummoned = monster.IsSummoned();
  if (monster.Characteristic() != MonsterCharacteristic::Aggressive && !isSummoned) return false;
  const auto* current = monster.TryGetTargetEntity<DamageableEntity>();
  if (current && CanAttack(*current)) return false;

  const float range = CharacterDatabase()->visualRange;
  for (BaseCharacterEntity* enemy :
       monster.FindAliveCharacters(range, false, true, isSummoned && IsAggressiveWhileSummonerIdle()))
    if (CanAttack(*enemy)) return monster.SetAttackTarget(enemy), true;
  if (!isAttackBuilding) return false;
  std::vector<DamageableEntity*> buildings =
      monster.FindDamageableEntities(range, GameInstance::Singleton()->buildingLayer.Mask(), true);
  // The nearest first: no way leads to a wall behind another one.
  std::ranges::sort(buildings, {}, [&](const DamageableEntity* each) {
    return Distance(each->transform->Position(), monster.transform->Position());
  });
  for (DamageableEntity* found : buildings)
    if (const auto* building = engine::Cast<BuildingEntity>(found);
        building && CanAttack(*found) && !building->BelongsToPartyOf(monster.GetInfo()))
      return monster.SetAttackTarget(found), true;
  return false;
}

// ---------------------------------------------------------------- a fight

// Skills that are no blows may be thrown over a wall.
bool MonsterActivityComponent::IsShotBarred(const DamageableEntity& target) const {
  constexpr float RADIUS = 0.2f;  // metres
  const BaseMonsterCharacterEntity& monster = *Entity();
  const auto* skill = engine::Cast<Skill>(queueSkill_);
  if (queueSkill_ && !(skill && skill->IsAttack())) return false;
  const DamageInfo& next =
      skill ? skill->GetDamageInfo(monster, isLeftHandAttacking_) : monster.characterDatabase->damageInfo;
  return (!skill || next.damageType == DamageType::Melee) &&
         IsAttackBarred(monster, GetDamageTransform().Position(), target, next.damageType, RADIUS);
}

// The middle of a building that has no other place for it: shots at its foot would end in the ground before it.
static Vector3 PlaceToAimAt(const DamageableEntity& target) {
  const Vector3 aimed = target.OpponentAimTransform().transform.Position();
  const bool isFoot = target.isStaticHitBoxes && aimed == target.transform->Position();
  const auto* body = isFoot ? target.gameObject->GetComponentInChildren<engine::Collider>() : nullptr;
  return body ? body->WorldBounds().center : aimed;
}

bool MonsterActivityComponent::UpdateAttackEnemy(float deltaTime) {
  BaseMonsterCharacterEntity& monster = *Entity();
  const auto* target = monster.TryGetTargetEntity<DamageableEntity>();
  if (!target || monster.Characteristic() == MonsterCharacteristic::NoHarm) return ClearActionState(), false;
  if (!CanAttack(*target)) {
    monster.SetTargetEntity(nullptr);
    // In a chase, the last order is mostly too recent for another one. So it stays for some seconds: for other players
    // that fight it, and for an enemy that leaves the safe area again.
    if (!IsAtHome()) FollowSummoner();
    return ClearActionState(), false;
  }
  if (!alreadySetActionState_ && !monster.IsPlayingActionAnimation()) return ChooseAction(), true;

  const Vector3 targetPosition = target->transform->Position();
  const float distance = StrikeDistance(*target, GetAttackDistance());
  if (!OverlappedEntity(*target, GetDamageTransform().Position(), targetPosition, distance))
    return Chase(targetPosition, distance, deltaTime), true;
  // It goes on until its shot is free.
  if (!monster.IsPlayingActionAnimation() && IsShotBarred(*target)) return Chase(targetPosition, 0, deltaTime), true;
  startedFollowEnemy_ = false;
  SetWanderDestination(monster.MovementTransform().Position());  // here it stays
  TurnTo(targetPosition);
  // At the very point: a skill may leave the monster elsewhere than its blows.
  monster.aimPosition = AimPosition::CreatePosition(PlaceToAimAt(*target));
  if (!monster.IsPlayingActionAnimation()) Act();
  return true;
}

static bool IsCoolingDown(const BaseMonsterCharacterEntity& monster, const BaseSkill& skill) {
  return CharacterDataExtension::IndexOfSkillUsage(monster, skill.DataId(), SkillUsageType::Skill) >= 0;
}

void MonsterActivityComponent::ChooseAction() {
  UITextKeys refusal = UITextKeys::NONE;
  if (!CharacterDatabase()->RandomSkill(*Entity(), queueSkill_, queueSkillLevel_) ||
      IsCoolingDown(*Entity(), *queueSkill_) || !queueSkill_->CanUse(*Entity(), queueSkillLevel_, false, 0, refusal)) {
    queueSkill_ = nullptr;
    queueSkillLevel_ = 0;
  }
  alreadySetActionState_ = true;
  isLeftHandAttacking_ = !isLeftHandAttacking_;
}
void MonsterActivityComponent::ClearActionState() {
  queueSkill_ = nullptr;
  alreadySetActionState_ = isLeftHandAttacking_ = false;
}

void MonsterActivityComponent::Chase(const Vector3& targetPosition, float distance, float deltaTime) {
  if (!std::exchange(startedFollowEnemy_, true)) startFollowEnemyElapsed_ = 0;
  // Its reach is measured from the point before it where it strikes: it turns to an enemy that is near enough, but
  // behind it.
  if (Distance(Entity()->MovementTransform().Position(), targetPosition) <= distance) TurnTo(targetPosition);
  else SetDestination(targetPosition, distance);
  if (Entity()->IsSummoned()) return;
  startFollowEnemyElapsed_ += deltaTime;
  if (startFollowEnemyElapsed_ < followTargetDuration) return;
  lastSetDestinationTime_ = -1;  // or else it would still run to where it was going just now
  RandomWanderDestination();
}

void MonsterActivityComponent::TurnTo(const Vector3& targetPosition) {
  const Vector3 way = (targetPosition - Entity()->MovementTransform().Position()).Normalized();
  if (way == Vector3()) return;
  const Quaternion facing = Quaternion::LookRotation(way);
  if (IsFlatWorld()) return Entity()->SetLookRotation(facing);
  Entity()->SetLookRotation(RotateTowards(Entity()->GetLookRotation(), Quaternion::Euler(0, facing.EulerAngles().y, 0),
                                          turnToEnemySpeed * Clock().deltaTime));
}

void MonsterActivityComponent::Act() {
  BaseMonsterCharacterEntity& monster = *Entity();
  if (queueSkill_ && !IsCoolingDown(monster, *queueSkill_))
    monster.UseSkill(queueSkill_->DataId(), false, 0, monster.aimPosition);
  else monster.Attack(false);
  ClearActionState();
}

float MonsterActivityComponent::GetAttackDistance() const {
  if (queueSkill_ && queueSkill_->IsAttack())
    return queueSkill_->GetCastDistance(*Entity(), queueSkillLevel_, isLeftHandAttacking_);
  return Entity()->GetAttackDistance(isLeftHandAttacking_);
}
engine::Transform& MonsterActivityComponent::GetDamageTransform() const {
  if (queueSkill_) return queueSkill_->GetApplyTransform(*Entity(), isLeftHandAttacking_);
  bool isLeftHand = isLeftHandAttacking_;
  return CharacterDataExtension::GetWeaponDamageInfo(*Entity(), isLeftHand).GetDamageTransform(*Entity(), isLeftHand);
}

bool MonsterActivityComponent::OverlappedEntity(const BaseGameEntity& entity, const Vector3& measuringPosition,
                                                const Vector3& targetPosition, float distance) const {
  const IVehicleEntity* ridden = entity.PassengingVehicleEntity();
  PhysicFunctions& functions = Entity()->FindPhysicFunctions();
  return Distance(measuringPosition, targetPosition) <= distance ||
         functions.IsGameEntityInDistance(entity, measuringPosition, distance, false) ||
         (ridden && functions.IsGameEntityInDistance(*ridden->Entity(), measuringPosition, distance, false));
}

}  // namespace Kalvora
