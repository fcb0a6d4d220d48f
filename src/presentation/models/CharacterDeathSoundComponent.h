// The sound of a character's death: each time, and once when a client first sees it dead.
#pragma once

#include "entities/BaseCharacterEntity.h"
#include "presentation/models/CharacterFootstepSoundComponent.h"

namespace Kalvora {

using DeathSoundData = RandomSoundData;

class CharacterDeathSoundComponent
    : public Described<CharacterDeathSoundComponent, BaseGameEntityComponent<BaseCharacterEntity>> {
 public:
  static void Describe(ClassBuilder<CharacterDeathSoundComponent>& component);
  Ref<engine::AudioSource> audioSource;  // not set: one of its own
  DeathSoundData soundData;
  float volume = 1;  // of the source, which may follow the player's settings (AudioSourceSetter)

  void PlaySound();

  void EntityStart() override;
  void EntityUpdate() override;

 private:
  bool dirtyIsDead_ = false;  // as seen last
};

}  // namespace Kalvora
