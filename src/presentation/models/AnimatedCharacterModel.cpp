/*
 * Gives the models that play animations their shared timing: gaps between hits, a single running
 * routine and waits.
 */
#include "presentation/models/AnimatedCharacterModel.h"

#include <algorithm>

#include "engine/object/App.h"

namespace Kalvora {

std::vector<float> AnimatedCharacterModel::GetTriggerDurations(const std::vector<float>& rates, float length) {
  std::vector<float> durations;
  float before = 0;
  // Rates 0.25 and 0.75 of a length of 2 give gaps of 0.5 and 1.
  for (const float rate : rates) durations.push_back(length * (rate - std::exchange(before, rate)));
  return durations;
}

void AnimatedCharacterModel::StartedActionCoroutine(Task routine) {
  std::exchange(actionCoroutine_, std::move(routine)).Stop();
}
engine::FrameAwaiter AnimatedCharacterModel::Wait(float seconds) {
  constexpr float MAX_SECONDS = 3600;  // also for a speed of 0
  // Capped before the cast, as infinity fits no integer.
  return engine::Delay(seconds > 0 ? static_cast<int64_t>(std::min(seconds, MAX_SECONDS) * 1000) : 0,
                       engine::Clock::Unscaled);
}

}  // namespace Kalvora
