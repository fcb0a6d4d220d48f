// The window the game is seen in: SDL's window and OpenGL's context. What the player does there goes to the App's
// Input; how the game wants it to be comes from Display, Input and the App.
#pragma once

#include <filesystem>
#include <memory>

#include "engine/object/App.h"
#include "engine/view/Display.h"

struct SDL_Window;
union SDL_Event;

namespace device {

class Keyboard;

class Screen {
 public:
  // Null where there is no screen. Hidden: not shown, but pictures can be saved; machines without a screen have it too.
  enum class Kind : uint8_t { Window, Hidden };
  static std::unique_ptr<Screen> Open(engine::App& app, Kind kind);
  ~Screen();
  Screen(const Screen&) = delete;

  void TakeEvents();  // before a frame
  void Present();     // after it has been drawn

  bool HasFocus() const;
  bool IsMinimized() const;             // then no picture is visible
  int Width() const { return width_; }  // in pixels
  int Height() const { return height_; }

 private:
  Screen(engine::App& app, SDL_Window* window, void* context);
  void ListResolutions();
  void FollowWishes();
  void ApplyDisplay();
  void MeasureWindow();
  void PlayFingers(const SDL_Event& event);
  void LearnKeys();
  static int BeginText(void* screen, SDL_Event* event);  // called for each event as it comes
  engine::Vector2 ToPixels(float x, float y) const;

  engine::App& app_;
  std::unique_ptr<const Keyboard> keyboard_;
  SDL_Window* window_;
  void* context_;
  int width_ = 0, height_ = 0;
  engine::Vector2 pixelsPerUnit_{1, 1};  // of the window system's coordinates
  engine::ScreenMode mode_ = engine::ScreenMode::Windowed;
  engine::Resolution resolution_;
  int swapInterval_ = -1;
  bool mousePlaysFingers_ = false;  // where a phone is tried out that isn't one
  bool fingerStays_ = false;        // the right button's
  bool cursorLocked_ = false, cursorVisible_ = true, takesText_ = false;
  engine::Rect textArea_;
};

}  // namespace device
