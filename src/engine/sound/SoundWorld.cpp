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

// On a server, without a sound device, a pause may never end: then older sounds that wait for its end are dropped.
static constexpr size_t MAX_IN_A_PAUSE = 256;

uint32_t SoundWorld::Start(Voice voice) {
  if (isPaused && voices_.size() >= MAX_IN_A_PAUSE)
    std::erase_if(voices_, [](const Voice& waiting) { return !waiting.loops; });
  voice.id = ++lastId_;
  voices_.push_back(std::move(voice));
  return lastId_;
}

const Voice* SoundWorld::Find(uint32_t id) const {
  const auto found = std::ranges::lower_bound(voices_, id, {}, &Voice::id);
  return found != voices_.end() && found->id == id && found->clip ? &*found : nullptr;
}

void SoundWorld::Stop(uint32_t id) {
  const Voice* voice = Find(id);
  if (!voice) return;
  voices_[static_cast<size_t>(voice - voices_.data())].clip = nullptr;
  hasStopped_ = true;
}
void SoundWorld::StopAllOf(int32_t sourceId) {
  for (Voice& voice : voices_)
    if (voice.sourceId == sourceId) voice.clip = nullptr, hasStopped_ = true;
}
void SoundWorld::Sweep() const {
  if (std::exchange(hasStopped_, false)) std::erase_if(voices_, [](const Voice& voice) { return !voice.clip; });
}

// Sounds go on in real time, whatever the game's clock does. The device gets a sound at the end of its first frame, and
// unscaledDeltaTime is the length of the frame before: counted before the third frame, a short sound would end unheard.
void SoundWorld::Step() {
  Sweep();
  if (isPaused) return;
  const auto seconds = static_cast<double>(App::Current().time.unscaledDeltaTime);
  for (Voice& voice : voices_) {
    if (voice.source) voice.source->Fill(voice);
    if (++voice.frames > 2) voice.played += seconds * static_cast<double>(voice.pitch);
  }
  std::erase_if(voices_, [](const Voice& voice) {
    return !voice.loops && voice.played >= static_cast<double>(voice.clip->Length());
  });
}

SoundWorld::Ears SoundWorld::Listener() const {
  const Camera* ears = Camera::Main();
  return ears ? Ears{ears->transform->Position(), ears->transform->Rotation()} : Ears{};
}

void PlayClipAtPoint(const AudioClip& clip, const Vector3& position, float volume) {
  SoundWorld::Current().Start(
      {.clip = &clip, .volume = volume, .spatialBlend = 1, .position = position, .fullWithin = 2});
}
void PlayClip(const AudioClip& clip, float volume) { SoundWorld::Current().Start({.clip = &clip, .volume = volume}); }

}  // namespace engine
