#include <gtest/gtest.h>

#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/MobileMovementJoystick.h"
#include "presentation/control/input/MobileTouchArea.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;
using engine::TouchPhase;

namespace {
// On phones, a unit of a layout is larger than a pixel: here 1.2 pixels.
constexpr float PIXELS = 1.2f;

struct Phone : TestWindow {
  explicit Phone(const std::string& widgets) : TestWindow(widgets) {
    Shared<engine::Input>().platform = engine::Platform::Mobile;
    engine::Interface::Current().ForceLayout();
    Frame();
    EXPECT_EQ(canvas->GetComponent<engine::Canvas>()->ScaleFactor(), PIXELS);
  }
  void Down(int64_t finger, Vector2 point) { hand.Finger(finger, TouchPhase::Began, point); }
  void Move(int64_t finger, Vector2 point) { hand.Finger(finger, TouchPhase::Moved, point); }
  void Up(int64_t finger, Vector2 point = {}) { hand.Finger(finger, TouchPhase::Ended, point); }
};
float Axis(std::string_view name) { return InputManager::GetAxis(name, false); }

// A stick in the middle of the screen, 200 units wide.
std::string Stick(const std::string& settings = "") {
  return R"({ "name": "Stick", "size": [200, 200], "Image": {},
    "MobileMovementJoystick": { "controllerBackground": "#Base", "controllerHandler": "#Knob")" +
         settings + R"( },
    "children": [ { "name": "Base", "size": [100, 100], "Image": {} }, { "name": "Knob", "size": [40, 40], "Image": {} } ] })";
}
const std::string AREA =
    R"({ "name": "Area", "anchor": "stretch", "Image": {}, "MobileSwipeArea": { "axisXName": "Mouse X", "axisYName": "Mouse Y" },
    "MobilePinchArea": { "sensitivity": 0.5 } },)";
constexpr Vector2 MIDDLE{640, 360};
}  // namespace

// ---------------------------------------------------------------- buttons and switches

TEST(MobileInputButton, LetsGoWhenItIsHiddenUnderTheFinger) {
  Phone phone(R"({ "name": "Jump", "size": [80, 80], "Image": {}, "MobileInputButton": { "keyName": "Jump" } })");
  const auto& group = *phone.Get<MobileInputButton>("Jump").gameObject->GetComponent<engine::GroupAlpha>();
  phone.Down(7, MIDDLE);
  EXPECT_TRUE(InputManager::GetButton("Jump"));
  EXPECT_EQ(group.alpha, 0.75f);
  phone.Get<MobileInputButton>("Jump").gameObject->SetActive(false);
  EXPECT_EQ(group.alpha, 1);
  phone.Frame();
  EXPECT_TRUE(!InputManager::GetButton("Jump") && InputManager::GetButtonUp("Jump"));
}

TEST(MobileInputToggle, HoldsItsButtonFromTouchToTouchAndNoLongerThanItLives) {
  Phone phone(R"({ "name": "Sprint", "size": [80, 80], "Image": {}, "MobileInputToggle": { "keyName": "Sprint" } },
                 { "name": "Walk", "anchor": "left", "size": [80, 80], "Image": {}, "MobileInputToggle": { "keyName": "Walk", "isOn": true } })");
  auto& sprint = phone.Get<MobileInputToggle>("Sprint");
  std::vector<bool> told;
  sprint.onToggle.Add(nullptr, [&](bool on) { told.push_back(on); });
  sprint.SetIsOn(false);
  for (const bool on : {true, false, true}) {
    phone.Down(1, MIDDLE);
    phone.Up(1, MIDDLE);
    EXPECT_EQ(InputManager::GetButton("Sprint"), on);
  }
  EXPECT_EQ(told, (std::vector{true, false, true}));
  engine::Destroy(*sprint.gameObject);
  phone.Frame();
  EXPECT_FALSE(InputManager::GetButton("Sprint"));

  EXPECT_FALSE(InputManager::GetButton("Walk")) << "one that is designed as on presses nothing";
  phone.Down(1, phone.hand.MiddleOf("Walk"));
  EXPECT_FALSE(phone.Get<MobileInputToggle>("Walk").IsOn());
}

TEST(MobileInputToggleAxis, KeepsTurningItsAxisWhileItIsOn) {
  Phone phone(R"({ "name": "Run", "size": [80, 80], "Image": {},
      "MobileInputToggleAxis": { "axisName": "Vertical", "axisValueWhenOff": 0.25, "axisValueWhileOn": 1 } })");
  phone.Down(1, MIDDLE);
  InputManager::SetAxis("Vertical", 0);  // as when a stick is released
  phone.Frame();
  EXPECT_EQ(Axis("Vertical"), 1);
  engine::Destroy(*phone.Get<MobileInputToggleAxis>("Run").gameObject);
  phone.Frame();
  EXPECT_EQ(Axis("Vertical"), 0.25f);
}

// ---------------------------------------------------------------- the stick

TEST(MobileMovementJoystick, TurnsItsAxesByHowFarTheHandleIsOut) {
  struct Case {
    const char* settings;
    Vector2 finger, handle, axes;  // in units from the first touch
  };
  for (const Case& c : {Case{"", {60, -30}, {60, -30}, {0.4f, -0.2f}},
                        {"", {300, 0}, {150, 0}, {1, 0}},
                        {R"(, "axisXScale": 0.5)", {300, 0}, {150, 0}, {0.5f, 0}},
                        {R"(, "useAxisY": false)", {212.132f, 212.132f}, {106.066f, 0}, {0.7071f, 9}},
                        {R"(, "movementRange": 0)", {50, 0}, {0, 0}, {0, 0}}}) {
    SCOPED_TRACE(c.settings);
    Phone phone(Stick(c.settings));
    const engine::Transform& knob = *phone.Get<engine::Rectangle>("Knob").transform;
    const engine::Transform& base = *phone.Get<engine::Rectangle>("Base").transform;
    InputManager::SetAxis("Vertical", 9);  // a stick leaves unused axes alone
    const Vector2 start = MIDDLE + Vector2{30, 20};
    phone.Down(5, start);
    EXPECT_EQ(knob.Position().XY(), start);
    EXPECT_EQ(base.Position().XY(), start);
    phone.Move(5, start + c.finger * PIXELS);
    EXPECT_NEAR(Distance(knob.Position().XY(), start + c.handle * PIXELS), 0, 0.01f);
    EXPECT_NEAR(Axis("Horizontal"), c.axes.x, 1e-4f);
    EXPECT_NEAR(Axis("Vertical"), c.axes.y, 1e-4f);
    phone.Up(5);
    EXPECT_EQ(knob.Position().XY(), MIDDLE);
    EXPECT_EQ(base.Position().XY(), MIDDLE);
    EXPECT_EQ(Axis("Horizontal"), 0);
  }
}

TEST(MobileMovementJoystick, ASwipingOneTellsForOneFrameHowFarTheFingerMoved) {
  Phone phone(Stick(R"(, "mode": "SwipeArea", "axisXScale": 5)"));
  float seen = 0;
  phone.At(engine::Stage::Animation).Add(nullptr, [&] { seen = Axis("Horizontal"); });
  phone.Down(1, MIDDLE);
  engine::Input::Current().Feed(engine::FingerTouched{1, TouchPhase::Moved, MIDDLE + Vector2{10, 0}});
  phone.Frame(0.02);
  EXPECT_NEAR(seen, 10 * PixelsToAxis(), 1e-4f);
  EXPECT_EQ(Axis("Horizontal"), 0);
  for (const float x : {13.0f, 15.0f})
    engine::Input::Current().Feed(engine::FingerTouched{1, TouchPhase::Moved, MIDDLE + Vector2{x, 0}});
  phone.Frame(0.1);
  EXPECT_NEAR(seen, 5 * PixelsToAxis(), 1e-4f) << "at any frame rate, and however often a screen tells of a finger";
}

TEST(MobileMovementJoystick, OnlyTheFingerThatHoldsItMovesIt) {
  Phone phone(Stick());
  auto& stick = phone.Get<MobileMovementJoystick>("Stick");
  phone.Down(1, MIDDLE);
  phone.Move(1, MIDDLE + Vector2{90 * PIXELS, 0});
  phone.Down(2, MIDDLE);
  phone.Move(2, MIDDLE - Vector2{90 * PIXELS, 0});
  phone.Up(2);
  EXPECT_NEAR(Axis("Horizontal"), 0.6f, 1e-4f);
  phone.Up(1);
  EXPECT_TRUE(!stick.IsDragging() && MobileMovementJoystick::JoystickTouches().empty());

  stick.SetInteractable(false);
  phone.Down(1, MIDDLE);
  EXPECT_FALSE(stick.IsDragging());
}

TEST(MobileMovementJoystick, HiddenWhileItIsHeldItLetsGo) {
  Phone phone(Stick(R"(, "useButtons": true, "buttonKeyNames": ["Sprint"], "setAsLastSiblingOnDrag": true)") +
              R"(, { "name": "Other" })");
  auto& stick = phone.Get<MobileMovementJoystick>("Stick");
  phone.Down(1, MIDDLE);
  phone.Move(1, MIDDLE + Vector2{90, 0});
  EXPECT_TRUE(InputManager::GetButton("Sprint"));
  EXPECT_EQ(stick.gameObject->SiblingIndex(), 1);
  stick.gameObject->SetActive(false);
  EXPECT_TRUE(!stick.IsDragging() && MobileMovementJoystick::JoystickTouches().empty());
  EXPECT_FALSE(InputManager::GetButton("Sprint"));
  EXPECT_EQ(Axis("Horizontal"), 0);
  EXPECT_EQ(stick.gameObject->SiblingIndex(), 0);
  stick.gameObject->SetActive(true);
  phone.Move(1, MIDDLE + Vector2{20, 0});
  EXPECT_EQ(Axis("Horizontal"), 0) << "the finger has to come down anew";
}

TEST(MobileMovementJoystick, WorksWithoutItsPictures) {
  Phone phone(
      R"({ "name": "Stick", "size": [200, 200], "Image": {}, "MobileMovementJoystick": { "hideWhileIdle": true } })");
  const auto& group = *phone.Get<MobileMovementJoystick>("Stick").gameObject->GetComponent<engine::GroupAlpha>();
  EXPECT_EQ(group.alpha, 0);
  phone.Down(1, MIDDLE);
  phone.Move(1, MIDDLE + Vector2{0, 75 * PIXELS});
  EXPECT_EQ(group.alpha, 1);
  EXPECT_NEAR(Axis("Vertical"), 0.5f, 1e-4f);
}

// ---------------------------------------------------------------- swipe and pinch

TEST(MobileSwipeArea, FollowsOneFingerThatNothingElseHolds) {
  Phone phone(AREA + Stick());
  const auto& area = phone.Get<MobileSwipeArea>("Area");
  phone.Down(1, {200, 200});
  for (const double frame : {0.01, 0.05}) {
    engine::Input::Current().Feed(engine::FingerTouched{1, TouchPhase::Moved, {212, 194}});
    phone.Frame(frame);
    EXPECT_NEAR(Axis("Mouse X"), 20, 1e-4f) << "as far on slow phones as on quick ones";
    EXPECT_NEAR(Axis("Mouse Y"), -10, 1e-4f);
    phone.Move(1, {200, 200});
  }
  phone.Frame();
  EXPECT_EQ(Axis("Mouse X"), 0) << "it rests";

  phone.Down(2, {900, 200});
  EXPECT_FALSE(area.IsDragging()) << "two fingers pinch";
  phone.Up(1);
  phone.Up(2);
  phone.Frame();

  phone.Down(1, MIDDLE);  // on the stick
  phone.Move(1, {100, 100});
  phone.Move(1, {200, 100});
  EXPECT_EQ(Axis("Mouse X"), 0);
  phone.Down(2, {1000, 300});
  phone.Move(2, {1010, 300});
  EXPECT_GT(Axis("Mouse X"), 0) << "the other thumb looks around meanwhile";
}

// On a slow phone, or by another thumb, no frame without a finger lies between the two.
TEST(MobileSwipeArea, ATouchRightAfterAnotherIsNoWayFromThere) {
  Phone phone(AREA + Stick());
  phone.Down(1, {200, 200});
  phone.Move(1, {212, 200});
  phone.Up(1, {212, 200});
  phone.Down(1, {900, 500});
  phone.Move(1, {912, 500});
  EXPECT_NEAR(Axis("Mouse X"), 20, 1e-4f);
  EXPECT_EQ(Axis("Mouse Y"), 0);
}

TEST(MobilePinchArea, TellsHowFastTwoFingersComeTogether) {
  Phone phone(AREA + Stick());
  phone.Down(1, {200, 200});
  phone.Down(2, {400, 200});
  EXPECT_TRUE(phone.Get<MobilePinchArea>("Area").IsZooming());
  engine::Input::Current().Feed(engine::FingerTouched{1, TouchPhase::Moved, {212, 200}});
  engine::Input::Current().Feed(engine::FingerTouched{2, TouchPhase::Moved, {388, 200}});
  phone.Frame(0.02);
  EXPECT_NEAR(Axis("Mouse ScrollWheel"), 20, 1e-3f);
  phone.Up(2);
  phone.Frame();
  EXPECT_FALSE(phone.Get<MobilePinchArea>("Area").IsZooming());
  EXPECT_EQ(Axis("Mouse ScrollWheel"), 0);
}

TEST(MobileTouchAreas, TakeTheMouseWhereThereIsNoTouchScreen) {
  TestWindow window(AREA + Stick());
  InputManager::UseMobileInputOnNonMobile() = true;
  window.hand.MoveTo({300, 400});
  window.hand.Press();
  engine::Input::Current().Feed(engine::PointerMoved{{312, 400}, {12, 0}});
  window.Frame(0.02);
  EXPECT_NEAR(Axis("Mouse X"), 20, 1e-4f);
  window.hand.MoveTo(MIDDLE);  // the stick is in front of the area
  EXPECT_EQ(Axis("Mouse X"), 0);
  EXPECT_FALSE(window.Get<MobileSwipeArea>("Area").IsDragging());
  window.hand.Release();

  window.hand.Press();
  window.hand.MoveTo({300, 300});
  EXPECT_FALSE(window.Get<MobileSwipeArea>("Area").IsDragging()) << "the mouse holds the stick";
  window.hand.Release();

  window.hand.MoveTo({300, 400});
  window.hand.Press(1);
  engine::Input::Current().Feed(engine::PointerMoved{{303.6f, 404.8f}, {3.6f, 4.8f}});  // 6 away from the corner, twice
  window.Frame(0.02);
  EXPECT_NEAR(Axis("Mouse ScrollWheel"), -10, 0.01f);
  window.Get<MobilePinchArea>("Area").SetEnabled(false);
  EXPECT_EQ(Axis("Mouse ScrollWheel"), 0);
}
