// An area that damages everything in it, again and again.
#pragma once

#include "entities/AreaOccupants.h"
#include "entities/BaseDamageEntity.h"

namespace Kalvora {

class AreaDamageEntity : public Described<AreaDamageEntity, BaseDamageEntity> {
 public:
  static void Describe(ClassBuilder<AreaDamageEntity>& entity);
  bool canApplyDamageToUser = false;  // and to friends
  Event<> onDestroy;

  virtual void Setup(const EntityInfo& instigator, const CharacterItemPtr& weapon, const DamageMap& damageAmounts,
                     BaseSkill* skill, int16_t skillLevel, float areaDuration, float applyDuration);
  void ApplyDamageTo(DamageableHitBox* target) override;
  void OnPushBack() override;

  void FixedUpdate() override;
  void OnTriggerStay(engine::Collider& other) override;
  void Update() override;

 private:
  AreaOccupants<DamageableHitBox> occupants_;
};

}  // namespace Kalvora
