// The attacks or skills of a character that another program drives, as they are played here. Its launches come in one
// by one and each counts once: no more than this program's own clip has had triggers, and not long after its end.
//
//   const auto action = followed.Begin(seed, triggers, seconds, [=](const auto& launch, int32_t hitIndex) { ... });    it starts
//   action->Trigger();                     its clip has come to the next trigger
//   followed.Receive(launch);              one that comes too early waits for its trigger
#pragma once

#include <functional>

#include "combat/SimulateLaunchDamageEntityData.h"

namespace Kalvora {

class RemoteActions {
 public:
  using Launch = std::function<void(const SimulateLaunchDamageEntityData& launch, int32_t hitIndex)>;  // counted from 1
  static constexpr double LATE_SECONDS = 2;  // after its end; a skill's launches have to come all the way back

  class Action {
   public:
    void Trigger();

   private:
    friend class RemoteActions;
    Launch launch_;
    double openUntil_ = 0;  // on the unscaled clock
    int32_t triggers_ = 0;  // so many have come
    std::vector<SimulateLaunchDamageEntityData> waiting_;
  };

  std::shared_ptr<Action> Begin(uint8_t randomSeed, size_t triggers, float seconds, Launch launch);
  void Receive(const SimulateLaunchDamageEntityData& launch);
  void Close();  // nothing more is on its way
  void Clear();  // broken off: what waits comes to nothing

 private:
  SimulatingHits simulatingHits_;
  OrderedMap<uint8_t, std::shared_ptr<Action>> actions_;  // the last of each seed
};

}  // namespace Kalvora
