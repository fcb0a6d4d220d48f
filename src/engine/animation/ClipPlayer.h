// Plays clips by name on the bones below its object, one at a time, each fading into the next. The simplest way.
//
//   player->AddClip(idle, "Idle");
//   player->CrossFade("Idle", 0.1f);
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/BaseAnimator.h"
#include "engine/animation/Fade.h"

namespace engine {

enum class ClipWrap : uint8_t { Once, Loop };

struct PlayerClip {
  std::string name;
  AnimationClip* clip = nullptr;
  float speed = 1;
  static void Describe(ClassBuilder<PlayerClip>& clip);
};

class ClipPlayer : public Described<ClipPlayer, BaseAnimator> {
 public:
  static void Describe(ClassBuilder<ClipPlayer>& player);

  std::string playFirst;               // a clip to begin with
  ClipWrap wrapMode = ClipWrap::Loop;  // what becomes of clips begun from now on when they reach their end

  void AddClip(AnimationClip* clip, std::string_view name);  // instead of the one that had the name
  void RemoveClip(std::string_view name);                    // it stops
  AnimationClip* Clip(std::string_view name) const;          // null when there is none of that name
  void SetSpeed(std::string_view name, float speed);
  float Speed(std::string_view name) const;  // 1 for an unknown one

  // Nothing happens for an unknown name, and for the one that is playing.
  void CrossFade(std::string_view name, float seconds);
  void Play(const std::string& name) { CrossFade(name, 0.1f); }  // for events in files
  // Whether it is the clip to be seen now, or fading in. One that has been played once isn't any more, though the
  // figure stays as the clip has left it.
  bool IsPlaying(std::string_view name) const;
  void Stop() { playing_.clear(); }

 protected:
  void Awake() override;
  bool Advance(float seconds) override;
  void MakePose(Pose& pose) override;
  void BeforeFrame() override;
  void BonesFound() override;
  AnimationClip::Step MotionSinceFrameBegan() const override;

 private:
  struct Playing {
    std::string name;
    const FittedClip* clip;
    bool loops;
    double time = 0, frameStart = 0;  // in rounds
    float weight = 0, fadeSeconds = 0;
    bool HasEnded() const { return !loops && time >= 1; }
  };
  const PlayerClip* Find(std::string_view name) const;

  std::vector<PlayerClip> clips;
  std::vector<Playing> playing_;  // the one fading in last
};

}  // namespace engine
