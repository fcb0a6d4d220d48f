// Draws for real, with a software driver and without a screen.
#include "device/Device.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/view/Texture.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

// An App that is drawn, and the picture it gives.
struct Studio {
  explicit Studio(const TestFiles& files = {}) : app(files) {
    Display::Current().resolution = {320, 180};
    device = device::Device::Open(app, device::Screen::Kind::Hidden);
  }
  const Texture& Shoot() {
    device->TakeEvents();
    app.Frame();
    const auto path = app.assets.Folder() / "shot.png";
    EXPECT_TRUE(device->SavePicture(path));
    device->Present();
    EXPECT_TRUE(picture.SetFile(ReadFile(path).value_or("")));
    return picture;
  }

  TestApp app;
  std::unique_ptr<device::Device> device;
  Texture picture;
};

}  // namespace

TEST(DeviceTest, DrawsIntoAPictureWithoutAScreen) {
  Studio studio;
  ASSERT_TRUE(studio.device) << "OpenGL ES 3 is missing";
  EXPECT_TRUE(studio.app.hasGraphicsDevice);
  const Texture& picture = studio.Shoot();
  EXPECT_EQ(picture.Width(), 320);
  EXPECT_EQ(picture.Height(), 180);
  EXPECT_EQ(Input::Current().screenWidth, 320);
}
