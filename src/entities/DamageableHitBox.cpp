#include "entities/DamageableHitBox.h"

#include "core/IUnHittable.h"
#include "core/PhysicUtils.h"
#include "core/Ranges.h"
#include "engine/physics/Collider.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<DamageableHitBox, CharacterHitBox, UnHittable> registered;

void DamageableHitBox::Describe(ClassBuilder<DamageableHitBox>& hitBox) {
  hitBox.Fields<&DamageableHitBox::damageRate>();
}

void DamageableHitBox::Awake() {
  owner_ = gameObject->GetComponentInParent<class DamageableEntity>(true);
  // With a body of its own, areas notice it wherever its owner carries it.
  const std::vector<engine::Collider*> colliders = gameObject->GetComponents<engine::Collider>();
  if (!colliders.empty()) PhysicUtils::MakeCarriedBody(*colliders[0]);
  if (colliders.size() == 1 && gameObject->Children().empty()) onlyCollider_ = colliders[0];
}

DamageableHitBox* DamageableHitBox::Find(const GameObject& object) {
  auto* hitBox = object.GetComponent<DamageableHitBox>();
  return hitBox && hitBox->owner_ && !object.GetComponent<IUnHittable>() ? hitBox : nullptr;
}

void DamageableHitBox::Setup(int32_t index) {
  if (!owner_) owner_ = gameObject->GetComponentInParent<class DamageableEntity>(true);  // it has come later
  gameObject->tag = owner_->gameObject->tag;
  gameObject->layer = owner_->gameObject->layer;
  index_ = index;
}

void DamageableHitBox::ReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator,
                                     const DamageMap& damageAmounts, const HitWith& with, int32_t randomSeed) {
  if (owner_->IsServer() && !owner_->IsDead() && CanReceiveDamageFrom(instigator))
    ReceiveDamageWithoutConditionCheck(fromPosition, instigator, damageAmounts, with, randomSeed);
}
void DamageableHitBox::ReceiveDamageWithoutConditionCheck(const Vector3& fromPosition, const EntityInfo& instigator,
                                                          const DamageMap& damageAmounts, const HitWith& with,
                                                          int32_t randomSeed) {
  DamageMap here = damageAmounts;  // one hit may touch several boxes with the same amounts
  for (auto& [element, amount] : here) amount = amount * damageRate;
  owner_->ApplyDamage(fromPosition, instigator, here, with, randomSeed);
}

// ---------------------------------------------------------------- where it was

void DamageableHitBox::AddTransformHistory(int64_t time) {
  const ILagCompensationManager* lag = BaseGameNetworkManager::LagCompensationManager();
  if (lag && !histories_.empty() && static_cast<int32_t>(histories_.size()) >= lag->MaxHistorySize())
    histories_.erase(histories_.begin());
  histories_.push_back({time, transform->Position(), transform->Rotation()});
}

// Its collider may have turned about its place meanwhile. What else it carries may be anywhere, and 2D games know no
// depth.
engine::Bounds DamageableHitBox::HistoryBounds() const {
  constexpr float ANYWHERE = 1e9f;
  if (!onlyCollider_) return {{}, Vector3::One() * ANYWHERE};
  Vector3 min = histories_.back().position, max = min;
  for (const TransformHistory& each : histories_)
    for (size_t i = 0; i < 3; ++i) {
      min[i] = std::min(min[i], each.position[i]);
      max[i] = std::max(max[i], each.position[i]);
    }
  engine::Bounds all = engine::Bounds::FromMinMax(min, max);
  const engine::Bounds shape = onlyCollider_->WorldBounds();
  all.size += Vector3::One() * (2 * (Distance(shape.center, transform->Position()) + shape.Extents().Magnitude()));
  if (onlyCollider_->Is2D()) all.size.z = ANYWHERE;
  return all;
}

void DamageableHitBox::RememberPresent() {
  if (!present_)
    present_ = {transform->LocalPosition(), transform->Position(), transform->LocalRotation(), transform->Rotation()};
}

void DamageableHitBox::Rewind(int64_t currentTime, int64_t rewindTime) {
  if (histories_.empty()) return;  // just made: it has only been here
  RememberPresent();
  const TransformHistory now{currentTime, present_->position, present_->rotation};
  // Looks between the two snapshots around that time, or between the last one and now. When the time is older than all
  // snapshots, the last one counts.
  const TransformHistory *before = &histories_.back(), *after = &now;
  size_t i = histories_.size() - 1;  // most ask for a moment ago
  while (i > 0 && rewindTime <= histories_[i].time) --i;
  if (i + 1 < histories_.size() && rewindTime >= histories_[i].time)
    before = &histories_[i], after = &histories_[i + 1];
  const int64_t span = after->time - before->time;
  const float t =
      span > 0 ? std::clamp(static_cast<float>(rewindTime - before->time) / static_cast<float>(span), 0.0f, 1.0f) : 0;
  const Vector3 position = Lerp(before->position, after->position, t);
  const Quaternion rotation =
      before->rotation == after->rotation ? after->rotation : Slerp(before->rotation, after->rotation, t);
  if (position != transform->Position() || rotation != transform->Rotation()) transform->SetPose(position, rotation);
}

// Exactly to where it was: it may be the entity itself that carries the hit box and walks about.
void DamageableHitBox::Restore() {
  if (!present_) return;
  if (present_->localPosition != transform->LocalPosition()) transform->SetLocalPosition(present_->localPosition);
  if (present_->localRotation != transform->LocalRotation()) transform->SetLocalRotation(present_->localRotation);
  present_.reset();
}

Vector3 DamageableHitBox::RewoundBy() const {
  return present_ ? transform->Position() - present_->position : Vector3();
}

void AttackerView::Look(const BlowReach& reach, const std::function<void()>& look) const {
  ILagCompensationManager* lag = msAgo > 0 ? BaseGameNetworkManager::LagCompensationManager() : nullptr;
  const int64_t now = lag ? BaseGameNetworkManager::Singleton()->ServerTimestamp() : 0;
  if (!lag || !lag->SimulateHitBoxes(client, now - msAgo, look, reach)) look();
}

}  // namespace Kalvora
