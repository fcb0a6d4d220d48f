// Everything under an object that can be seen and heard for a moment: particles, lines, sounds. They begin and end
// together.
#pragma once

#include "core/PoolDescriptor.h"

namespace engine {
class AudioSource;
class LineRenderer;
class ParticleSystem;
}  // namespace engine

namespace Kalvora {

class AudioSourceSetter;

class FxCollection {
 public:
  explicit FxCollection(const GameObject& object);

  void InitPrefab();  // on a template: nothing begins before it is played
  void Play();
  void Stop();   // what flies already lives out its time
  void Clear();  // and this ends it
  void SetLoop(bool loop);
  void RevertLoop();  // as the designer had it
  // Nothing of it would be seen or heard elsewhere if the object moved on.
  bool HasLetGo() const;

 private:
  template <class T>
  struct Looping {
    Ref<T> part;
    bool isLoop;  // the designer's
  };
  template <class Visit>
  void ForLooping(Visit visit);

  std::vector<Looping<engine::ParticleSystem>> particles_;
  std::vector<Looping<engine::LineRenderer>> lineRenderers_;
  std::vector<Looping<engine::AudioSource>> audioSources_;
  std::vector<Ref<AudioSourceSetter>> audioSourceSetters_;
  bool isAllParticles_;
};

// Something pooled that is seen and heard from when it is taken until it is returned.
class PooledFx : public Described<PooledFx, PoolDescriptor> {
 public:
  void InitPrefab() override;
  void OnGetInstance() override;
  void OnPushBack() override;
  virtual void PlayFx() { Fx().Play(); }
  virtual void StopFx() { Fx().Stop(); }

 protected:
  FxCollection& Fx();

 private:
  std::unique_ptr<FxCollection> fxCollection_;  // made when first asked for
};

}  // namespace Kalvora
