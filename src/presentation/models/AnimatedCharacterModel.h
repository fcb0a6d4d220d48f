// A character model that plays animations: what all kinds of them have in common. What is played for weapon types and
// skills stands in sets (CacheAnimations.h), and so does how long actions take and when they hit. Every program answers
// alike, whether it shows anything or not.
#pragma once

#include "engine/task/Task.h"
#include "presentation/models/BaseCharacterModel.h"

namespace Kalvora {

class AnimatedCharacterModel : public Described<AnimatedCharacterModel, BaseCharacterModel> {
 public:
  bool IsDoingAction() const { return isDoingAction_; }  // an action, a cast or a charge

  // Seconds from one hit to the next: rates are the moments of the hits as parts of the length, rising.
  static std::vector<float> GetTriggerDurations(const std::vector<float>& rates, float length);

 protected:
  using Task = engine::Task<>;

  // One action or cast at a time: the one before breaks off.
  void StartedActionCoroutine(Task routine);
  static engine::FrameAwaiter Wait(float seconds);  // on the unscaled clock

  bool isDoingAction_ = false;

 private:
  Task actionCoroutine_;
};

}  // namespace Kalvora
