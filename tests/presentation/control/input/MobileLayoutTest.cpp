// The layout of the touch controls.
#include <gtest/gtest.h>

#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileInputConfigManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;
using engine::TouchPhase;

namespace {
struct Phone : TestWindow {
  explicit Phone(const std::string& widgets) : TestWindow(widgets) {
    Shared<engine::Input>().platform = engine::Platform::Mobile;
    engine::Interface::Current().ForceLayout();
    Frames(2);
  }
  void Tap(Vector2 point) {
    hand.Finger(9, TouchPhase::Began, point);
    hand.Finger(9, TouchPhase::Ended, point);
  }
  // A control of the game or of the editor.
  MobileInputConfig& Control(const char* in, const std::string& name) const {
    return *canvas->FindChild(in + ("/" + name))->GetComponent<MobileInputConfig>();
  }
};
std::string Pressed() {
  for (const char* name : {"Attack", "Jump", "Activate", "PickUpItem", "Reload", "FindEnemy", "SwitchEquipWeaponSet",
                           "Sprint", "ExitVehicle", "CameraRotate"})
    if (InputManager::GetButton(name)) return name;
  return "";
}
}  // namespace

TEST(MobileLayout, OneThumbWalksWhileTheOtherLooksAroundAndFights) {
  Phone phone(R"({ "name": "Controls", "template": "ui/mobile/Controls" })");
  const Vector2 stick = phone.hand.MiddleOf("Stick");
  phone.hand.Finger(1, TouchPhase::Began, stick);
  phone.hand.Finger(1, TouchPhase::Moved, stick + Vector2{0, 200});
  EXPECT_EQ(InputManager::GetAxis("Vertical", false), 1);
  EXPECT_FALSE(InputManager::GetButton("CameraRotate"));

  phone.hand.Finger(2, TouchPhase::Began, {700, 400});
  phone.hand.Finger(2, TouchPhase::Moved, {730, 400});
  EXPECT_GT(InputManager::GetAxis("Mouse X", false), 0.5f);
  EXPECT_TRUE(InputManager::GetButton("CameraRotate"));
  phone.hand.Finger(2, TouchPhase::Ended, {730, 400});

  EXPECT_FALSE(InputManager::GetButton("CameraRotate"));

  const Vector2 attack = phone.hand.MiddleOf("Attack");
  float turned = 0;
  phone.At(engine::Stage::Animation).Add(nullptr, [&] { turned += InputManager::GetAxis("Mouse X", false); });
  phone.hand.Finger(2, TouchPhase::Began, attack);
  EXPECT_TRUE(InputManager::GetButton("Attack"));
  phone.hand.Finger(2, TouchPhase::Moved, attack - Vector2{30, 0});
  EXPECT_LT(turned, -0.5f) << "who shoots takes aim with the same thumb";
  EXPECT_TRUE(InputManager::GetButton("CameraRotate"));
  phone.Tap(phone.hand.MiddleOf("Sprint"));
  EXPECT_TRUE(InputManager::GetButton("Sprint"));
  EXPECT_TRUE(phone.scenes.FindByName("On")->IsActiveInHierarchy());
  EXPECT_EQ(InputManager::GetAxis("Vertical", false), 1);
}

TEST(MobileLayout, OneThumbAimsWhateverTheOtherTouches) {
  Phone phone(R"({ "name": "Controls", "template": "ui/mobile/Controls" })");
  const Vector2 attack = phone.hand.MiddleOf("Attack"), besideTheStick{420, 420};
  float turned = 0;
  phone.At(engine::Stage::Animation).Add(nullptr, [&] { turned += InputManager::GetAxis("Mouse X", false); });
  phone.hand.Finger(1, TouchPhase::Began, attack);
  phone.hand.Finger(2, TouchPhase::Began, besideTheStick);
  phone.Frames(2);
  phone.hand.Finger(1, TouchPhase::Moved, attack - Vector2{30, 0});
  EXPECT_LT(turned, -0.5f) << "the other one rests";
  phone.hand.Finger(2, TouchPhase::Ended, besideTheStick);
  EXPECT_TRUE(InputManager::GetButton("CameraRotate"));
  phone.hand.Finger(1, TouchPhase::Ended, attack);
  EXPECT_FALSE(InputManager::GetButton("CameraRotate"));
}

TEST(MobileLayout, TheEditorMovesTheControlsInPlayAndPressesNone) {
  Phone phone(
      R"({ "name": "Play", "template": "ui/mobile/Controls" }, { "name": "LayoutEditor", "template": "ui/mobile/LayoutEditor" })");
  const auto configs = phone.canvas->FindChild("LayoutEditor/Controls")->GetComponentsInChildren<MobileInputConfig>();
  EXPECT_GE(configs.size(), 10u);
  std::set<std::string> keys;
  for (const MobileInputConfig* config : configs) {
    const Vector2 middle = Hand::MiddleOf(*config->gameObject);
    phone.hand.Finger(1, TouchPhase::Began, middle);
    EXPECT_EQ(Pressed(), "") << config->Name();
    phone.hand.Finger(1, TouchPhase::Moved, middle + Vector2{0, 40});
    EXPECT_EQ(InputManager::GetAxis("Vertical", false), 0);
    phone.hand.Finger(1, TouchPhase::Moved, middle + Vector2{0, 50});
    phone.hand.Finger(1, TouchPhase::Ended, middle + Vector2{0, 50});
    EXPECT_GT(config->CurrentPosition().y, 5) << config->Name();
    keys.insert(config->saveKey);
  }
  EXPECT_EQ(keys.size(), configs.size()) << "two controls are kept under one key";

  const auto& played = phone.Control("Play", "Jump");
  EXPECT_EQ(played.CurrentPosition(), Vector2{});
  phone.Tap(phone.hand.MiddleOf("ButtonSave"));
  EXPECT_GT(played.CurrentPosition().y, 5);
  phone.Tap(phone.hand.MiddleOf("ButtonClose"));
  EXPECT_FALSE(phone.canvas->FindChild("LayoutEditor")->IsActive());
}
