// How loud the player wants to hear what. Sounds belong to categories; each can be switched off and has a level from 0
// to 1, both kept in the preferences. The manager of the first scene stays through all others.
//
//   AudioManager::PlaySfxClipAtPoint(hitSound, hit.point);
//   AudioManager::Singleton()->SetVolumeLevelSetting("BGM", 0.5f);
#pragma once

#include <optional>

#include "core/Names.h"
#include "engine/object/Component.h"

namespace engine {
class AudioSource;
}

namespace Kalvora {

// One category.
struct AudioSetting {
  static constexpr std::string_view KeyVolumeOnPrefix = "SETTING_VOLUME_ON_";
  static constexpr std::string_view KeyVolumeLevelPrefix = "SETTING_VOLUME_LEVEL_";

  static void Describe(ClassBuilder<AudioSetting>& setting);
  std::string id;
  float volumeScale = 1;  // the designer's part in the level

  bool IsOn() const;
  void SetIsOn(bool value);
  float LevelSetting() const;  // as the player has set it, also while it is off
  void SetLevelSetting(float value);
  float Level() const { return IsOn() ? LevelSetting() * volumeScale : 0; }  // as it is heard

  // What the preferences say, once they were asked.
  mutable std::optional<bool> isOn;
  mutable std::optional<float> levelSetting;
};

class AudioManager : public Described<AudioManager, Component> {
 public:
  static void Describe(ClassBuilder<AudioManager>& manager);
  AudioSetting masterVolumeSetting{.id = "MASTER"};
  AudioSetting bgmVolumeSetting{.id = "BGM"};
  AudioSetting sfxVolumeSetting{.id = "SFX"};
  AudioSetting ambientVolumeSetting{.id = "AMBIENT"};
  std::vector<AudioSetting> otherVolumeSettings;

  static AudioManager* Singleton();

  // By id; of two with the same one the later counts.
  const OrderedMap<std::string, AudioSetting*>& VolumeSettings() const { return volumeSettings_; }

  // Ids that aren't there are ignored, and read as off and 0.
  void SetVolumeIsOn(const std::string& id, bool isOn);
  bool GetVolumeIsOn(const std::string& id) const;
  float GetVolumeLevel(const std::string& id) const;  // the audible volume: 0 without a listener
  void SetVolumeLevelSetting(const std::string& id, float level);
  float GetVolumeLevelSetting(const std::string& id) const;

  // One of several sounds for the same thing, by chance; none where there are none.
  static engine::AudioClip* OneOf(const std::vector<engine::AudioClip*>& clips);

  // Sound effects, as loud as the player wants them. Without a clip or a source nothing is heard.
  static void PlaySfxClipAtPoint(const engine::AudioClip* clip, const Vector3& position);
  static void PlaySfxClipAtAudioSource(const engine::AudioClip* clip, engine::AudioSource* source);

  void Awake() override;
  void Update() override;

 private:
  OrderedMap<std::string, AudioSetting*> volumeSettings_;
};

}  // namespace Kalvora
