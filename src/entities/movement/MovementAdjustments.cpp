#include "entities/movement/MovementAdjustments.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<MovementColliderAdjustment, MovementTransformAdjustment> registered;

void ColliderSettings::Describe(ClassBuilder<ColliderSettings>& settings) {
  settings.Fields<&ColliderSettings::center, &ColliderSettings::radius, &ColliderSettings::height,
                  &ColliderSettings::direction>();
}
void TransformSettings::Describe(ClassBuilder<TransformSettings>& settings) {
  settings.Fields<&TransformSettings::localPosition>();
}

// ---------------------------------------------------------------- its size

void MovementColliderAdjustment::EntityStart() {
  mover_ = gameObject->GetComponent<engine::CapsuleMover>();
  capsuleCollider_ = gameObject->GetComponent<engine::CapsuleCollider>();
}
void MovementColliderAdjustment::EntityLateUpdate() {
  if (!mover_ && !capsuleCollider_) return;
  const Settings& fitting = Fitting();
  if (std::exchange(applied_, &fitting) != &fitting) Apply(fitting);
}
void MovementColliderAdjustment::Apply(const Settings& settings) {
  if (settings.radius <= 0) return;
  if (mover_) return mover_->SetSize(settings.radius, settings.height, settings.center);
  if (!capsuleCollider_) return;
  capsuleCollider_->SetCenter(settings.center);
  capsuleCollider_->SetRadius(settings.radius);
  capsuleCollider_->SetHeight(settings.height);
  capsuleCollider_->SetDirection(settings.direction);
}

// ---------------------------------------------------------------- what hangs on it

void MovementTransformAdjustment::Describe(ClassBuilder<MovementTransformAdjustment>& adjustment) {
  DescribeSettings(adjustment);
  adjustment.Fields<&MovementTransformAdjustment::targetTransform, &MovementTransformAdjustment::translateSpeed>();
}
void MovementTransformAdjustment::EntityUpdate() {
  if (!targetTransform) return;
  engine::Transform& target = targetTransform->transform;
  target.SetLocalPosition(
      MoveTowards(target.LocalPosition(), targetPosition_, translateSpeed * engine::App::Current().time.deltaTime));
}

}  // namespace Kalvora
