#include "device/Speaker.h"

#include <al.h>
#include <alc.h>
#include <alext.h>
#include <dlfcn.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"

namespace device {

using namespace engine;

// The libraries tell the terminal about every card and server they don't find. One line of ours says it.
static void IgnoreMessage(const char*, int, const char*, int, const char*, ...) {}
static void QuietLibraries() {
  setenv("ALSOFT_LOGLEVEL", "0", 0);
  if (void* const set = dlsym(RTLD_DEFAULT, "snd_lib_error_set_handler"))
    reinterpret_cast<int (*)(decltype(&IgnoreMessage))>(set)(IgnoreMessage);
}

// What the thread has: OpenAL and the sounds it is playing.
class Speaker::Player {
 public:
  Player() : device_(alcOpenDevice(nullptr)), context_(device_ ? alcCreateContext(device_, nullptr) : nullptr) {
    if (context_) alcMakeContextCurrent(context_);
    alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
  }
  ~Player() {
    for (auto& [id, source] : sources_) alDeleteSources(1, &source);
    for (const Fading& source : fading_) alDeleteSources(1, &source.name);
    for (auto& [file, buffer] : buffers_) alDeleteBuffers(1, &buffer.name);
    alcMakeContextCurrent(nullptr);
    if (context_) alcDestroyContext(context_);
    if (device_) alcCloseDevice(device_);
  }
  bool Works() const {  // never again after its card was unplugged
    ALCint isConnected = context_ != nullptr;
    if (isConnected) alcGetIntegerv(device_, ALC_CONNECTED, 1, &isConnected);
    return isConnected != 0;
  }

  void Play(const Scene& scene) {
    const Vector3 ahead = scene.ears.rotation * Vector3::Forward(), up = scene.ears.rotation * Vector3::Up();
    const float facing[] = {ahead.x, ahead.y, -ahead.z, up.x, up.y, -up.z};  // OpenAL's z points the other way
    SetVector(scene.ears.position, [](const float* v) { alListenerfv(AL_POSITION, v); });
    alListenerfv(AL_ORIENTATION, facing);
    alListenerf(AL_GAIN, scene.isPaused ? 0 : 1);

    const auto ended = std::erase_if(fading_, [](Fading& source) {
      if (--source.frames > 0) return false;
      alDeleteSources(1, &source.name);
      return true;
    });
    if (ended) ForgetMusic();
    std::erase_if(sources_, [&](auto& entry) {
      const bool goesOn = std::any_of(scene.sounds.begin(), scene.sounds.end(),
                                      [&](const Sound& sound) { return sound.id == entry.first; });
      if (goesOn) return false;
      alSourcef(entry.second, AL_GAIN, 0);
      fading_.push_back({entry.second});
      return true;
    });
    for (const Sound& sound : scene.sounds) {
      const auto known = sources_.find(sound.id);
      if (known != sources_.end()) Follow(known->second, sound);
      else Begin(sound);
    }
  }

 private:
  // A sound that is to end: deleted at once, it would end with a click.
  struct Fading {
    ALuint name;
    int frames = 6;  // until it is deleted
  };
  struct Buffer {
    std::shared_ptr<const std::string> file;  // keeps its address from being another's
    ALuint name;
    float seconds;
  };

  template <class Set>
  static void SetVector(const Vector3& value, Set set) {
    const float numbers[] = {value.x, value.y, -value.z};
    set(numbers);
  }

  // Only one channel can come from a place.
  const Buffer& BufferOf(const Sound& sound) {
    const auto [entry, isNew] = buffers_.try_emplace({sound.file.get(), sound.isFlat});
    Buffer& buffer = entry->second;
    if (!isNew) return buffer;
    SoundSamples decoded = DecodeSound(*sound.file);
    const auto channels = static_cast<size_t>(std::max(1, decoded.channels));
    if (channels > 2 || (channels == 2 && !sound.isFlat)) {
      for (size_t i = 0; i < decoded.samples.size() / channels; ++i) {
        int sum = 0;
        for (size_t c = 0; c < channels; ++c) sum += decoded.samples[i * channels + c];
        decoded.samples[i] = static_cast<int16_t>(sum / static_cast<int>(channels));
      }
      decoded.samples.resize(decoded.samples.size() / channels);
      decoded.channels = 1;
    }
    buffer.file = sound.file;
    alGenBuffers(1, &buffer.name);
    const auto perSecond = static_cast<float>(std::max(1, decoded.perSecond) * std::max(1, decoded.channels));
    buffer.seconds = static_cast<float>(decoded.samples.size()) / perSecond;
    alBufferData(buffer.name, decoded.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, decoded.samples.data(),
                 static_cast<ALsizei>(decoded.samples.size() * sizeof(int16_t)), std::max(1, decoded.perSecond));
    return buffer;
  }

  // A piece of music takes up to 21 MB, and each place has its own. OpenAL deletes none that a source still has.
  void ForgetMusic() {
    std::erase_if(buffers_, [](const auto& entry) {
      if (entry.second.seconds < 30) return false;
      alGetError();
      alDeleteBuffers(1, &entry.second.name);
      return alGetError() == AL_NO_ERROR;
    });
  }

  void Begin(const Sound& sound) {
    const Buffer& buffer = BufferOf(sound);
    ALuint source = 0;
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return;  // more than can be told apart: perhaps in the next frame
    sources_[sound.id] = source;
    alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer.name));
    alSourcei(source, AL_SOURCE_RELATIVE, sound.isFlat);
    Follow(source, sound);
    if (sound.played > 0.1 && buffer.seconds > 0)
      alSourcef(source, AL_SEC_OFFSET, std::fmod(static_cast<float>(sound.played), buffer.seconds));
    alSourcePlay(source);
  }

  static void Follow(ALuint source, const Sound& sound) {
    alSourcef(source, AL_GAIN, sound.volume);
    alSourcef(source, AL_PITCH, sound.pitch);
    alSourcei(source, AL_LOOPING, sound.loops);
    alSourcef(source, AL_REFERENCE_DISTANCE, std::max(0.01f, sound.fullWithin));
    SetVector(sound.position, [&](const float* v) { alSourcefv(source, AL_POSITION, v); });
  }

  struct KeyHash {
    size_t operator()(const std::pair<const std::string*, bool>& key) const {
      return std::hash<const void*>{}(key.first) * 2 + key.second;
    }
  };
  ALCdevice* device_;
  ALCcontext* context_;
  std::unordered_map<std::pair<const std::string*, bool>, Buffer, KeyHash> buffers_;
  std::unordered_map<uint32_t, ALuint> sources_;
  std::vector<Fading> fading_;
};

// ---------------------------------------------------------------- beside the game

Speaker::Speaker() {
  QuietLibraries();
  thread_ = std::thread([this] { Run(); });
}
Speaker::~Speaker() {
  {
    const std::lock_guard lock(mutex_);
    ends_ = true;
  }
  changed_.notify_one();
  thread_.join();
}

void Speaker::Run() {
  using Clock = std::chrono::steady_clock;
  constexpr std::chrono::seconds LOOK_EVERY{2};  // for a card, while there is none
  std::optional<Player> player(std::in_place);
  Clock::time_point lookedAt = Clock::now();
  bool isSilent = false;
  for (;;) {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return ends_ || next_; });
    if (ends_) return;
    const Scene scene = std::move(*next_);
    next_.reset();
    lock.unlock();
    if (!player->Works() && Clock::now() - lookedAt > LOOK_EVERY) {
      player.emplace();
      lookedAt = Clock::now();
    }
    const bool wasSilent = std::exchange(isSilent, !player->Works());
    if (!isSilent) player->Play(scene);
    else if (!wasSilent) LogInfo("Speaker", "there is no sound card; the game is silent");
  }
}

void Speaker::Hear(const SoundWorld& world) {
  Scene scene{.ears = world.Listener(), .isPaused = world.isPaused};
  for (const Voice& voice : world.Voices()) {
    const bool isFlat = voice.spatialBlend <= 0;
    // Half in space is half way to the ears.
    const Vector3 place = isFlat ? Vector3{} : Lerp(scene.ears.position, voice.position, voice.spatialBlend);
    if (auto file = voice.clip->Content())
      scene.sounds.push_back({voice.id, std::move(file), voice.volume, voice.pitch, voice.fullWithin, voice.loops,
                              isFlat, place, voice.played});
  }
  {
    const std::lock_guard lock(mutex_);
    next_ = std::move(scene);
  }
  changed_.notify_one();
}

}  // namespace device
