// Skeletal animation: moves the bones below its object. Subclasses are the state machine (Animator.h) and the clip
// player (ClipPlayer.h).
//
// Poses are ready after the updates (Stage::Animation); late updates may change them for that frame. Bones are the
// objects below this one that bear the names in a clip, found when the component is first enabled. What no clip moves
// is left alone.
#pragma once

#include <memory>
#include <vector>

#include "engine/animation/HumanBone.h"
#include "engine/animation/Pose.h"
#include "engine/object/Component.h"
#include "engine/view/Sprite.h"

namespace engine {

enum class AnimatorClock : uint8_t { Frames, Physics, UnscaledFrames };

class BaseAnimator : public Described<BaseAnimator, Component> {
 public:
  static void Describe(ClassBuilder<BaseAnimator>& animator);

  AnimatorClock clock = AnimatorClock::Frames;  // what it is stepped by
  float speed = 1;                              // 0 freezes it

  // Goes on by some seconds inside the call, events included. The App does it every frame.
  void Step(float seconds);

  // Looks for the bones anew, for when the objects below have changed. The present pose counts as their rest.
  void FindBones();
  GameObject* FindBone(HumanBone bone);
  GameObject* FindBone(std::string_view name);

  // How far the animation has carried the figure in this frame, seen from where it stands: for OnAnimatorMove, which
  // comes after the poses. Nothing moves by it unless a component applies it.
  AnimationClip::Step RootMotion() const;
  void ApplyRootMotion(class Transform& who) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;

  virtual bool Advance(float seconds) = 0;  // false when there is nothing to play: the bones stay as they are
  virtual void MakePose(Pose& pose) = 0;    // empty so far
  virtual void BeforeFrame() {}             // root motion counts from here
  virtual void BonesFound() {}              // clips must be fitted anew
  virtual AnimationClip::Step MotionSinceFrameBegan() const { return {}; }
  // Calls from the memory what a step will need, without waiting for it: two steps ahead the lists, one step ahead what
  // they lead to.
  virtual void Fetch(int stepsAhead) const;
  static void Prefetch(const void* from, size_t bytes) {
    for (size_t at = 0; at < bytes; at += 64) __builtin_prefetch(static_cast<const char*>(from) + at, 1);
  }

  Rig& GetRig() {
    if (!rig_) FindBones();
    return *rig_;
  }
  const std::vector<BoneRest>& Rest() const { return rest_; }
  // Calls what a clip wants called between two moments, 0..1 and beyond 1 for further rounds.
  void PassEvents(const AnimationClip& clip, double from, double to, bool loops);
  void ShowFrame(const AnimationClip& clip, double at, bool loops);

 private:
  friend class AnimationWorld;
  void StepPose(float seconds);
  void Apply(const Pose& pose);

  std::shared_ptr<Rig> rig_;
  std::vector<Ref<GameObject>> bones_;
  std::vector<uint8_t> moved_;  // a clip has moved it once: it returns to its rest when none does any more
  std::vector<BoneRest> rest_;
  Ref<ISpriteTarget> sprites_;  // the first one on this object or below
  bool lookedForSprites_ = false;
  int32_t place_ = -1;  // among the animators that the App steps
  int64_t steppedFrame_ = -1;
};

}  // namespace engine
