// Lag compensation: lets players with a high latency hit what they see. The server remembers where hit boxes have been
// in the last second; while it looks at what a client has hit, it moves those that this client sees back to that time.
//
// Stands beside the network manager, which adds one when the designer gave it none.
#pragma once

#include <vector>

#include "engine/physics/BoundsTree.h"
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

  void NoteLeaps();  // once a frame

  struct Kept {
    uint32_t objectId;
    Ref<DamageableHitBox> hitBox;
    const engine::Transform* transform;
    Vector3 position;            // last noted in the tree
    engine::Bounds whereabouts;  // since it remembers
    int32_t leaf;                // of the tree
  };
  std::vector<Kept> hitBoxes_;  // by object id
  // Object ids, by the whereabouts of their hit boxes: each missile looks in each frame, and mostly nobody is near.
  engine::BoundsTree<uint32_t> whereabouts_;
  int64_t leapsNotedIn_ = -1;   // the frame
  std::vector<uint32_t> near_;  // of this look
  std::vector<Ref<DamageableHitBox>> rewound_;
  float snapShotCountDown_ = 0;
};

}  // namespace Kalvora
