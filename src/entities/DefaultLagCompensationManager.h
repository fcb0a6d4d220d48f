// Lag compensation: lets players with a high latency hit what they see. The server remembers where hit boxes have been
// in the last second; while it looks at what a client has hit, it moves those that this client sees back to that time.
//
// Stands beside the network manager, which adds one when the designer gave it none.
#pragma once

#include <optional>
#include <vector>

#include "entities/DamageableHitBox.h"

namespace Kalvora {

class DefaultLagCompensationManager : public Described<DefaultLagCompensationManager, Component>,
                                      public virtual ILagCompensationManager {
 public:
  static void Describe(ClassBuilder<DefaultLagCompensationManager>& manager);
  float snapShotInterval = 0.06f;  // seconds
  int32_t maxHistorySize = 16;

  int32_t MaxHistorySize() const override { return maxHistorySize; }
  bool AddHitBoxes(uint32_t objectId, const std::vector<Ref<DamageableHitBox>>& hitBoxes) override;
  bool RemoveHitBoxes(uint32_t objectId) override;
  bool SimulateHitBoxes(engine::ConnectionId connection, int64_t rewindTime, const std::function<void()>& action,
                        const BlowReach& reach = {}) override;
  bool SimulateHitBoxesByRtt(engine::ConnectionId connection, const std::function<void()>& action,
                             const BlowReach& reach = {}) override;
  bool BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime, const BlowReach& reach = {}) override;
  bool BeginSimlateHitBoxesByRtt(engine::ConnectionId connection, const BlowReach& reach = {}) override;
  void EndSimulateHitBoxes() override;

  void FixedUpdate() override;

 private:
  BaseGameNetworkManager* Server() const;  // null while this program isn't one
  bool RunAndEnd(const std::function<void()>& action);

  // Each blow looks at hundreds of them: what it asks first stands here.
  struct Kept {
    uint32_t objectId;
    Ref<DamageableHitBox> hitBox;
    const engine::Transform* transform;
    std::optional<engine::Bounds> whereabouts;  // up to the last snapshot
    bool MayMeet(const BlowReach& reach) const;
  };
  std::vector<Kept> hitBoxes_;  // by object id
  std::vector<Ref<DamageableHitBox>> rewound_;
  float snapShotCountDown_ = 0;
};

}  // namespace Kalvora
