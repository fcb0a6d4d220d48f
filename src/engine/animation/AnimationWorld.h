// Steps everything animated in one App, then makes the calls that clips have asked for: handlers find finished poses,
// and may destroy what they like.
#pragma once

#include "engine/animation/BaseAnimator.h"

namespace engine {

class AnimationWorld {
 public:
  AnimationWorld();
  static AnimationWorld& Current();

  void Join(BaseAnimator& animator);
  void Leave(BaseAnimator& animator);

  void Ask(BaseAnimator& animator, const std::string& method) { calls_.push_back({&animator, method}); }
  void MakeCalls();

  // Scratch poses, handed back in reverse order.
  class Scratch {
   public:
    explicit Scratch(const Rig& rig);
    ~Scratch();
    Scratch(const Scratch&) = delete;
    Pose& operator*() const { return *pose_; }
    Pose* operator->() const { return pose_; }

   private:
    AnimationWorld& world_;
    Pose* pose_;
  };

 private:
  struct Call {
    Ref<BaseAnimator> animator;
    std::string method;
  };
  void StepAll(bool physics);
  void PoseNewcomers();

  std::vector<BaseAnimator*> animators_;  // in the order they were enabled; null where one has left
  std::vector<Ref<BaseAnimator>> newcomers_;
  std::vector<Call> calls_;
  std::vector<std::unique_ptr<Pose>> poses_;
  size_t posesInUse_ = 0;
  bool hasGaps_ = false;
};

}  // namespace engine
