// A real window for somebody's program, on the X server that DISPLAY names. What he presses goes through that server
// and comes back as everybody's does, time is real, and each window of the game is kept as a picture when it first
// opens. tests/play/hour plays so.
#pragma once

#include <chrono>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/input/InputEvents.h"
#include "engine/object/Component.h"
#include "tests/kit/TestApp.h"

namespace device {
class Device;
}

class RealWindow {
 public:
  // Whether stories are played so: KALVORA_PICTURES names the folder for the pictures.
  static bool IsWanted();
  // The port of games between friends, so that nobody else's game on this machine is in the way.
  static constexpr int PORT = 23770;

  explicit RealWindow(TestApp& app);
  ~RealWindow();

  void Do(const engine::InputEvent& event);
  double NextFrame();                     // waits until it is due; how many seconds it is after the last one
  void Picture(const std::string& name);  // of the next frame

  // How quickly frames were made and shown since the last time that this was asked.
  std::string Pace();

 private:
  using Clock = std::chrono::steady_clock;
  void EndFrame();
  void LookForWindows();

  TestApp& app_;
  std::unique_ptr<device::Device> device_;
  std::filesystem::path folder_;
  std::string wanted_;                     // a picture, by its name
  bool isWindow_ = false;                  // that has opened by itself ...
  engine::Ref<engine::Component> opened_;  // ... and may be closed again before it is pictured
  std::set<std::string> known_;            // windows that have been seen
  int pictures_ = 0, frames_ = 0;
  int settledAt_ = 0;  // the frame in which what has just opened stands still and is filled
  Clock::time_point lastFrame_ = Clock::now(), began_;
  std::vector<double> milliseconds_;  // of each frame
  engine::Object here_;
};
