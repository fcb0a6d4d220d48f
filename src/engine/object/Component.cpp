#include "engine/object/Component.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/object/GameObject.h"

namespace engine {

const ClassInfo& Component::Class() const { return ClassOf<Component>(); }

const std::string& Component::Name() const { return gameObject ? gameObject->name : Object::Name(); }

void Component::SetEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (!gameObject || !gameObject->activeInHierarchy_ || !awake_ || !IsAlive()) return;
  if (enabled && !running_ && !awaking_) GameObject::Enable(*this);
  else if (!enabled && running_) GameObject::Disable(*this);
}

void Component::WatchTransform() {
  std::vector<Component*>& watchers = gameObject->watchers_;
  if (std::ranges::find(watchers, this) == watchers.end()) watchers.push_back(this);
}

void Component::LeaveFrames() { App::Current().LeaveCalls(*this); }
void Component::JoinFrames() {
  if (running_ && started_ && IsAlive()) App::Current().JoinCalls(*this);
}

static Task<> CallRepeatedly(Component& /*owner: the task ends with it*/, float firstDelay, float period,
                             std::function<void()> function) {
  co_await DelaySeconds(firstDelay);
  for (;;) {
    function();
    co_await DelaySeconds(period);
  }
}

void Component::Repeat(float firstDelay, float period, std::function<void()> function) {
  repeats_.push_back(CallRepeatedly(*this, firstDelay, period, std::move(function)));
}

void Component::CancelRepeats() {
  for (const Task<>& repeat : std::exchange(repeats_, {})) repeat.Stop();
}

}  // namespace engine
