// The player's screen: how the game wants to fill it, and what it can do. The device brings its window in line with
// every change, and keeps the sizes true when the player resizes it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine {

enum class ScreenMode : int32_t { ExclusiveFullScreen, FullScreenWindow, MaximizedWindow, Windowed };

struct Resolution {
  int32_t width = 0, height = 0;
  int32_t refreshRate = 0;  // in Hz; 0: whatever the screen does
  constexpr bool operator==(const Resolution&) const = default;
};

class Display {
 public:
  static Display& Current();

  std::string title;  // of the window
  ScreenMode mode = ScreenMode::Windowed;
  Resolution resolution{1280, 720};     // of the window, or of the whole screen
  std::vector<Resolution> resolutions;  // what the screen offers, small ones first; empty without a screen
};

}  // namespace engine
