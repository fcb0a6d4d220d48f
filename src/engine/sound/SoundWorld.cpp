#include "engine/sound/SoundWorld.h"

#include <algorithm>

#include "engine/object/App.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Theme.h"
#include "engine/view/Camera.h"

namespace engine {

SoundWorld& SoundWorld::Current() { return App::Current().Shared<SoundWorld>(); }

SoundWorld::SoundWorld() {
  App::Current().At(Stage::Draw).Add(nullptr, [this] { Step(); });
  Interface::Current().onSound.Add(nullptr, [this](const NamedSound& sound) {
    if (const auto* clip = App::Current().assets.Load<AudioClip>(sound.clip))
      PlayClip(*clip, sound.volume * interfaceVolume);
  });
}

uint32_t SoundWorld::Start(Voice voice) {
  voice.id = ++lastId_;
  voices_.push_back(std::move(voice));
  return lastId_;
}

void SoundWorld::Stop(uint32_t id) {
  std::erase_if(voices_, [&](const Voice& voice) { return voice.id == id; });
}

const Voice* SoundWorld::Find(uint32_t id) const {
  const auto found = std::find_if(voices_.begin(), voices_.end(), [&](const Voice& voice) { return voice.id == id; });
  return found == voices_.end() ? nullptr : &*found;
}

// Sounds go on in real time, whatever the game's clock does.
void SoundWorld::Step() {
  if (isPaused) return;
  const auto seconds = static_cast<double>(App::Current().time.unscaledDeltaTime);
  for (Voice& voice : voices_) {
    if (voice.source) voice.source->Fill(voice);
    voice.played += seconds * static_cast<double>(voice.pitch);
  }
  std::erase_if(voices_, [](const Voice& voice) {
    return !voice.loops && voice.played >= static_cast<double>(voice.clip->Length());
  });
}

SoundWorld::Ears SoundWorld::Listener() const {
  const Component* ears = listeners_.empty() ? static_cast<const Component*>(Camera::Main()) : listeners_[0];
  return ears ? Ears{ears->transform->Position(), ears->transform->Rotation()} : Ears{};
}

void PlayClipAtPoint(const AudioClip& clip, const Vector3& position, float volume) {
  SoundWorld::Current().Start(
      {.clip = &clip, .volume = volume, .spatialBlend = 1, .position = position, .fullWithin = 2});
}
void PlayClip(const AudioClip& clip, float volume) { SoundWorld::Current().Start({.clip = &clip, .volume = volume}); }

}  // namespace engine
