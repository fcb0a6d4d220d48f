#include "engine/sound/AudioSource.h"

namespace engine {

static const Register<AudioSource> registered;

void AudioSource::Describe(ClassBuilder<AudioSource>& source) {
  source.Fields<&AudioSource::clip, &AudioSource::volume, &AudioSource::pitch, &AudioSource::mute, &AudioSource::loop,
                &AudioSource::spatialBlend, &AudioSource::fullWithin, &AudioSource::playOnAwake>();
  source.Methods<&AudioSource::Play, &AudioSource::Stop>();
}

void AudioSource::OnEnable() {
  if (playOnAwake) Play();
}

uint32_t AudioSource::Begin(const AudioClip* what, bool isOneShot, float volumeScale) {
  // Other components may call this in their Awake, when the source isn't running yet.
  if (!what || !IsEnabled() || !gameObject->IsActiveInHierarchy()) return 0;
  Voice voice{.clip = what, .source = this, .sourceId = InstanceId(), .isOneShot = isOneShot, .ownVolume = volumeScale};
  Fill(voice);
  return SoundWorld::Current().Start(std::move(voice));
}

void AudioSource::Play() {
  SoundWorld::Current().Stop(voice_);
  voice_ = Begin(clip, false, 1);
}

void AudioSource::PlayOneShot(const AudioClip* what, float volumeScale) { Begin(what, true, volumeScale); }

void AudioSource::Stop() { SoundWorld::Current().StopAllOf(InstanceId()); }

void AudioSource::Fill(Voice& voice) const {
  voice.volume = mute ? 0 : Clamp01(volume) * voice.ownVolume;
  voice.pitch = std::max(0.01f, pitch);
  voice.loops = loop && !voice.isOneShot;
  voice.spatialBlend = Clamp01(spatialBlend);
  voice.position = transform->Position();
  voice.fullWithin = fullWithin;
}

}  // namespace engine
