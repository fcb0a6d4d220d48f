// A real window for one program, on the X server that DISPLAY names. Keys and pointer go through that server as a
// person's do, and time is real. Each window of the game is saved as a picture when it first opens. tests/play/hour
// uses it.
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
  // Whether tests should play in a real window: KALVORA_PICTURES is set. It names the folder for the pictures.
  static bool IsWanted();
  // The port of games between friends, apart from that of other games on this machine.
  static constexpr int PORT = 23770;

  explicit RealWindow(TestApp& app);
  ~RealWindow();

  void Do(const engine::InputEvent& event);
  double NextFrame();                     // waits until the frame is due; returns the seconds since the last one
  void Picture(const std::string& name);  // saves the next frame

  // How long frames took since the last call, as text.
  std::string Pace();

 private:
  using Clock = std::chrono::steady_clock;
  void EndFrame();
  void LookForWindows();

  TestApp& app_;
  std::unique_ptr<device::Device> device_;
  std::filesystem::path folder_;
  std::string wanted_;                     // the name of the picture that is saved next
  bool isWindow_ = false;                  // the picture is of a window that opened by itself ...
  engine::Ref<engine::Component> opened_;  // ... this one, which may close again before its picture is made
  std::set<std::string> known_;            // windows that have their picture
  int pictures_ = 0, frames_ = 0;
  int settledAt_ = 0;  // the frame by which a window that has just opened is filled and stands still
  Clock::time_point lastFrame_ = Clock::now(), began_;
  std::vector<double> milliseconds_;  // of each frame
  engine::Object here_;
};
