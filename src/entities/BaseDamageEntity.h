// What carries a hit that takes its time: missiles, thrown things, areas. Each program that plays an attack has one of
// its own, from a pool, to show; the server's alone hurts.
#pragma once

#include "character/BaseGameplayRule.h"
#include "core/FxCollection.h"
#include "entities/DamageableHitBox.h"

namespace engine {
class BaseRigidBody;
}

namespace Kalvora {

class BaseDamageEntity : public Described<BaseDamageEntity, PooledFx> {
 public:
  static bool IsServer();  // this program: the entity itself isn't networked
  static bool IsClient();
  virtual void ApplyDamageTo(DamageableHitBox* target);  // the only way it hurts

  void Awake() override;

 protected:
  void Setup(const EntityInfo& instigator, const CharacterItemPtr& weapon, const DamageMap& damageAmounts,
             BaseSkill* skill, int16_t skillLevel);
  static int32_t DrawSeed();
  static double Now();      // on the unscaled clock
  Vector3 Forward() const;  // the way it flies: in 2D games it stands on its head

  EntityInfo instigator;
  HitWith with;
  DamageMap damageAmounts;
};

// One that ends with a bang, if it has a radius for it, and then stays for a moment until its effects have faded.
class ExplosiveDamageEntity : public Described<ExplosiveDamageEntity, BaseDamageEntity> {
 public:
  static void Describe(ClassBuilder<ExplosiveDamageEntity>& entity);
  float destroyDelay = 0;  // seconds that it stays
  Event<> onExploded, onDestroy;
  float explodeDistance = 0;

  AttackerView view;           // of a missile, set before Setup: it strikes what its attacker sees it strike
  uint32_t lockingTarget = 0;  // object id of the only entity that it hurts, even when that has gone; 0: it hurts any

  void OnPushBack() override;
  void Awake() override;

 protected:
  void Begin();  // a pooled one has ended before
  void End();    // it touches nothing any more
  virtual bool FindTargetHitBox(const GameObject& other, DamageableHitBox*& target) const;
  virtual void Explode();
  virtual void ExplodeApplyDamage();

  engine::BaseRigidBody* body = nullptr;  // without one it stays where it is
  bool isExploded = false;
  bool destroying = false;
};

}  // namespace Kalvora
