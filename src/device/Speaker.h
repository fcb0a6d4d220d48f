// Makes the sounds of an App heard, with OpenAL. Opening the sound card, reading files and mixing all happen beside the
// game: a thread gets a list of what is to be heard after each frame.
#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "engine/sound/SoundWorld.h"

namespace device {

class Speaker {
 public:
  Speaker();
  ~Speaker();
  Speaker(const Speaker&) = delete;

  void Hear(const engine::SoundWorld& world);

 private:
  struct Sound {
    uint32_t id;
    std::shared_ptr<const std::string> file;
    float volume, pitch, fullWithin;
    bool loops, isFlat;
    engine::Vector3 position;
    double played;
  };
  struct Scene {
    std::vector<Sound> sounds;
    engine::SoundWorld::Ears ears;
    bool isPaused = false;
  };
  class Player;
  void Run();

  std::mutex mutex_;
  std::condition_variable changed_;
  std::optional<Scene> next_;
  bool ends_ = false;
  std::thread thread_;  // last: it uses the others
};

}  // namespace device
