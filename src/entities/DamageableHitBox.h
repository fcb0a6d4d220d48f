// What attacks touch of an entity: a trigger on it or below it. Answers everything for its owner, may hurt more than
// another one, and remembers for a second where it was, so that the server can see the world as the attacker saw it.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

// Where a blow can hit: around a point, or along a line. At first everywhere.
struct BlowReach {
  Vector3 from, to;
  float radius = std::numeric_limits<float>::infinity();
};

class DamageableHitBox : public Described<DamageableHitBox, Component>, public virtual IDamageableEntity {
 public:
  static void Describe(ClassBuilder<DamageableHitBox>& hitBox);
  float damageRate = 1;  // 2: a head

  // The hit box on an object; none when it has no owner, or when attacks go through it.
  static DamageableHitBox* Find(const GameObject& object);

  class DamageableEntity* DamageableEntity() const { return owner_; }
  int32_t Index() const { return index_; }  // among its owner's
  virtual void Setup(int32_t index);

  // ---- for its owner
  BaseGameEntity* Entity() const override { return owner_; }
  engine::NetworkObject& Identity() const override { return owner_->Identity(); }
  void PrepareRelatesData() override {}
  EntityInfo GetInfo() const override { return owner_->GetInfo(); }
  bool IsImmune() const override { return owner_->IsImmune(); }
  int32_t CurrentHp() const override { return owner_->CurrentHp(); }
  void SetCurrentHp(int32_t hp) override { owner_->SetCurrentHp(hp); }
  GameObject& OpponentAimTransform() const override { return owner_->OpponentAimTransform(); }
  bool IsInSafeArea() const override { return owner_->IsInSafeArea(); }
  void StandInSafeArea() override { owner_->StandInSafeArea(); }
  bool CanReceiveDamageFrom(const EntityInfo& instigator) const override {
    return owner_->CanReceiveDamageFrom(instigator);
  }

  // ---- being hit. Nothing happens but on the server.
  virtual void ReceiveDamage(const Vector3& fromPosition, const EntityInfo& instigator, const DamageMap& damageAmounts,
                             const HitWith& with, int32_t randomSeed);
  virtual void ReceiveDamageWithoutConditionCheck(const Vector3& fromPosition, const EntityInfo& instigator,
                                                  const DamageMap& damageAmounts, const HitWith& with,
                                                  int32_t randomSeed);

  // ---- where it was. Times are the server's milliseconds.
  void AddTransformHistory(int64_t time);
  engine::Bounds HistoryBounds() const;  // all that it has touched, as far as it remembers
  void RememberPresent();                // before it is moved, or anything it hangs on
  void Rewind(int64_t currentTime, int64_t rewindTime);
  void Restore();
  Vector3 RewoundBy() const;  // the way from where it is to where it stands just now

  void Awake() override;

 private:
  struct TransformHistory {
    int64_t time;
    Vector3 position;
    Quaternion rotation;
  };
  class DamageableEntity* owner_ = nullptr;
  Ref<engine::Collider> onlyCollider_;  // when it has one and carries nothing else
  int32_t index_ = 0;
  struct Present {
    Vector3 localPosition, position;
    Quaternion localRotation, rotation;
  };
  std::optional<Present> present_;           // while it stands in the past
  std::vector<TransformHistory> histories_;  // oldest first
};

class CharacterHitBox : public Described<CharacterHitBox, DamageableHitBox> {};

// How a client's player sees the world: as it was so long ago. All others see the present.
struct AttackerView {
  engine::ConnectionId client = engine::NO_CONNECTION;
  int64_t msAgo = 0;
  // Lag compensation: calls look() while hit boxes are where they are seen. It copies its results: a damaged character
  // may strike back, and search as well, before all are damaged.
  void Look(const BlowReach& reach, const std::function<void()>& look) const;
};

// Moves the hit boxes that a client sees back to where they were when it acted, and forth again. Stands beside the
// network manager.
class ILagCompensationManager {
 public:
  virtual ~ILagCompensationManager() = default;
  virtual int32_t MaxHistorySize() const = 0;
  // False: they are known.
  virtual bool AddHitBoxes(uint32_t objectId, const std::vector<Ref<DamageableHitBox>>& hitBoxes) = 0;
  virtual bool RemoveHitBoxes(uint32_t objectId) = 0;

  // Lag compensation: calls a function while hit boxes are where they were; false, without a call, for a connection
  // without a player. With a reach, only the hit boxes within it are moved.
  virtual bool SimulateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                const std::function<void()>& action, const BlowReach& reach = {}) = 0;
  virtual bool SimulateHitBoxesByRtt(engine::ConnectionId connection, const std::function<void()>& action,
                                     const BlowReach& reach = {}) = 0;
  virtual bool BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                                    const BlowReach& reach = {}) = 0;
  virtual bool BeginSimlateHitBoxesByRtt(engine::ConnectionId connection, const BlowReach& reach = {}) = 0;
  virtual void EndSimulateHitBoxes() = 0;
};

}  // namespace Kalvora
