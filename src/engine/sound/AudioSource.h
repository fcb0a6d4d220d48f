// Something that sounds: a fire, a pair of feet, the music.
//
//   "AudioSource": { "clip": "art/sounds/campfire_loop", "loop": true, "spatialBlend": 1 }
#pragma once

#include "engine/sound/SoundWorld.h"

namespace engine {

class AudioSource : public Described<AudioSource, Component> {
 public:
  static void Describe(ClassBuilder<AudioSource>& source);

  // All of these may be changed while it plays; another clip is heard from the next Play on.
  AudioClip* clip = nullptr;
  float volume = 1, pitch = 1;
  bool mute = false;
  bool loop = false;
  float spatialBlend = 0;  // 0: the same everywhere; 1: from where its object is
  float fullWithin = 2;    // metres; beyond, it gets quieter with the distance
  bool playOnAwake = true;

  void Play();  // from the beginning
  void Stop();  // its one-shots too
  bool IsPlaying() const { return SoundWorld::Current().Find(voice_) != nullptr; }
  void PlayOneShot(const AudioClip* what, float volumeScale = 1);  // beside whatever it plays

 protected:
  void OnEnable() override;
  void OnDisable() override { Stop(); }

 private:
  friend class SoundWorld;
  uint32_t Begin(const AudioClip* what, bool isOneShot, float volumeScale);
  void Fill(Voice& voice) const;  // as it is to be heard now
  uint32_t voice_ = 0;
};

}  // namespace engine
