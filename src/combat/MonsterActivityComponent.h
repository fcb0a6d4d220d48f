// Monster AI, on the server: it wanders around its home, looks for enemies when it is aggressive, chases them for a
// while, and attacks or uses a skill within reach. A summoned one follows its summoner and defends it. It sleeps while
// no player sees the monster.
#pragma once

#include "combat/BaseMonsterCharacterEntity.h"

namespace Kalvora {

class BaseMonsterActivityComponent
    : public Described<BaseMonsterActivityComponent, BaseGameEntityComponent<BaseMonsterCharacterEntity>> {
 public:
  MonsterCharacter* CharacterDatabase() const { return Entity()->characterDatabase; }
};

class MonsterActivityComponent : public Described<MonsterActivityComponent, BaseMonsterActivityComponent> {
 public:
  static void Describe(ClassBuilder<MonsterActivityComponent>& activity);

  // ---- set by the designer; times in seconds
  float randomWanderDelayMin = 2, randomWanderDelayMax = 5;  // pause between two walks
  float randomWanderDistance = 2;                            // from where it lives
  float findEnemyDelay = 1;                                  // between two looks around
  float followTargetDuration = 5;                            // until it gives up a chase, unless it is summoned
  float turnToEnemySpeed = 800;                              // degrees a second
  bool isAttackBuilding = false;
  bool isAggressiveWhileSummonerIdle = false;

  void EntityUpdate() override;
  bool IsAggressiveWhileSummonerIdle() const;
  float GetAttackDistance() const;  // of what it is going to do
  engine::Transform& GetDamageTransform() const;

 protected:
  virtual void RandomWanderDestination();
  virtual void FollowSummoner();
  virtual bool FindEnemy();  // whether there is a new target
  virtual void ClearActionState();
  // Large ones are reached before their middle is.
  virtual bool OverlappedEntity(const BaseGameEntity& entity, const Vector3& measuringPosition,
                                const Vector3& targetPosition, float distance) const;

 private:
  static constexpr double SET_DESTINATION_DELAY = 0.1;  // least seconds between two orders to move
  bool MayMoveAgain();
  void SetDestination(const Vector3& destination, float distance);  // up to that distance from it
  void SetWanderDestination(const Vector3& destination);
  Vector3 HomePosition() const;
  void WanderOrFollow(float deltaTime);
  bool UpdateAttackEnemy(float deltaTime);  // true while a target keeps it busy
  void ChooseAction();
  void Chase(const Vector3& targetPosition, float distance, float deltaTime);
  void TurnTo(const Vector3& targetPosition);
  void Act();
  bool IsAtHome() const;
  void LookForEnemy(float deltaTime);
  bool CanAttack(const DamageableEntity& target) const;
  bool IsShotBarred(const DamageableEntity& target) const;

  bool startedAggressive_ = false;  // it looks for enemies
  float aggressiveElapsed_ = 0;     // since its last look
  float randomedWanderElapsed_ = 0, randomedWanderDelay_ = 0;
  bool startedFollowEnemy_ = false;
  float startFollowEnemyElapsed_ = 0;
  BaseSkill* queueSkill_ = nullptr;  // what it does next; none: a blow
  int16_t queueSkillLevel_ = 0;
  bool alreadySetActionState_ = false;
  bool isLeftHandAttacking_ = false;
  double lastSetDestinationTime_ = -1;  // on the unscaled clock
  bool previousIsInSafeArea_ = false;
};

// The same in a 2D game.
class MonsterActivityComponent2D : public Described<MonsterActivityComponent2D, MonsterActivityComponent> {};

}  // namespace Kalvora
