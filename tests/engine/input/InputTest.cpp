#include "engine/input/Input.h"

#include <gtest/gtest.h>

#include "tests/kit/TestApp.h"

using namespace engine;

namespace {
const TestFiles MAP = {{"Input", R"({ "class": "InputMap", "entries": [
    { "name": "Horizontal", "positive": ["D", "RightArrow"], "negative": ["A"], "speed": 4 },
    { "name": "Jump", "positive": ["Space"] }, { "name": "Jump", "positive": ["Mouse2"] },
    { "name": "Mouse X", "source": "PointerX", "scale": 0.5 }, { "name": "Mouse Y", "source": "PointerY", "scale": -2 } ] })"}};
}  // namespace

TEST(InputTest, AKeyIsPressedForOneFrameAndHeldUntilItGoesUp) {
  TestApp app;
  Input& input = Input::Current();
  input.Feed(KeyPressed{KeyCode::Space});
  EXPECT_FALSE(input.IsHeld(KeyCode::Space)) << "events wait for the next frame";
  app.Frame();
  EXPECT_TRUE(input.IsPressed(KeyCode::Space) && input.IsHeld(KeyCode::Space));
  input.Feed(KeyPressed{KeyCode::Space, true});
  app.Frame();
  EXPECT_TRUE(!input.IsPressed(KeyCode::Space) && input.IsHeld(KeyCode::Space)) << "a repeated key isn't pressed anew";
  input.Feed(WindowFocused{false});
  app.Frame();
  EXPECT_TRUE(input.IsReleased(KeyCode::Space) && !input.IsHeld(KeyCode::Space))
      << "without focus nobody tells the release";

  input.Feed(KeyPressed{KeyCode::Escape});
  app.Frame();
  input.Swallow(KeyCode::Escape);
  input.Feed(KeyPressed{KeyCode::Escape, true});
  app.Frame();
  EXPECT_FALSE(input.IsPressed(KeyCode::Escape) || input.IsHeld(KeyCode::Escape)) << "a dialog took it, however long";

  input.Feed(PointerButton{1, true});
  input.Feed(PointerButton{1, false});
  app.Frame();
  EXPECT_TRUE(input.IsPressed(KeyCode::Mouse1) && input.IsHeld(KeyCode::Mouse1)) << "a tap takes two frames";
  app.Frame();
  EXPECT_TRUE(input.IsReleased(KeyCode::Mouse1) && !input.IsHeld(KeyCode::Mouse1));
}

TEST(InputTest, NamesAnswerRawSmoothedOrNone) {
  TestApp app(MAP);
  Input& input = Input::Current();
  app.Frame();
  EXPECT_EQ(input.Axis("Vertical"), std::nullopt);
  EXPECT_EQ(input.Held("Fly"), std::nullopt);
  EXPECT_EQ(input.Held("Jump"), false);

  input.Feed(KeyPressed{KeyCode::D});
  input.Feed(PointerMoved{{5, 5}, {8, 3}});
  input.Feed(PointerButton{2, true});
  app.Frame(0.125);
  EXPECT_EQ(input.AxisRaw("Horizontal"), 1);
  EXPECT_EQ(input.Axis("Horizontal"), 0.5f);
  EXPECT_EQ(input.Pressed("Jump"), true) << "any entry of the name will do";
  EXPECT_EQ(input.Axis("Mouse X"), 4);
  EXPECT_EQ(input.Axis("Mouse Y"), -6);
  input.Feed(KeyReleased{KeyCode::D});
  input.Feed(KeyPressed{KeyCode::A});
  app.Frame(0.125);
  EXPECT_EQ(input.Axis("Horizontal"), -0.5f) << "turning round begins at 0";
}

TEST(InputTest, APressIsForWhatLiesUnderThePointerThen) {
  TestApp app;
  Input& input = Input::Current();
  input.Feed(PointerMoved{{5, 5}, {5, 5}});
  input.Feed(PointerButton{0, true});
  input.Feed(PointerMoved{{30, 5}, {25, 0}});
  app.Frame();
  EXPECT_TRUE(input.IsPressed(KeyCode::Mouse0));
  EXPECT_EQ(input.PointerPosition(), Vector2(5, 5));
  app.Frame();
  EXPECT_EQ(input.PointerPosition(), Vector2(30, 5));
  input.cursorLocked = true;
  input.Feed(PointerMoved{{90, 5}, {60, 0}});
  app.Frame();
  EXPECT_EQ(input.PointerMovement(), Vector2(60, 0));
  EXPECT_EQ(input.PointerPosition(), Vector2(30, 5)) << "it turns the view instead";
}

TEST(InputTest, SimulatedValuesComeFirst) {
  TestApp app(MAP);
  Input& input = Input::Current();
  input.Feed(KeyPressed{KeyCode::D});
  input.SimulateAxis("Horizontal", -0.25f);
  input.SimulateButton("Dance", true);
  app.Frame();
  EXPECT_EQ(input.Axis("Horizontal"), -0.25f);
  EXPECT_EQ(input.AxisRaw("Horizontal"), -1);
  EXPECT_EQ(input.Pressed("Dance"), true);
  app.Frame();
  EXPECT_EQ(input.Pressed("Dance"), false);
  EXPECT_EQ(input.Held("Dance"), true);
  input.StopSimulating("Horizontal");
  EXPECT_EQ(input.AxisRaw("Horizontal"), 1);
}

TEST(InputTest, FingersKeepTheirNumbersAndTheFirstIsThePointer) {
  TestApp app;
  Input& input = Input::Current();
  input.Feed(FingerTouched{900, TouchPhase::Began, {10, 10}});
  input.Feed(FingerTouched{901, TouchPhase::Began, {50, 50}});
  app.Frame();
  ASSERT_EQ(input.Touches().size(), 2u);
  EXPECT_EQ(input.Touches()[1].id, 1);
  EXPECT_TRUE(input.IsPressed(KeyCode::Mouse0));
  input.Feed(FingerTouched{900, TouchPhase::Ended, {12, 10}});
  input.Feed(FingerTouched{901, TouchPhase::Moved, {50, 58}});
  app.Frame();
  EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Ended) << "an ended touch shows for one frame";
  EXPECT_EQ(input.Touches()[1].movement, Vector2(0, 8));
  EXPECT_TRUE(input.IsReleased(KeyCode::Mouse0));
  EXPECT_EQ(input.PointerPosition(), Vector2(12, 10));
  EXPECT_EQ(input.PointerMovement(), Vector2(2, 0));
  app.Frame();
  ASSERT_EQ(input.Touches().size(), 1u);
  EXPECT_EQ(input.Touches()[0].id, 1);
  EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Stationary);
  EXPECT_EQ(input.Touches()[0].movement, Vector2());

  input.Feed(FingerTouched{902, TouchPhase::Began, {10, 10}});
  input.Feed(FingerTouched{902, TouchPhase::Ended, {10, 10}});
  for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
    app.Frame();
    EXPECT_EQ(input.Touches()[1].phase, phase) << "a tap takes two frames";
  }
  input.Feed(WindowFocused{false});
  app.Frame();
  EXPECT_EQ(input.Touches().at(0).phase, TouchPhase::Canceled) << "without focus nobody tells its end";
}
