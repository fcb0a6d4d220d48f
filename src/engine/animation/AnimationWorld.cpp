#include "engine/animation/AnimationWorld.h"

#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

AnimationWorld::AnimationWorld() {
  App::Current().At(Stage::Animation).Add(nullptr, [this] { StepAll(false); });
  App::Current().At(Stage::Physics).Add(nullptr, [this] { StepAll(true); });
  App::Current().At(Stage::Layout).Add(nullptr, [this] { PoseNewcomers(); });
}
AnimationWorld& AnimationWorld::Current() { return App::Current().Shared<AnimationWorld>(); }

void AnimationWorld::Join(BaseAnimator& animator) {
  animator.place_ = static_cast<int32_t>(animators_.size());
  animators_.push_back(&animator);
  newcomers_.emplace_back(&animator);
}

void AnimationWorld::Leave(BaseAnimator& animator) {
  if (animator.place_ < 0) return;
  animators_[static_cast<size_t>(animator.place_)] = nullptr;
  animator.place_ = -1;
  hasGaps_ = true;
}

void AnimationWorld::StepAll(bool physics) {
  const Time& time = App::Current().time;
  if (!physics && hasGaps_) {
    hasGaps_ = false;
    std::erase(animators_, nullptr);
    for (size_t i = 0; i < animators_.size(); ++i) animators_[i]->place_ = static_cast<int32_t>(i);
  }
  // Scripts of a graph run in here and may end or begin others: those join the next frame.
  const size_t count = animators_.size();
  for (size_t i = 0; i < count; ++i) {
    BaseAnimator* animator = animators_[i];
    if (!animator) continue;
    if ((animator->clock == AnimatorClock::Physics) != physics) continue;
    // While one animator is worked out, the processor fetches what the next ones need.
    const auto next = [&](size_t ahead) { return i + ahead < count ? animators_[i + ahead] : nullptr; };
    if (const BaseAnimator* later = next(3)) BaseAnimator::Prefetch(later, sizeof(Animator));
    if (const BaseAnimator* later = next(2)) later->Fetch(2);
    if (const BaseAnimator* later = next(1)) later->Fetch(1);
    try {
      animator->StepPose(animator->clock == AnimatorClock::UnscaledFrames ? time.unscaledDeltaTime : time.deltaTime);
    } catch (...) {
      LogException("Animator", "its step");
    }
  }
  MakeCalls();
}

// What came after this frame's step would else be drawn with its arms stretched out.
void AnimationWorld::PoseNewcomers() {
  for (const auto& animator : std::exchange(newcomers_, {}))
    if (animator && animator->steppedFrame_ < 0) animator->StepPose(0);
}

void AnimationWorld::MakeCalls() {
  const std::vector<Call> calls = std::move(calls_);  // a handler may step an animator by hand
  calls_.clear();
  for (const auto& [animator, method] : calls) {
    if (!animator) continue;
    std::vector<Ref<Component>> receivers;
    for (const auto& component : animator->gameObject->Components()) receivers.emplace_back(component.get());
    for (const auto& receiver : receivers) {
      const MethodInfo* found = receiver ? receiver->Class().FindMethod(method) : nullptr;
      if (!found || *found->arguments != typeid(std::tuple<>*)) continue;
      try {
        found->call(*receiver, nullptr);
      } catch (...) {
        LogException(receiver ? receiver->Class().name : "Component", method);
      }
    }
  }
}

AnimationWorld::Scratch::Scratch(const Rig& rig) : world_(Current()) {
  if (world_.posesInUse_ == world_.poses_.size()) world_.poses_.push_back(std::make_unique<Pose>());
  pose_ = world_.poses_[world_.posesInUse_++].get();
  pose_->Begin(rig);
}
AnimationWorld::Scratch::~Scratch() { --world_.posesInUse_; }

}  // namespace engine
