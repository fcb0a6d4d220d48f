#include "ui/framework/UIKeyBinding.h"

#include <gtest/gtest.h>

#include "core/GenericUtils.h"
#include "presentation/control/input/InputManager.h"
#include "presentation/control/input/InputSettingManager.h"
#include "tests/kit/TestWindow.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {
struct Page : TestWindow {
  Page()
      : TestWindow(R"(
          { "name": "Manager", "InputSettingManager": { "settings": [ { "keyName": "Jump", "keyCode": "Space" } ] } },
          { "name": "Jump", "template": "ui/settings/Key", "size": [300, 34], "keyName": "Jump" },
          { "name": "Other", "template": "ui/Button", "anchor": "top", "text": "Other" },
          { "name": "Page", "anchor": "left", "UIKeyBindings": {}, "children": [
            { "name": "Defaults", "template": "ui/Button", "text": "Defaults", "onClick": "#Page.OnClickDefaults" } ] })") {
  }
  KeyCode Jump() const { return InputSettingManager::KeysOf("Jump")->front(); }
  const std::string& Shown() const { return Get<TextWrapper>("KeyText").GetText(); }
};
}  // namespace

TEST(UIKeyBinding, TakesTheNextKeyThatIsPressedAndKeepsIt) {
  Page page;
  EXPECT_EQ(page.Shown(), "Space");
  page.hand.Click("Key");
  EXPECT_EQ(page.Shown(), "Press a key");
  page.hand.Key(KeyCode::LeftShift);
  EXPECT_EQ(page.Shown(), "Left Shift");
  EXPECT_TRUE(GenericUtils::IsFocusInputField()) << "the key means nothing else";
  page.Frame();
  EXPECT_FALSE(GenericUtils::IsFocusInputField());
  EXPECT_EQ(page.preferences.GetInt("SETTING_KEY_BIND_Jump_0"), static_cast<int32_t>(KeyCode::LeftShift));
  page.Shared<engine::Input>().Feed(engine::KeyPressed{KeyCode::LeftShift});
  page.Frame();
  EXPECT_TRUE(InputManager::GetButtonDown("Jump"));

  page.hand.Key(KeyCode::Return);  // it is still selected
  page.hand.Key(KeyCode::Tab);     // usually goes to the next control
  EXPECT_EQ(page.Jump(), KeyCode::Tab);
  page.hand.Click("Key");
  page.hand.Click("Key", 1);
  EXPECT_EQ(page.Jump(), KeyCode::Mouse1);

  page.hand.Click("Defaults");
  EXPECT_EQ(page.Shown(), "Space");
  page.Shared<engine::Input>().printed = {{KeyCode::Space, KeyCode::Z}};
  page.Frame();
  EXPECT_EQ(page.Shown(), "Z") << "what the player reads on it";
}

TEST(UIKeyBinding, ThePlayerMayThinkAgain) {
  Page page;
  page.hand.Click("Key");
  page.hand.Key(KeyCode::Escape);
  EXPECT_EQ(page.Shown(), "Space");
  page.hand.Click("Key");
  page.hand.Click("Other");
  page.hand.Key(KeyCode::K);
  EXPECT_EQ(page.Jump(), KeyCode::Space);
  EXPECT_EQ(page.Shown(), "Space");
}

// The view turns and one aims with the same button; that is meant so. Jumping and talking aren't.
TEST(UIKeyBinding, MarksAKeyThatDoesTwoThings) {
  TestWindow page(R"(
      { "name": "Manager", "InputSettingManager": { "settings": [
        { "keyName": "Jump", "keyCode": "Space" }, { "keyName": "Activate", "keyCode": "E" },
        { "keyName": "Fire2", "keyCode": "Mouse1" }, { "keyName": "CameraRotate", "keyCode": "Mouse1" } ] } },
      { "name": "Page", "size": [300, 200], "column": [
        { "name": "Jump", "template": "ui/settings/Key", "keyName": "Jump" },
        { "name": "Activate", "template": "ui/settings/Key", "keyName": "Activate" },
        { "name": "Fire2", "template": "ui/settings/Key", "keyName": "Fire2" } ] })");
  const auto isMarked = [&](const char* name) {
    const auto* binding = page.Get<Component>(name).gameObject->GetComponentInChildren<UIKeyBinding>();
    return binding->uiTextKey->GetColor() == binding->disputedColor;
  };
  const auto marked = [&] {
    page.Frame();
    return std::vector{isMarked("Jump"), isMarked("Activate"), isMarked("Fire2")};
  };
  EXPECT_EQ(marked(), (std::vector{false, false, false}));
  InputSettingManager::Singleton()->SetKeySetting("Jump", 0, KeyCode::E);
  EXPECT_EQ(marked(), (std::vector{true, true, false}));
  InputSettingManager::Singleton()->ResetSettings();
  EXPECT_EQ(marked(), (std::vector{false, false, false}));
}

// Every action must have a line in the settings, so that players can choose its key.
TEST(UIKeyBinding, TheSettingsShowEveryAction) {
  TestApp app({}, {.assets = KALVORA_SOURCE_DIR "/assets"});
  std::set<std::string> shown, known;
  for (const auto* line : app.assets.Load<GameObject>("ui/settings/Keys")->GetComponentsInChildren<UIKeyBinding>(true))
    shown.insert(line->keyName);
  for (const auto& setting : app.assets.Load<InputSettingManager>("InputSettings")->settings)
    known.insert(setting.keyName);
  EXPECT_EQ(shown, known);
}
