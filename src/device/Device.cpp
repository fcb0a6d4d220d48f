#include "device/Device.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "device/FrameRenderer.h"
#include "device/Speaker.h"

namespace device {

using namespace engine;

// A software driver takes large buffers for each call and gives them back. The system hands out every page of them
// anew, which takes up to half of a frame: so the program keeps them.
static void KeepFreedMemory() {
#ifdef __GLIBC__
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
#endif
}

std::unique_ptr<Device> Device::Open(App& app, Screen::Kind kind) {
  const App::Use use(app);
  auto screen = Screen::Open(app, kind);
  if (!screen) return nullptr;
  std::unique_ptr<Device> device(new Device(app, std::move(screen)));
  if (kind == Screen::Kind::Hidden) return device;
  device->isSeen_ = true;
  device->speaker_ = std::make_unique<Speaker>();
  // Without a graphics card the game begins with pictures that are quickly drawn.
  if (IsWithoutCard()) {
    KeepFreedMemory();
    Quality::SetLevel(std::min(Quality::Level(), 1));
  }
  return device;
}

Device::Device(App& app, std::unique_ptr<Screen> screen)
    : app_(app), screen_(std::move(screen)), renderer_(std::make_unique<FrameRenderer>()) {
  SoundWorld::Current();  // takes its part in the frame before this does
  app.At(Stage::Draw).Add(&here_, [this] {
    if (speaker_) speaker_->Hear(SoundWorld::Current());
    if (IsDrawn()) Draw();
  });
}
Device::~Device() = default;

void Device::Draw() { renderer_->Draw(screen_->Width(), screen_->Height()); }

bool Device::SavePicture(const std::filesystem::path& path) {
  const App::Use use(app_);
  if (!IsDrawn()) Draw();
  return renderer_->SavePicture(path, screen_->Width(), screen_->Height());
}

}  // namespace device
