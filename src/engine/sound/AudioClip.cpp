#include "engine/sound/AudioClip.h"

#include <stb/stb_vorbis.h>

#include <cstdlib>

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

static const Register<AudioClip> registered;
static const AssetFile<AudioClip> ogg(".ogg");

static const unsigned char* Bytes(std::string_view content) {
  return reinterpret_cast<const unsigned char*>(content.data());
}

const AudioClip& AudioClip::Measured() const {
  if (std::exchange(measured_, true) || File().empty()) return *this;
  auto content = App::Current().assets.ReadContent(File());
  stb_vorbis* sound =
      content ? stb_vorbis_open_memory(Bytes(*content), static_cast<int>(content->size()), nullptr, nullptr) : nullptr;
  if (!sound) {
    LogError("Assets", Str(File(), " is no sound"));
    return *this;
  }
  length_ = stb_vorbis_stream_length_in_seconds(sound);
  stb_vorbis_close(sound);
  content_ = std::make_shared<const std::string>(std::move(*content));
  return *this;
}

SoundSamples DecodeSound(std::string_view file) {
  SoundSamples sound;
  short* samples = nullptr;
  const int count =
      stb_vorbis_decode_memory(Bytes(file), static_cast<int>(file.size()), &sound.channels, &sound.perSecond, &samples);
  if (count > 0) sound.samples.assign(samples, samples + static_cast<ptrdiff_t>(count) * sound.channels);
  std::free(samples);
  return sound;
}

}  // namespace engine
