#include "entities/MissileDamageEntity.h"

#include <array>

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "core/PhysicUtils.h"
#include "engine/object/App.h"
#include "engine/physics/RigidBody.h"
#include "entities/DamageInfoExtensions.h"
#include "entities/PhysicFunctions.h"

namespace Kalvora {

static const engine::Register<MissileDamageEntity> registered;

void MissileDamageEntity::Setup(const EntityInfo& who, const CharacterItemPtr& weapon, const DamageMap& amounts,
                                BaseSkill* skill, int16_t skillLevel, float distance, float speed,
                                IDamageableEntity* target) {
  BaseDamageEntity::Setup(who, weapon, amounts, skill, skillLevel);
  Begin();
  missileSpeed = speed;
  lockingTarget = target ? target->Identity().ObjectId() : 0;
  launchTime = Now();
  missileDuration = distance / speed + 0.1f;  // without speed it lies in wait for ever
  previousPosition_ = transform->Position();
  isJustLaunched_ = true;
  if (distance > 0 || speed > 0) return;
  Explode();
  End();
}

void MissileDamageEntity::FixedUpdate() {
  if (body) body->velocity = destroying ? Vector3() : Forward() * missileSpeed;
}

void MissileDamageEntity::Update() {
  if (destroying) return;
  if (Now() - launchTime >= static_cast<double>(missileDuration)) {
    Explode();
    return End();
  }
  Sweep();
  previousPosition_ = transform->Position();
  isJustLaunched_ = false;
}

// Contacts are told where it is after each step, and tell of the present alone. A fast one skips what lies in between,
// so it looks back along its way; and at first at where it began, since rays don't meet what they begin in. All as its
// attacker sees it.
void MissileDamageEntity::Sweep() {
  constexpr int32_t LAYERS = ~(1 << engine::Layers::IGNORE_RAYCAST);  // it is there itself
  const Vector3 from = previousPosition_, to = transform->Position();
  const auto* collider = view.msAgo > 0 ? gameObject->GetComponent<engine::Collider>() : nullptr;
  const float radius = collider ? collider->WorldBounds().Extents().x : 0;
  std::array<engine::PhysicsHit, 32> atStart, onWay;
  size_t starts = 0, passes = 0;
  std::vector<Ref<engine::Collider>> touched;
  view.Look({from, to, radius}, [&] {
    if (isJustLaunched_)
      starts = IsFlatWorld() ? PhysicUtils::SortedLinecastNonAlloc2D(from, from, atStart, LAYERS)
                             : engine::Physics3D().LinecastAll(from, from, atStart, {{LAYERS}});
    if (from != to)
      passes = IsFlatWorld() ? PhysicUtils::SortedRaycastNonAlloc2D(from, to - from, onWay, Distance(from, to), LAYERS)
                             : PhysicUtils::SortedRaycastNonAlloc3D(from, to - from, onWay, Distance(from, to), LAYERS);
    if (!collider) return;
    const auto found = engine::App::Current().Shared<PhysicFunctions>().OverlapObjects(to, radius, -1);
    touched.assign(found.begin(), found.end());
  });
  const auto strike = [&](std::span<const engine::PhysicsHit> hits) {
    for (size_t i = 0; i < hits.size() && !destroying; ++i) {
      if (!hits[i].Object()) continue;
      transform->SetPosition(from + (to - from).Normalized() * hits[i].distance);  // that is where it bursts
      TriggerEnter(*hits[i].Object());
    }
    if (!hits.empty() && !destroying) transform->SetPosition(to);
  };
  strike(std::span(atStart).first(starts));
  strike(std::span(onWay).first(passes));
  for (const Ref<engine::Collider>& each : touched)
    if (each && DamageableHitBox::Find(*each->gameObject)) TriggerEnter(*each->gameObject);
}

void MissileDamageEntity::OnTriggerEnter(engine::Collider& other) {
  const GameObject& met = *other.gameObject;
  if (destroying || DamageInfoExtensions::IsPassable(met) || (view.msAgo > 0 && DamageableHitBox::Find(met))) return;
  Sweep();  // it may have passed somebody before this wall, or a wall before this target
  TriggerEnter(met);
}

void MissileDamageEntity::TriggerEnter(const GameObject& other) {
  if (destroying || other.IsChildOf(*gameObject) || DamageInfoExtensions::IsPassable(other)) return;
  const auto* attacker = instigator.TryGetEntity<BaseGameEntity>();
  if (attacker && DamageInfoExtensions::IsRiddenBy(other, *attacker)) return;
  const GameInstance& game = *GameInstance::Singleton();
  DamageableHitBox* target = nullptr;
  const bool isTarget = FindTargetHitBox(other, target);
  if (!isTarget && (game.IsDamageableLayer(other.layer) || game.ignoreRaycastLayersValues.contains(other.layer)))
    return;
  if (explodeDistance > 0) Explode();
  else if (isTarget) ApplyDamageTo(target);
  End();
}

bool MissileDamageEntity::FindTargetHitBox(const GameObject& other, DamageableHitBox*& target) const {
  return ExplosiveDamageEntity::FindTargetHitBox(other, target) &&
         (lockingTarget || target->Identity().ObjectId() != instigator.objectId);
}

void MissileDamageEntity::Explode() {
  if (explodeDistance > 0) ExplosiveDamageEntity::Explode();
}

}  // namespace Kalvora
