// A sound from an OGG file: every .ogg below assets/ is one. "clip": "art/sounds/hit_1".
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/object/Assets.h"

namespace engine {

class AudioClip : public Described<AudioClip, Asset> {
 public:
  float Length() const { return Measured().length_; }  // in seconds; 0 for a file that is no sound

  // The file itself, for the sound device; shared by all sources. None when it can't be read.
  std::shared_ptr<const std::string> Content() const { return Measured().content_; }

 private:
  const AudioClip& Measured() const;

  mutable bool measured_ = false;
  mutable std::shared_ptr<const std::string> content_;
  mutable float length_ = 0;
};

// What a file sounds like: samples from -32768 to 32767, channels side by side. Empty for one that is no sound. May be
// called from any thread.
struct SoundSamples {
  int32_t channels = 0, perSecond = 0;
  std::vector<int16_t> samples;
};
SoundSamples DecodeSound(std::string_view ogg);

}  // namespace engine
