#include "combat/RemoteActions.h"

#include "engine/object/App.h"

namespace Kalvora {

static double Now() { return engine::App::Current().time.unscaledTime; }

void RemoteActions::Action::Trigger() {
  ++triggers_;
  if (waiting_.empty()) return;
  const SimulateLaunchDamageEntityData next = waiting_.front();
  waiting_.erase(waiting_.begin());
  launch_(next, triggers_);
}

std::shared_ptr<RemoteActions::Action> RemoteActions::Begin(uint8_t randomSeed, size_t triggers, float seconds,
                                                            Launch launch) {
  auto action = std::make_shared<Action>();
  action->launch_ = std::move(launch);
  action->openUntil_ = Now() + static_cast<double>(seconds) + LATE_SECONDS;
  simulatingHits_.Begin(randomSeed, triggers);
  return actions_[randomSeed] = action;
}

void RemoteActions::Receive(const SimulateLaunchDamageEntityData& launch) {
  const std::shared_ptr<Action> action = actions_.Get(launch.randomSeed);  // kept while it strikes
  if (!action || Now() > action->openUntil_) return;
  const std::optional<int32_t> hitIndex = simulatingHits_.Take(launch.randomSeed);
  if (!hitIndex) return;
  if (*hitIndex > action->triggers_) action->waiting_.push_back(launch);
  else action->launch_(launch, *hitIndex);
}

void RemoteActions::Close() { actions_ = {}; }
void RemoteActions::Clear() {
  for (const auto& [seed, action] : actions_) action->waiting_.clear();
  Close();
}

}  // namespace Kalvora
