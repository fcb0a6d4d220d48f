// Footstep sounds for walking, running, sneaking, crawling and swimming, in time with the legs.
//
//   "CharacterFootstepSoundComponent": {
//     "moveFootstepSettings": { "soundData": { "randomAudioClips": ["art/sounds/footstep_1", "art/sounds/footstep_2"] } },
//     "grounds": [{ "tag": { "tag": "Wood" }, "soundData": { "randomAudioClips": ["art/sounds/footstep_wood_1"] } }] }
#pragma once

#include "core/References.h"
#include "entities/BaseGameEntity.h"
#include "entities/EntityComponent.h"

namespace engine {
class AudioSource;
}

namespace Kalvora {

// Several sounds for the same thing.
struct RandomSoundData {
  std::vector<engine::AudioClip*> randomAudioClips;
  static void Describe(ClassBuilder<RandomSoundData>& data);
  engine::AudioClip* GetRandomedAudioClip() const;  // none without any
};
using FootstepSoundData = RandomSoundData;

// How one way of moving sounds.
struct FootstepSettings {
  FootstepSoundData soundData;
  float stepDelay = 0.35f;     // seconds from step to step, when the legs move at their usual speed
  float stepThreshold = 0.1f;  // nothing asks for it any more; files have it
  float randomVolumeMin = 0.75f, randomVolumeMax = 1;
  float randomPitchMin = 0.75f, randomPitchMax = 1;
  static void Describe(ClassBuilder<FootstepSettings>& settings);
};

// What steps sound like on ground of a kind.
struct GroundSound {
  TagReference tag;  // of the object that one walks on
  FootstepSoundData soundData;
  static void Describe(ClassBuilder<GroundSound>& ground);
};

class CharacterFootstepSoundComponent
    : public Described<CharacterFootstepSoundComponent, BaseGameEntityComponent<BaseGameEntity>> {
 public:
  static void Describe(ClassBuilder<CharacterFootstepSoundComponent>& component);
  Ref<engine::AudioSource> audioSource;  // not set: one of its own
  FootstepSettings moveFootstepSettings, sprintFootstepSettings, crouchFootstepSettings, crawlFootstepSettings,
      swimFootstepSettings;
  std::vector<GroundSound> grounds;  // all others sound as the settings say

  // The form of older files, for all ways of moving alike.
  FootstepSoundData soundData;
  float stepDelay = 0.35f, stepThreshold = 0.1f;
  float randomVolumeMin = 0.75f, randomVolumeMax = 1, randomPitchMin = 0.75f, randomPitchMax = 1;
  bool MigrateSettings();  // true when they became those for walking

  void PlaySound();  // a step, as it moves now

  void EntityStart() override;
  void EntityUpdate() override;

 private:
  const FootstepSettings& CurrentFootstepSettings() const;
  const FootstepSoundData& SoundData(const FootstepSettings& settings) const;  // on the ground below

  float delayCounter_ = 0;  // seconds since the last step
};

// An audio source below an entity, heard from where it is.
engine::AudioSource& AddSoundSource(GameObject& entity, std::string name);

}  // namespace Kalvora
