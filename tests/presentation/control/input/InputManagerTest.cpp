#include "presentation/control/input/InputManager.h"

#include <gtest/gtest.h>

#include "engine/object/GameObject.h"
#include "presentation/control/input/InputSettingManager.h"
#include "tests/kit/Hand.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {
const TestFiles KEYS = {{"Input", R"({ "class": "InputMap", "entries": [
                            { "name": "Jump", "positive": ["Mouse2"] }, { "name": "Reload", "positive": ["R"] },
                            { "name": "Horizontal", "positive": ["D"], "negative": ["A"], "speed": 1 } ] })"},
                        {"Keys", R"({ "InputSettingManager": { "settings": [
                            { "keyName": "Jump", "keyCode": "Space" }, { "keyName": "Jump", "keyCode": "J" },
                            { "keyName": "Crawl", "keyCode": "Z" } ] } })"}};

GameObject& MakeKeys(TestApp& app) {
  return engine::Instantiate(*app.assets.Load<GameObject>("Keys"), {.active = true});
}

struct Phone : TestApp {
  Phone() : TestApp(KEYS) {
    Shared<engine::Input>().platform = engine::Platform::Mobile;
    Frame();
  }
};
struct Answer {
  bool down, held, up;
  bool operator==(const Answer&) const = default;
};
Answer Ask(std::string_view name) {
  return {InputManager::GetButtonDown(name), InputManager::GetButton(name), InputManager::GetButtonUp(name)};
}
}  // namespace

TEST(InputManager, APressOnTheScreenShowsInTheNextFrameAndOnlyThere) {
  Phone phone;
  InputManager::SetButtonDown("Jump");
  EXPECT_EQ(Ask("Jump"), (Answer{false, true, false}));
  phone.Frame();
  EXPECT_EQ(Ask("Jump"), (Answer{true, true, false}));
  InputManager::SetButtonDown("Jump");  // another control presses it, too
  phone.Frame();
  EXPECT_EQ(Ask("Jump"), (Answer{false, true, false}));
  InputManager::SetButtonUp("Jump");
  phone.Frame();
  EXPECT_EQ(Ask("Jump"), (Answer{false, false, true}));

  InputManager::SetButtonDown("Tap");
  InputManager::SetButtonUp("Tap");
  phone.Frame();
  EXPECT_EQ(Ask("Tap"), (Answer{true, false, true})) << "a tap within one frame isn't lost";
  phone.Frame();
  EXPECT_EQ(Ask("Tap"), (Answer{false, false, false}));
}

TEST(InputManager, OnlyTheControlsOnTheScreenCountOnAPhone) {
  Phone phone;
  MakeKeys(phone);
  phone.Shared<engine::Input>().Feed(engine::KeyPressed{KeyCode::Space});
  phone.Shared<engine::Input>().Feed(engine::KeyPressed{KeyCode::D});
  phone.Frame();
  EXPECT_FALSE(InputManager::GetButton("Jump") || InputManager::GetButtonDown("Jump"));
  EXPECT_EQ(InputManager::GetAxis("Horizontal", true), 0);
  for (const auto& [value, sign] : {std::pair{0.3f, 1.0f}, {-0.01f, -1.0f}, {0.0f, 0.0f}}) {
    InputManager::SetAxis("Horizontal", value);
    EXPECT_EQ(InputManager::GetAxis("Horizontal", true), sign);
    EXPECT_EQ(InputManager::GetAxis("Horizontal", false), value);
  }
}

TEST(InputManager, OnADesktopAnyBoundKeyOrTheProjectsOwnAnswers) {
  TestApp app(KEYS);
  GameObject& keys = MakeKeys(app);
  engine::Input& input = engine::Input::Current();
  InputManager::SetButtonDown("Reload");
  InputManager::SetAxis("Horizontal", 1);
  app.Frame();
  EXPECT_EQ(Ask("Reload"), (Answer{false, false, false})) << "nobody reads what the controls on the screen write";
  EXPECT_EQ(InputManager::GetAxis("Horizontal", false), 0);
  EXPECT_EQ(Ask("Fly"), (Answer{false, false, false}));
  EXPECT_EQ(InputManager::GetAxis("Fly", true), 0);

  input.Feed(engine::KeyPressed{KeyCode::J});  // the second of its two keys
  input.Feed(engine::KeyPressed{KeyCode::D});
  app.Frame(0.25);
  EXPECT_EQ(Ask("Jump"), (Answer{true, true, false}));
  EXPECT_EQ(InputManager::GetAxis("Horizontal", true), 1);
  EXPECT_EQ(InputManager::GetAxis("Horizontal", false), 0.25f);
  input.Feed(engine::KeyReleased{KeyCode::J});
  app.Frame();
  EXPECT_EQ(Ask("Jump"), (Answer{false, false, true}));
  input.Feed(engine::PointerButton{2, true});
  app.Frame();
  EXPECT_EQ(Ask("Jump"), (Answer{true, true, false}));

  EXPECT_TRUE(InputManager::HasInputSetting("Crawl"));
  engine::Destroy(keys);
  input.Feed(engine::KeyPressed{KeyCode::Z});
  input.Feed(engine::KeyPressed{KeyCode::R});
  app.Frame();
  EXPECT_FALSE(InputManager::HasInputSetting("Crawl") || InputManager::GetButton("Crawl"));
  EXPECT_TRUE(InputManager::GetButton("Reload"));
}

TEST(InputManager, TheControlsOnTheScreenCanBeTriedOutOnADesktop) {
  TestApp app(KEYS);
  EXPECT_FALSE(InputManager::IsMobileInput());
  InputManager::UseMobileInputOnNonMobile() = true;
  EXPECT_TRUE(InputManager::IsMobileInput());
}
