#include "presentation/models/CharacterDeathSoundComponent.h"

#include "engine/sound/AudioSource.h"

namespace Kalvora {

static const engine::Register<CharacterDeathSoundComponent> registered;

void CharacterDeathSoundComponent::Describe(ClassBuilder<CharacterDeathSoundComponent>& component) {
  component.Fields<&CharacterDeathSoundComponent::audioSource, &CharacterDeathSoundComponent::soundData,
                   &CharacterDeathSoundComponent::volume>();
}

void CharacterDeathSoundComponent::EntityStart() {
  if (!Entity() || !Entity()->IsClient()) return SetEnabled(false);
  if (!audioSource) audioSource = &AddSoundSource(*gameObject, "_DeathAudioSource");
}
void CharacterDeathSoundComponent::EntityUpdate() {
  const bool isDead = Entity()->IsDead();
  if (std::exchange(dirtyIsDead_, isDead) != isDead && isDead) PlaySound();
}
void CharacterDeathSoundComponent::PlaySound() {
  if (audioSource) audioSource->PlayOneShot(soundData.GetRandomedAudioClip(), volume);
}

}  // namespace Kalvora
