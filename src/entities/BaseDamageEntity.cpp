#include "entities/BaseDamageEntity.h"

#include <algorithm>

#include "core/GameplayUtils.h"
#include "engine/object/App.h"
#include "engine/physics/RigidBody.h"
#include "entities/PhysicFunctions.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

bool BaseDamageEntity::IsServer() {
  const auto* manager = BaseGameNetworkManager::Singleton();
  return manager && manager->IsServer();
}
bool BaseDamageEntity::IsClient() {
  const auto* manager = BaseGameNetworkManager::Singleton();
  return manager && manager->IsClient();
}
int32_t BaseDamageEntity::DrawSeed() { return engine::App::Current().random.Range(0, 255); }
double BaseDamageEntity::Now() { return engine::App::Current().time.unscaledTime; }
Vector3 BaseDamageEntity::Forward() const { return IsFlatWorld() ? -transform->Up() : transform->Forward(); }

void BaseDamageEntity::Awake() { gameObject->layer = engine::Layers::IGNORE_RAYCAST; }

void BaseDamageEntity::Setup(const EntityInfo& who, const CharacterItemPtr& weapon, const DamageMap& amounts,
                             BaseSkill* skill, int16_t skillLevel) {
  instigator = who;
  with = {weapon, skill, skillLevel};
  damageAmounts = amounts;
}

void BaseDamageEntity::ApplyDamageTo(DamageableHitBox* target) {
  if (IsServer() && target && !target->IsDead() && target->CanReceiveDamageFrom(instigator))
    target->ReceiveDamage(transform->Position(), instigator, damageAmounts, with, DrawSeed());
}

// ---------------------------------------------------------------- with a bang

void ExplosiveDamageEntity::Describe(ClassBuilder<ExplosiveDamageEntity>& entity) {
  entity.Fields<&ExplosiveDamageEntity::destroyDelay, &ExplosiveDamageEntity::onExploded,
                &ExplosiveDamageEntity::onDestroy, &ExplosiveDamageEntity::explodeDistance>();
}

void ExplosiveDamageEntity::Awake() {
  BaseDamageEntity::Awake();
  body = gameObject->GetComponent<engine::BaseRigidBody>();
}

void ExplosiveDamageEntity::Begin() { isExploded = destroying = false; }
void ExplosiveDamageEntity::End() {
  destroying = true;
  PushBack(destroyDelay);
}
void ExplosiveDamageEntity::OnPushBack() {
  if (body) body->velocity = body->angularVelocity = {};
  onDestroy.Raise();
  BaseDamageEntity::OnPushBack();
}

bool ExplosiveDamageEntity::FindTargetHitBox(const GameObject& other, DamageableHitBox*& target) const {
  target = DamageableHitBox::Find(other);
  return target && !target->IsDead() && target->CanReceiveDamageFrom(instigator) &&
         (!lockingTarget || target->Identity().ObjectId() == lockingTarget);
}

void ExplosiveDamageEntity::Explode() {
  if (isExploded) return;
  isExploded = true;
  onExploded.Raise();
  if (IsServer()) ExplodeApplyDamage();
}

// Hurts every hit box around, each once, however many colliders it has. They are gathered first, since what is hurt may
// explode, too.
void ExplosiveDamageEntity::ExplodeApplyDamage() {
  std::vector<Ref<DamageableHitBox>> targets;
  const Vector3 here = transform->Position();
  view.Look({here, here, explodeDistance}, [&] {
    for (const auto& collider :
         engine::App::Current().Shared<PhysicFunctions>().OverlapObjects(here, explodeDistance, -1)) {
      DamageableHitBox* target = nullptr;
      if (FindTargetHitBox(*collider->gameObject, target) &&
          !std::ranges::count(targets, target, &Ref<DamageableHitBox>::Get))
        targets.emplace_back(target);
    }
  });
  for (const Ref<DamageableHitBox>& target : targets) ApplyDamageTo(target);
}

}  // namespace Kalvora
