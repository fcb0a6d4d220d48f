// Everything between the game and the player's eyes, ears and hands: the window, what is drawn in it, and the sound.
//
//   if (auto device = Device::Open(app, Screen::Kind::Window)) ...      null where there is no screen
//   while (!app.IsQuitting()) {
//     device->TakeEvents();
//     app.Step(seconds);       draws and sounds, at Stage::Draw
//     device->Present();
//   }
#pragma once

#include "device/Screen.h"

namespace device {

class FrameRenderer;
class Speaker;

class Device {
 public:
  static std::unique_ptr<Device> Open(engine::App& app, Screen::Kind kind);
  ~Device();

  void TakeEvents() { screen_->TakeEvents(); }
  void Present() {
    if (!IsMinimized()) screen_->Present();
  }
  bool HasFocus() const { return screen_->HasFocus(); }
  bool IsMinimized() const { return screen_->IsMinimized(); }  // then nothing is drawn, and Present doesn't wait

  // This frame as a PNG file; before Present. False, with a line in the log, when it can't be written.
  bool SavePicture(const std::filesystem::path& path);

 private:
  Device(engine::App& app, std::unique_ptr<Screen> screen);
  bool IsDrawn() const { return isSeen_ && !IsMinimized(); }
  void Draw();

  engine::App& app_;
  std::unique_ptr<Screen> screen_;
  std::unique_ptr<FrameRenderer> renderer_;
  std::unique_ptr<Speaker> speaker_;  // none when the screen is hidden
  bool isSeen_ = false;               // or else only saved pictures are drawn
  engine::Object here_;               // what the App calls ends with it
};

}  // namespace device
