// Something to see and hear for a moment, or until it is released; it may stick to something.
#pragma once

#include "core/FxCollection.h"

namespace Kalvora {

class GameEffect : public Described<GameEffect, PooledFx> {
 public:
  static void Describe(ClassBuilder<GameEffect>& effect);
  std::string effectSocket;                            // of the model it is shown on
  bool isLoop = false;                                 // until it is released
  float lifeTime = 0;                                  // seconds; of a looping one, from its release on
  std::vector<engine::AudioClip*> randomSoundEffects;  // one of them

  // What it sticks to. None changes nothing.
  GameObject* FollowingTarget() const { return followingTarget_; }
  void SetFollowingTarget(GameObject* target);

  void Play();
  void DestroyEffect();  // lets it fade: it is returned after its life time
  void PlayFx() override { Play(); }
  void PushBack() override;

  void Update() override;

 private:
  Ref<GameObject> followingTarget_;
  bool intendToFollowingTarget_ = false;  // it had a target
  bool hasLetGo_ = false;                 // what flies has left it: no need to follow any more
  double destroyTime_ = -1;               // on the game's clock; below 0: never
};

}  // namespace Kalvora
