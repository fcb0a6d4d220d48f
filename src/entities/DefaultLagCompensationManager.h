// Lets players behind slow lines hit what they see. The server remembers where hit boxes have been in the last second;
// while it looks at what a client has hit, it moves those that this client sees back to that time.
//
// Stands beside the network manager, which adds one when the designer gave it none.
#pragma once

#include <unordered_map>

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
  bool RemoveHitBoxes(uint32_t objectId) override { return hitBoxes_.erase(objectId) > 0; }
  bool SimulateHitBoxes(engine::ConnectionId connection, int64_t rewindTime,
                        const std::function<void()>& action) override;
  bool SimulateHitBoxesByRtt(engine::ConnectionId connection, const std::function<void()>& action) override;
  bool BeginSimlateHitBoxes(engine::ConnectionId connection, int64_t rewindTime) override;
  bool BeginSimlateHitBoxesByRtt(engine::ConnectionId connection) override;
  void EndSimulateHitBoxes() override;

  void FixedUpdate() override;

 private:
  BaseGameNetworkManager* Server() const;  // null while this program isn't one
  bool RunAndEnd(const std::function<void()>& action);

  std::unordered_map<uint32_t, std::vector<Ref<DamageableHitBox>>> hitBoxes_;  // by object id
  std::vector<Ref<DamageableHitBox>> rewound_;
  float snapShotCountDown_ = 0;
};

}  // namespace Kalvora
