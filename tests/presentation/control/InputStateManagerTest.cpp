#include "presentation/control/InputStateManager.h"

#include "engine/input/Input.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/TestApp.h"

using engine::KeyCode;
using Kalvora::InputManager, Kalvora::InputStateManager;

// Each letter is a frame of a quarter second. The key: # is down, ! goes down and up in one frame, ? is down and nobody
// asks. The result: P press, p is down, R release, H hold, . nothing.
TEST(InputStateManager, TellsATapFromAHold) {
  struct Case {
    const char *pressed, *told;
  };
  for (const auto& [pressed, told] : {Case{"#.....", "PR...."},                  //
                                      Case{"!.....", "PR...."},                  //
                                      Case{"##....", "PpR..."},                  //
                                      Case{"########..", "PpppH....."},          // a hold doesn't end as a tap
                                      Case{"####..#.", "PpppH.PR"},              // released in the frame of the hold
                                      Case{"######.#####..", "PpppH..PpppH.."},  // the next press counts anew
                                      Case{"######.?##..", "PpppH..ppR."}}) {
    TestApp app;
    engine::Input& input = app.Shared<engine::Input>();
    const KeyCode key = KeyCode::E;
    InputStateManager state(key);
    std::string heard;
    for (const char* frame = pressed; *frame; ++frame) {
      if (*frame != '.') input.Feed(engine::KeyPressed{key});
      if (*frame == '.' || *frame == '!') input.Feed(engine::KeyReleased{key});
      app.Frame(0.25);
      if (*frame == '?') continue;
      state.OnUpdate(0.25f);
      heard += state.IsPress() ? 'P' : state.IsPressed() ? 'p' : state.IsRelease() ? 'R' : state.IsHold() ? 'H' : '.';
      state.OnLateUpdate();
    }
    EXPECT_EQ(heard, told) << pressed;
  }
}

TEST(InputStateManager, AHoldOnTheScreenDoesntEndAsATap) {
  TestApp app;
  app.Shared<engine::Input>().platform = engine::Platform::Mobile;
  InputStateManager state("Activate");
  const auto frames = [&](int count, void (*touch)(std::string_view)) {  // amid the first of them
    std::string heard;
    for (int i = 0; i < count; ++i) {
      app.Frame(0.25);
      if (i == 0) touch("Activate");
      state.OnUpdate(0.25f);
      if (state.IsRelease() || state.IsHold()) heard += state.IsHold() ? 'H' : 'R';
      state.OnLateUpdate();
    }
    return heard;
  };
  for (const auto& [length, told] : {std::pair{6, "H"}, std::pair{2, "R"}, std::pair{6, "H"}}) {
    const std::string held = frames(length, &InputManager::SetButtonDown);
    EXPECT_EQ(held + frames(4, &InputManager::SetButtonUp), told) << length;
  }
}
