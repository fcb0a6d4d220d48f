#include "presentation/control/settings/AudioSourceSetter.h"

#include "engine/object/App.h"
#include "presentation/control/settings/AudioManager.h"

namespace Kalvora {

static const engine::Register<AudioSourceSetter> registered;

void AudioSourceSetter::Describe(ClassBuilder<AudioSourceSetter>& setter) {
  setter
      .Fields<&AudioSourceSetter::playMode, &AudioSourceSetter::playOnAwake, &AudioSourceSetter::playOnEnable,
              &AudioSourceSetter::randomClips>()
      .Methods<&AudioSourceSetter::Play>();
}

float AudioSourceSetter::Level() const {
  const AudioManager* manager = AudioManager::Singleton();
  return manager ? manager->GetVolumeLevel(SettingId()) : 1;
}

void AudioSourceSetter::Awake() {
  cacheAudioSource = gameObject->GetComponent<engine::AudioSource>();
  if (playMode == PlayMode::PlayClipAtAudioSource) {
    if (!cacheAudioSource) {
      cacheAudioSource = &gameObject->AddComponent<engine::AudioSource>();
      cacheAudioSource->spatialBlend = 1;
    }
    cacheAudioSource->playOnAwake = false;  // when it sounds is decided here
    cacheAudioSource->Stop();
  }
  if (playOnAwake) Play();
}

void AudioSourceSetter::OnEnable() {
  const bool hasJustPlayed = !std::exchange(isAwaken, true) && playOnAwake;
  if (playOnEnable && !hasJustPlayed) Play();
}

void AudioSourceSetter::Play() {
  engine::AudioClip* clip = AudioManager::OneOf(randomClips);
  if (!clip && cacheAudioSource) clip = cacheAudioSource->clip;
  if (!clip) return;
  if (playMode == PlayMode::PlayClipAtPoint) return engine::PlayClipAtPoint(*clip, transform->Position(), Level());
  if (!cacheAudioSource) return;
  cacheAudioSource->clip = clip;
  cacheAudioSource->volume = Level();
  cacheAudioSource->Play();
}

void AudioSourceSetter::Update() {
  if (playMode != PlayMode::PlayClipAtAudioSource || !cacheAudioSource) return;
  const float level = Level();
  const auto hundredths = static_cast<int32_t>(level * 100);
  if (std::exchange(dirtyVolume, hundredths) != hundredths) cacheAudioSource->volume = level;
}

}  // namespace Kalvora
