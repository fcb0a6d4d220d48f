// Reshape an entity by how it carries itself: one that crouches, crawls or swims is smaller, and its eyes are lower.
#pragma once

#include "engine/physics/CapsuleMover.h"
#include "entities/BaseGameEntity.h"

namespace Kalvora {

// One setting for each way to carry oneself.
template <class Self, class Settings>
class MovementAdjustment : public Described<Self, BaseGameEntityComponent<BaseGameEntity>> {
 public:
  static void DescribeSettings(ClassBuilder<Self>& adjustment) {
    adjustment
        .template Fields<&Self::standSettings, &Self::crouchSettings, &Self::crawlSettings, &Self::swimSettings>();
  }
  Settings standSettings, crouchSettings, crawlSettings, swimSettings;

 protected:
  const Settings& Fitting() const {
    if (Has(this->Entity()->MovementState(), MovementState::IsUnderWater)) return swimSettings;
    const ExtraMovementState extra = this->Entity()->ExtraMovementState();
    return extra == ExtraMovementState::IsCrawling    ? crawlSettings
           : extra == ExtraMovementState::IsCrouching ? crouchSettings
                                                      : standSettings;
  }
};

struct ColliderSettings {
  Vector3 center;
  float radius = 0, height = 0;
  engine::CapsuleDirection direction = engine::CapsuleDirection::X;  // only of a collider without a mover
  static void Describe(ClassBuilder<ColliderSettings>& settings);
};

class MovementColliderAdjustment : public MovementAdjustment<MovementColliderAdjustment, ColliderSettings> {
 public:
  using Settings = ColliderSettings;
  using Direction = engine::CapsuleDirection;
  static void Describe(ClassBuilder<MovementColliderAdjustment>& adjustment) { DescribeSettings(adjustment); }
  void Apply(const Settings& settings);  // one that has no size changes nothing
  void EntityStart() override;
  void EntityLateUpdate() override;

 private:
  Ref<engine::CapsuleMover> mover_;
  Ref<engine::CapsuleCollider> capsuleCollider_;
  const Settings* applied_ = &standSettings;
};

struct TransformSettings {
  Vector3 localPosition;
  static void Describe(ClassBuilder<TransformSettings>& settings);
};

class MovementTransformAdjustment : public MovementAdjustment<MovementTransformAdjustment, TransformSettings> {
 public:
  using Settings = TransformSettings;
  static void Describe(ClassBuilder<MovementTransformAdjustment>& adjustment);
  Ref<GameObject> targetTransform;
  float translateSpeed = 5;  // metres a second
  void Apply(const Settings& settings) { targetPosition_ = settings.localPosition; }
  void EntityUpdate() override;
  void EntityLateUpdate() override { Apply(Fitting()); }

 private:
  Vector3 targetPosition_;
};

}  // namespace Kalvora
