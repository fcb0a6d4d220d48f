#include "presentation/models/CharacterFootstepSoundComponent.h"

#include <algorithm>

#include "core/GameplayUtils.h"
#include "engine/base/Log.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "engine/sound/AudioSource.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/models/GameEntityModel.h"

namespace Kalvora {

static const engine::Register<CharacterFootstepSoundComponent> registered;

void RandomSoundData::Describe(ClassBuilder<RandomSoundData>& data) {
  data.Fields<&RandomSoundData::randomAudioClips>();
}
engine::AudioClip* RandomSoundData::GetRandomedAudioClip() const { return AudioManager::OneOf(randomAudioClips); }

void FootstepSettings::Describe(ClassBuilder<FootstepSettings>& settings) {
  using S = FootstepSettings;
  settings.Fields<&S::soundData, &S::stepDelay, &S::stepThreshold, &S::randomVolumeMin, &S::randomVolumeMax,
                  &S::randomPitchMin, &S::randomPitchMax>();
}
void GroundSound::Describe(ClassBuilder<GroundSound>& ground) {
  ground.Fields<&GroundSound::tag, &GroundSound::soundData>();
}
void CharacterFootstepSoundComponent::Describe(ClassBuilder<CharacterFootstepSoundComponent>& component) {
  using C = CharacterFootstepSoundComponent;
  component
      .Fields<&C::audioSource, &C::moveFootstepSettings, &C::sprintFootstepSettings, &C::crouchFootstepSettings,
              &C::crawlFootstepSettings, &C::swimFootstepSettings, &C::grounds, &C::soundData, &C::stepDelay,
              &C::stepThreshold, &C::randomVolumeMin, &C::randomVolumeMax, &C::randomPitchMin, &C::randomPitchMax>();
}

engine::AudioSource& AddSoundSource(GameObject& entity, std::string name) {
  auto& source = engine::CreateObject(std::move(name), &entity).AddComponent<engine::AudioSource>();
  source.spatialBlend = 1;
  return source;
}

// ---------------------------------------------------------------- its life

void CharacterFootstepSoundComponent::EntityStart() {
  if (!Entity()->IsClient() || !GameEntityModel::IsSeen()) return SetEnabled(false);
  MigrateSettings();
  if (!audioSource) audioSource = &AddSoundSource(*gameObject, "_FootstepAudioSource");
}

bool CharacterFootstepSoundComponent::MigrateSettings() {
  if (soundData.randomAudioClips.empty() || !moveFootstepSettings.soundData.randomAudioClips.empty()) return false;
  engine::LogWarning(Name(),
                     "Migration run to setup old footstep settings to new footstep settings due to codes structure "
                     "changes");
  moveFootstepSettings = {soundData,       stepDelay,      stepThreshold, randomVolumeMin,
                          randomVolumeMax, randomPitchMin, randomPitchMax};
  return true;
}

const FootstepSettings& CharacterFootstepSoundComponent::CurrentFootstepSettings() const {
  if (Has(Entity()->MovementState(), MovementState::IsUnderWater)) return swimFootstepSettings;
  switch (Entity()->ExtraMovementState()) {
    case ExtraMovementState::IsCrawling:
      return crawlFootstepSettings;
    case ExtraMovementState::IsCrouching:
      return crouchFootstepSettings;
    case ExtraMovementState::IsSprinting:
      return sprintFootstepSettings;
    default:
      return moveFootstepSettings;
  }
}

void CharacterFootstepSoundComponent::EntityUpdate() {
  const AudioManager* audio = AudioManager::Singleton();
  if (audioSource) audioSource->mute = audio && !audio->sfxVolumeSetting.IsOn();

  const enum MovementState state = Entity()->MovementState();
  if (HasDirection(state)) {
    delayCounter_ += engine::App::Current().time.deltaTime;
    if (delayCounter_ * Entity()->MoveAnimationSpeedMultiplier() < CurrentFootstepSettings().stepDelay) return;
    if ((state & (MovementState::IsGrounded | MovementState::IsUnderWater)) != MovementState::None) PlaySound();
  }
  delayCounter_ = 0;
}

// ---------------------------------------------------------------- a step

const FootstepSoundData& CharacterFootstepSoundComponent::SoundData(const FootstepSettings& settings) const {
  constexpr float ABOVE = 0.3f, BELOW = 0.5f;  // metres from where it stands
  if (grounds.empty() || &settings == &swimFootstepSettings || IsFlatWorld()) return settings.soundData;
  engine::PhysicsHit ground;
  if (!engine::Physics3D().Raycast(transform->Position() + Vector3(0, ABOVE, 0), Vector3::Down(), ABOVE + BELOW, ground,
                                   {.triggers = engine::QueryTriggers::Ignore}))
    return settings.soundData;
  const auto kind =
      std::ranges::find_if(grounds, [&](const GroundSound& each) { return each.tag.tag == ground.Object()->tag; });
  return kind == grounds.end() ? settings.soundData : kind->soundData;
}

void CharacterFootstepSoundComponent::PlaySound() {
  if (!audioSource || Entity()->MuteFootstepSound() || Entity()->PassengingVehicleEntity()) return;
  const FootstepSettings& settings = CurrentFootstepSettings();
  engine::Random& random = engine::App::Current().random;
  audioSource->pitch = random.Range(settings.randomPitchMin, settings.randomPitchMax);
  const AudioManager* audio = AudioManager::Singleton();
  audioSource->PlayOneShot(
      SoundData(settings).GetRandomedAudioClip(),
      random.Range(settings.randomVolumeMin, settings.randomVolumeMax) * (audio ? audio->sfxVolumeSetting.Level() : 1));
}

}  // namespace Kalvora
