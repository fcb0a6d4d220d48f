#include "entities/DamageableEntity.h"

#include "core/GameInstance.h"
#include "core/GameplayUtils.h"
#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "entities/DamageableHitBox.h"
#include "entities/EntityModels.h"
#include "gamedata/BaseSkill.h"
#include "gamedata/EquipmentTypes.h"
#include "net/client/ClientGenericActions.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

void DamageableEntity::Describe(ClassBuilder<DamageableEntity>& entity) {
  entity
      .Fields<&DamageableEntity::combatTextTransform, &DamageableEntity::opponentAimTransform,
              &DamageableEntity::isStaticHitBoxes, &DamageableEntity::onNormalDamageHit,
              &DamageableEntity::onCriticalDamageHit, &DamageableEntity::onBlockedDamageHit,
              &DamageableEntity::onDamageMissed>()
      .Receives<&DamageableEntity::AllAppendCombatText>(engine::To::All, engine::From::Server,
                                                        {.delivery = engine::Delivery::Unreliable});
}

// ---------------------------------------------------------------- what can be hit

void DamageableEntity::EntityStart() {
  BaseGameEntity::EntityStart();
  for (DamageableHitBox* hitBox : gameObject->GetComponentsInChildren<DamageableHitBox>(true))
    hitBoxes_.emplace_back(hitBox);
  if (hitBoxes_.empty()) hitBoxes_.emplace_back(&CreateHitBox());
  for (size_t i = 0; i < hitBoxes_.size(); ++i) hitBoxes_[i]->Setup(static_cast<int32_t>(i));
  if (auto* lag = isStaticHitBoxes ? nullptr : BaseGameNetworkManager::LagCompensationManager())
    lag->AddHitBoxes(ObjectId(), hitBoxes_);
}

// Makes one hit box around all colliders, for an entity to which the designer gave none.
DamageableHitBox& DamageableEntity::CreateHitBox() {
  const bool is2D = IsFlatWorld();
  std::optional<engine::Bounds> bounds;
  for (const engine::Collider* collider : gameObject->GetComponents<engine::Collider>()) {
    if (collider->Is2D() != is2D) continue;
    if (bounds) bounds->Encapsulate(collider->UnrotatedBounds());
    else bounds = collider->UnrotatedBounds();
  }
  GameObject& object = engine::CreateObject("_HitBoxes", gameObject);
  object.layer = gameObject->layer;
  object.transform.SetLocalPosition({});
  if (bounds) {
    Vector3 center = bounds->center - transform->Position(), size = bounds->size;
    const Vector3& scale = transform->LossyScale();  // the hit box is scaled as well
    for (size_t axis = 0; axis < 3; ++axis) {
      if (scale[axis] == 0) continue;
      center[axis] /= scale[axis];
      size[axis] /= std::abs(scale[axis]);
    }
    if (is2D) {
      auto& box = object.AddComponent<engine::BoxCollider2D>();
      box.SetCenter({center.x, center.y});
      box.SetSize({size.x, size.y});
      box.SetTrigger(true);
    } else {
      auto& box = object.AddComponent<engine::BoxCollider>();
      box.SetCenter(center);
      box.SetSize(size);
      box.SetTrigger(true);
    }
  }
  return object.AddComponent<DamageableHitBox>();
}

void DamageableEntity::ShowMovement() {
  BaseGameEntity::ShowMovement();
  if (auto* deadly = engine::Cast<IDeadlyModel>(model.Get())) deadly->SetIsDead(IsDead());
}

void DamageableEntity::EntityOnDestroy() {
  BaseGameEntity::EntityOnDestroy();
  if (auto* lag = BaseGameNetworkManager::LagCompensationManager()) lag->RemoveHitBoxes(ObjectId());
}

// ---------------------------------------------------------------- being hit

bool DamageableEntity::CanReceiveDamageFrom(const EntityInfo& instigator) const {
  return !IsImmune() && (instigator.id.empty() || !instigator.isInSafeArea);
}

void DamageableEntity::ApplyDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                   const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed) {
  ReceivingDamage(fromPosition, instigator, damageAmounts, with);
  CombatAmountType combatAmountType = CombatAmountType::Miss;
  int32_t totalDamage = 0;
  ApplyReceiveDamage(fromPosition, instigator, damageAmounts, with, randomSeed, combatAmountType, totalDamage);
  ReceivedDamage(fromPosition, instigator, &damageAmounts, combatAmountType, totalDamage, with);
}

void DamageableEntity::ReceivingDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                       const DamageMap& damageAmounts, const HitWith& with) {
  onReceiveDamage.Raise(fromPosition, instigator.TryGetEntity<IGameEntity>(), damageAmounts, with);
}

// The element whose effects a weapon's hit shows: the first that has some of its own.
static int32_t ElementWithEffects(const DamageMap* damageAmounts) {
  if (damageAmounts)
    for (const auto& [element, amount] : *damageAmounts)
      if (element && element != GameInstance::Singleton()->defaultDamageElement && !element->damageHitEffects.empty())
        return element->DataId();
  return 0;
}

void DamageableEntity::ReceivedDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                      const DamageMap* damageAmounts, CombatAmountType combatAmountType,
                                      int32_t totalDamage, const HitWith& with) {
  if (combatAmountType == CombatAmountType::Miss)
    CallAllAppendCombatText(combatAmountType, DamageSource::None, 0, totalDamage);
  else if (with.skill)
    CallAllAppendCombatText(combatAmountType, DamageSource::Skill, with.skill->DataId(), totalDamage);
  else CallAllAppendCombatText(combatAmountType, DamageSource::Weapon, ElementWithEffects(damageAmounts), totalDamage);
  onReceivedDamage.Raise(fromPosition, instigator.TryGetEntity<IGameEntity>(), combatAmountType, totalDamage, with);
}

void DamageableEntity::AllAppendCombatText(CombatAmountType combatAmountType, DamageSource damageSource, int32_t dataId,
                                           int32_t amount) {
  if (combatAmountType == CombatAmountType::Miss) onDamageMissed.Raise();
  if (combatAmountType == CombatAmountType::NormalDamage) onNormalDamageHit.Raise();
  if (combatAmountType == CombatAmountType::CriticalDamage) onCriticalDamageHit.Raise();
  if (combatAmountType == CombatAmountType::BlockedDamage) onBlockedDamageHit.Raise();
  if (!IsClient()) return;
  ClientGenericActions::OnCombatText().Raise(*this, combatAmountType, amount);

  const bool isHit =
      combatAmountType >= CombatAmountType::NormalDamage && combatAmountType <= CombatAmountType::BlockedDamage;
  if (!isHit || !model) return;
  const std::vector<Ref<GameEffect>>* effects = &GameInstance::Singleton()->defaultDamageHitEffects;
  const auto take = [&](const auto* data) {
    if (data && !data->damageHitEffects.empty()) effects = &data->damageHitEffects;
  };
  if (damageSource == DamageSource::Skill) take(GameInstance::Skills().Get(dataId));
  if (damageSource == DamageSource::Weapon) take(GameInstance::DamageElements().Get(dataId));
  if (auto* hittable = engine::Cast<IHittableModel>(model.Get()); hittable && damageSource != DamageSource::None)
    hittable->PlayHitAnimation();
  model->InstantiateEffect(*effects);
}

// ---------------------------------------------------------------- safe areas

bool DamageableEntity::IsInSafeArea() const {
  // Safe areas tell it in each physics step, so it holds a little longer than one.
  return WasInSafeArea(1.5 * static_cast<double>(engine::App::Current().time.fixedDeltaTime));
}
bool DamageableEntity::WasInSafeArea(double seconds) const {
  return inSafeAreaAt_ >= 0 && engine::App::Current().time.fixedTime - inSafeAreaAt_ < seconds;
}
void DamageableEntity::StandInSafeArea() { inSafeAreaAt_ = engine::App::Current().time.fixedTime; }

DamageableEntity::DamageableEntity() = default;
DamageableEntity::~DamageableEntity() = default;
bool DamageableEntity::CallAllAppendCombatText(CombatAmountType combatAmountType, DamageSource damageSource,
                                               int32_t dataId, int32_t amount) {
  return Call<&DamageableEntity::AllAppendCombatText>(combatAmountType, damageSource, dataId, amount);
}

}  // namespace Kalvora
