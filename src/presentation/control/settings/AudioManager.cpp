#include "presentation/control/settings/AudioManager.h"

#include "core/PickOne.h"
#include "engine/sound/AudioSource.h"

namespace Kalvora {

static const engine::Register<AudioManager> registered;

// ---------------------------------------------------------------- one category

void AudioSetting::Describe(ClassBuilder<AudioSetting>& setting) {
  setting.Fields<&AudioSetting::id, &AudioSetting::volumeScale>();
}

static engine::Preferences& Preferences() { return engine::App::Current().preferences; }

bool AudioSetting::IsOn() const {
  if (!isOn) isOn = Preferences().GetInt(engine::Str(KeyVolumeOnPrefix, id), 1) != 0;
  return *isOn;
}
void AudioSetting::SetIsOn(bool value) {
  isOn = value;
  Preferences().SetInt(engine::Str(KeyVolumeOnPrefix, id), value);
}

float AudioSetting::LevelSetting() const {
  if (!levelSetting) levelSetting = engine::Clamp01(Preferences().GetFloat(engine::Str(KeyVolumeLevelPrefix, id), 1));
  return *levelSetting;
}
void AudioSetting::SetLevelSetting(float value) {
  levelSetting = value;
  Preferences().SetFloat(engine::Str(KeyVolumeLevelPrefix, id), value);
}

// ---------------------------------------------------------------- all of them

void AudioManager::Describe(ClassBuilder<AudioManager>& manager) {
  manager.Fields<&AudioManager::masterVolumeSetting, &AudioManager::bgmVolumeSetting, &AudioManager::sfxVolumeSetting,
                 &AudioManager::ambientVolumeSetting, &AudioManager::otherVolumeSettings>();
}

AudioManager* AudioManager::Singleton() { return engine::Live<AudioManager>(); }

void AudioManager::Awake() {
  if (engine::Live<AudioManager>()) return engine::Destroy(*gameObject);
  engine::Live<AudioManager>() = this;
  gameObject->SurviveSceneLoads();
  if (!engine::App::Current().hasGraphicsDevice) engine::SoundWorld::Current().isPaused = true;
  for (AudioSetting* setting : {&masterVolumeSetting, &bgmVolumeSetting, &sfxVolumeSetting, &ambientVolumeSetting})
    volumeSettings_[setting->id] = setting;
  for (AudioSetting& setting : otherVolumeSettings) volumeSettings_[setting.id] = &setting;
}

// The other categories have their own levels, whatever this one's is; the sounds of windows belong to none of them.
void AudioManager::Update() { engine::SoundWorld::Current().interfaceVolume = masterVolumeSetting.Level(); }

void AudioManager::SetVolumeIsOn(const std::string& id, bool isOn) {
  if (AudioSetting* setting = volumeSettings_.Get(id)) setting->SetIsOn(isOn);
}
bool AudioManager::GetVolumeIsOn(const std::string& id) const {
  const AudioSetting* setting = volumeSettings_.Get(id);
  return setting && setting->IsOn();
}
float AudioManager::GetVolumeLevel(const std::string& id) const {
  const AudioSetting* setting = engine::App::Current().hasGraphicsDevice ? volumeSettings_.Get(id) : nullptr;
  return setting ? setting->Level() : 0;
}
void AudioManager::SetVolumeLevelSetting(const std::string& id, float level) {
  if (AudioSetting* setting = volumeSettings_.Get(id)) setting->SetLevelSetting(level);
}
float AudioManager::GetVolumeLevelSetting(const std::string& id) const {
  const AudioSetting* setting = volumeSettings_.Get(id);
  return setting ? setting->LevelSetting() : 0;
}

// ---------------------------------------------------------------- sound effects

engine::AudioClip* AudioManager::OneOf(const std::vector<engine::AudioClip*>& clips) {
  return clips.empty() ? nullptr : PickOne(clips);
}

static float SfxLevel() {
  const AudioManager* manager = AudioManager::Singleton();
  return manager ? manager->sfxVolumeSetting.Level() : 1;
}

void AudioManager::PlaySfxClipAtPoint(const engine::AudioClip* clip, const Vector3& position) {
  if (clip) engine::PlayClipAtPoint(*clip, position, SfxLevel());
}
void AudioManager::PlaySfxClipAtAudioSource(const engine::AudioClip* clip, engine::AudioSource* source) {
  if (source) source->PlayOneShot(clip, SfxLevel());
}

}  // namespace Kalvora
