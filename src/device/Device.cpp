#include "device/Device.h"

#include "device/Painter.h"

namespace device {

using namespace engine;

std::unique_ptr<Device> Device::Open(App& app, Screen::Kind kind) {
  const App::Use use(app);
  auto screen = Screen::Open(app, kind);
  return screen ? std::unique_ptr<Device>(new Device(app, std::move(screen))) : nullptr;
}

Device::Device(App& app, std::unique_ptr<Screen> screen)
    : screen_(std::move(screen)), painter_(std::make_unique<Painter>()) {
  app.At(Stage::Draw).Add(nullptr, [this] { painter_->Draw(screen_->Width(), screen_->Height()); });
}
Device::~Device() = default;

bool Device::SavePicture(const std::filesystem::path& path) const {
  return painter_->SavePicture(path, screen_->Width(), screen_->Height());
}

}  // namespace device
