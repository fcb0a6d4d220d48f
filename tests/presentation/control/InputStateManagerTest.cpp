#include "presentation/control/InputStateManager.h"

#include "engine/input/Input.h"
#include "tests/kit/TestApp.h"

using engine::KeyCode;
using Kalvora::InputStateManager;

// Each letter is a frame of a quarter second. The key: # is down, ! goes down and up in one frame. The result: P press,
// p is down, R release, H hold, . nothing.
TEST(InputStateManager, TellsATapFromAHold) {
  struct Case {
    const char *pressed, *told;
  };
  for (const auto& [pressed, told] : {Case{"#.....", "PR...."},                   //
                                      Case{"!.....", "PR...."},                   //
                                      Case{"##....", "PpR..."},                   //
                                      Case{"########..", "PpppH....."},           // a hold doesn't end as a tap
                                      Case{"####..#.", "PpppH.PR"},               // released in the frame of the hold
                                      Case{"######.#####..", "PpppH..PpppH.."}})  // the next press counts anew
  {
    TestApp app;
    engine::Input& input = app.Shared<engine::Input>();
    const KeyCode key = KeyCode::E;
    InputStateManager state(key);
    std::string heard;
    for (const char* frame = pressed; *frame; ++frame) {
      if (*frame != '.') input.Feed(engine::KeyPressed{key});
      if (*frame != '#') input.Feed(engine::KeyReleased{key});
      app.Frame(0.25);
      state.OnUpdate(0.25f);
      heard += state.IsPress() ? 'P' : state.IsPressed() ? 'p' : state.IsRelease() ? 'R' : state.IsHold() ? 'H' : '.';
      state.OnLateUpdate();
    }
    EXPECT_EQ(heard, told) << pressed;
  }
}
