// Lets a clip sound as loud as the player wants its category: on the object's AudioSource, which follows the player's
// setting while it sounds, or as a sound of its own where the object is.
//
//   "AudioSource": { "clip": "art/music/home", "loop": true }, "AudioSourceSetter": { "type": "Bgm" }
#pragma once

#include "engine/sound/AudioSource.h"
#include "presentation/control/settings/AudioComponent.h"

namespace Kalvora {

class AudioSourceSetter : public Described<AudioSourceSetter, AudioComponent> {
 public:
  enum class PlayMode : int32_t { PlayClipAtAudioSource, PlayClipAtPoint };

  static void Describe(ClassBuilder<AudioSourceSetter>& setter);
  PlayMode playMode = PlayMode::PlayClipAtAudioSource;
  bool playOnAwake = true;
  bool playOnEnable = false;                    // each time
  std::vector<engine::AudioClip*> randomClips;  // one of them; without any, the source's own

  void Play();

  void Awake() override;
  void OnEnable() override;
  void Update() override;

 private:
  float Level() const;

  Ref<engine::AudioSource> cacheAudioSource;
  bool isAwaken = false;
  int32_t dirtyVolume = -1;  // the level last given to the source, in hundredths
};

}  // namespace Kalvora
