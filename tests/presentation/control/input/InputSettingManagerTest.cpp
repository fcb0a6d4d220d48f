#include "presentation/control/input/InputSettingManager.h"

#include <gtest/gtest.h>

#include "engine/base/Text.h"
#include "engine/object/GameObject.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;
using engine::KeyCode;
using Keys = std::vector<KeyCode>;

namespace {
// A program that reads the preferences of earlier ones with the same folder.
struct Program : TestApp {
  Program(const ::TestFolder& data, const std::string& settings)
      : TestApp({{"Keys", R"({ "InputSettingManager": { "settings": [)" + settings + "] } }"}}, {.data = data.path}),
        manager(*Open().GetComponent<InputSettingManager>()) {}
  GameObject& Open() { return engine::Instantiate(*assets.Load<GameObject>("Keys"), {.active = true}); }
  Keys Jump() const {
    const Keys* keys = InputSettingManager::KeysOf("Jump");
    return keys ? *keys : Keys{};
  }
  InputSettingManager& manager;
};
const std::string SPACE_AND_J = R"({ "keyName": "Jump", "keyCode": "Space" }, { "keyName": "Jump", "keyCode": "J" })";
}  // namespace

TEST(InputSettingManager, ChosenKeysOutliveTheProgram) {
  const TestFolder data;
  {
    Program program(data, SPACE_AND_J);
    EXPECT_EQ(program.Jump(), (Keys{KeyCode::Space, KeyCode::J}));
    program.manager.SetKeySetting("Jump", 0, KeyCode::K);
    EXPECT_EQ(program.preferences.GetInt("SETTING_KEY_BIND_Jump_0"), static_cast<int32_t>(KeyCode::K));
  }
  Program again(data, SPACE_AND_J);
  EXPECT_EQ(again.Jump(), (Keys{KeyCode::K, KeyCode::J}));
  again.manager.ResetSettings();
  again.manager.Setup();
  EXPECT_EQ(again.Jump(), (Keys{KeyCode::Space, KeyCode::J}));
}

TEST(InputSettingManager, WhatIsNoKeyInThePreferencesIsTheDefault) {
  const TestFolder data;
  Program program(data, SPACE_AND_J);
  program.preferences.SetInt("SETTING_KEY_BIND_Jump_0", 99999);
  program.preferences.SetInt("SETTING_KEY_BIND_Jump_1", -1);
  program.manager.Setup();
  EXPECT_EQ(program.Jump(), (Keys{KeyCode::Space, KeyCode::J}));
}

TEST(InputSettingManager, ADefaultThatTheNameHasAlreadyAddsNoKey) {
  const TestFolder data;
  Program program(data, R"({ "keyName": "Jump", "keyCode": "Space" }, )" + SPACE_AND_J);
  EXPECT_EQ(program.Jump(), (Keys{KeyCode::Space, KeyCode::J}));
  program.manager.settings.erase(program.manager.settings.begin());
  program.manager.SetKeySetting("Jump", 0, KeyCode::J);
  program.manager.Setup();
  EXPECT_EQ(program.Jump(), Keys{KeyCode::J});
}

TEST(InputSettingManager, PlacesThatDoNotExistAreLeftAlone) {
  const TestFolder data;
  Program program(data, SPACE_AND_J);
  for (const auto& [name, index] : {std::pair{"Jump", 2}, {"Jump", -1}, {"Fly", 0}}) {
    program.manager.SetKeySetting(name, index, KeyCode::K);
    EXPECT_FALSE(program.preferences.Has(program.manager.GetSaveKey(name, index)));
  }
  EXPECT_EQ(program.manager.Settings().size(), 1u);
  program.manager.settings.clear();
  program.manager.ResetSettings();
  EXPECT_EQ(program.Jump(), (Keys{KeyCode::Space, KeyCode::J})) << "without defaults, what is there stays";
}

TEST(InputSettingManager, TheFirstOneStays) {
  const TestFolder data;
  Program program(data, SPACE_AND_J);
  const Ref<GameObject> second = &program.Open();
  program.Frame();
  EXPECT_FALSE(second);
  EXPECT_EQ(InputSettingManager::Singleton(), &program.manager);
}
