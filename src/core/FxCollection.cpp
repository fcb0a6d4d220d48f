#include "core/FxCollection.h"

#include <algorithm>

#include "engine/sound/AudioSource.h"
#include "engine/view/Lamp.h"
#include "engine/view/LineRenderer.h"
#include "engine/view/ParticleSystem.h"
#include "presentation/control/settings/AudioManager.h"
#include "presentation/control/settings/AudioSourceSetter.h"

namespace Kalvora {

FxCollection::FxCollection(const GameObject& object) {
  const auto gather = [&]<class T>(std::vector<Looping<T>>& parts) {
    for (T* part : object.GetComponentsInChildren<T>(true)) parts.push_back({part, part->loop});
  };
  gather(particles_);
  gather(lineRenderers_);
  gather(audioSources_);
  for (AudioSourceSetter* setter : object.GetComponentsInChildren<AudioSourceSetter>(true))
    audioSourceSetters_.emplace_back(setter);
  const size_t others = object.GetComponents<PoolDescriptor>().size();
  isAllParticles_ = !particles_.empty() &&
                    object.GetComponentsInChildren<engine::Component>(true).size() == particles_.size() + others;
}

template <class Visit>
void FxCollection::ForLooping(Visit visit) {
  const auto visitAll = [&](auto& parts) {
    for (auto& [part, isLoop] : parts)
      if (part) visit(*part, isLoop);
  };
  visitAll(particles_);
  visitAll(lineRenderers_);
  visitAll(audioSources_);
}
void FxCollection::SetLoop(bool loop) {
  ForLooping([&](auto& part, bool) { part.loop = loop; });
}
void FxCollection::RevertLoop() {
  ForLooping([](auto& part, bool isLoop) { part.loop = isLoop; });
}

bool FxCollection::HasLetGo() const {
  return isAllParticles_ &&
         std::ranges::all_of(particles_, [](const auto& each) { return !each.part || each.part->HasLetGo(); });
}

void FxCollection::InitPrefab() {
  for (auto& [particles, isLoop] : particles_) particles->playOnAwake = false;
  for (auto& [source, isLoop] : audioSources_) source->playOnAwake = false;
  for (const Ref<AudioSourceSetter>& setter : audioSourceSetters_) setter->playOnAwake = setter->playOnEnable = false;
}

static bool IsFlashTooMany(const engine::ParticleSystem& particles) {
  const auto* lamp = particles.gameObject->GetComponent<engine::Lamp>();
  return lamp && lamp->StaysDark();
}

void FxCollection::Play() {
  RevertLoop();
  for (auto& [particles, isLoop] : particles_)
    if (particles && !IsFlashTooMany(*particles)) particles->Play();
  const AudioManager* audio = AudioManager::Singleton();
  for (auto& [source, isLoop] : audioSources_) {
    if (!source) continue;
    source->volume = audio ? audio->sfxVolumeSetting.Level() : 1;
    source->Play();
  }
  for (const Ref<AudioSourceSetter>& setter : audioSourceSetters_)
    if (setter) setter->Play();
}

void FxCollection::Stop() {
  for (auto& [particles, isLoop] : particles_)
    if (particles) particles->Stop();
  for (auto& [source, isLoop] : audioSources_)
    if (source) source->Stop();
}

void FxCollection::Clear() {
  for (auto& [particles, isLoop] : particles_)
    if (particles) particles->Clear();
}

// ---------------------------------------------------------------- pooled

FxCollection& PooledFx::Fx() {
  if (!fxCollection_) fxCollection_ = std::make_unique<FxCollection>(*gameObject);
  return *fxCollection_;
}
void PooledFx::InitPrefab() {
  Fx().InitPrefab();
  PoolDescriptor::InitPrefab();
}
void PooledFx::OnGetInstance() {
  PlayFx();
  PoolDescriptor::OnGetInstance();
}
void PooledFx::OnPushBack() {
  StopFx();
  Fx().Clear();  // its next use shows nothing of this one
  PoolDescriptor::OnPushBack();
}

}  // namespace Kalvora
