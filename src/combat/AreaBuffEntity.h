// Applies a buff to all targets in its area, again and again for a while. Each program that plays the skill has one of
// its own to show; the server's alone changes buffs.
#pragma once

#include "core/EntityInfo.h"
#include "core/FxCollection.h"
#include "entities/AreaOccupants.h"

namespace Kalvora {

class BaseBuffEntity : public Described<BaseBuffEntity, PooledFx> {
 public:
  static void Describe(ClassBuilder<BaseBuffEntity>& entity);
  bool applyBuffToEveryone = false;  // not only to friends

  virtual void ApplyBuffTo(BaseCharacterEntity* target);

  void Awake() override;

 protected:
  void Setup(const BaseCharacterEntity& buffApplier, BaseSkill* skill, int16_t skillLevel);

  EntityInfo buffApplier;  // may be gone before this entity
  BaseSkill* skill = nullptr;
  int16_t skillLevel = 0;
};

// An area that applies a buff, again and again, to characters in it.
class AreaBuffEntity : public Described<AreaBuffEntity, BaseBuffEntity> {
 public:
  static void Describe(ClassBuilder<AreaBuffEntity>& entity);
  Event<> onDestroy;

  virtual void Setup(BaseCharacterEntity& buffApplier, BaseSkill* skill, int16_t skillLevel, float areaDuration,
                     float applyDuration);
  void OnPushBack() override;

  void FixedUpdate() override;
  void OnTriggerStay(engine::Collider& other) override;
  void Update() override;

 private:
  AreaOccupants<BaseCharacterEntity> occupants_;
};

}  // namespace Kalvora
