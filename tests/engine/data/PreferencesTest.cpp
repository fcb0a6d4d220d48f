#include "engine/data/Preferences.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

// Each test has a temporary folder of its own.
class PreferencesTest : public testing::Test {
 protected:
  PreferencesTest() {
    std::string pattern = testing::TempDir() + "preferencesXXXXXX";
    folder = mkdtemp(pattern.data());
    file = folder / "preferences.json";
  }
  ~PreferencesTest() override { std::filesystem::remove_all(folder); }
  std::filesystem::path folder, file;
};

TEST_F(PreferencesTest, ValuesAndTheirTypesSurviveARestart) {
  Preferences(file).SetInt("old", 1);
  {
    Preferences preferences(file);
    preferences.SetInt("shadows", -2);
    preferences.SetFloat("volume", 1);
    preferences.SetFloat("speed", 0.1f);
    preferences.SetText("name", "\"Él\"\n");
    preferences.Delete("old");
  }
  const Preferences preferences(file);
  EXPECT_EQ(preferences.GetInt("shadows"), -2);
  EXPECT_EQ(preferences.GetFloat("volume"), 1);
  EXPECT_EQ(preferences.GetFloat("speed"), 0.1f);
  EXPECT_EQ(preferences.GetText("name"), "\"Él\"\n");
  EXPECT_FALSE(preferences.Has("old"));
  EXPECT_EQ(preferences.GetInt("old", 7), 7);
  EXPECT_EQ(preferences.GetInt("volume", 7), 7) << "a float is no int";
}

TEST_F(PreferencesTest, ChangesAreWrittenTogetherAfterASecond) {
  Preferences preferences(file);
  preferences.Step(0);
  preferences.SetInt("a", 1);
  preferences.Step(10);
  preferences.SetInt("b", 1);
  preferences.Step(10.9);
  EXPECT_FALSE(std::filesystem::exists(file));
  preferences.Step(11);
  EXPECT_TRUE(Preferences(file).Has("b"));

  std::filesystem::remove(file);
  preferences.SetInt("b", 1);
  preferences.Step(12);
  preferences.Step(20);
  EXPECT_FALSE(std::filesystem::exists(file)) << "nothing changed, so nothing is written";
}

TEST_F(PreferencesTest, TwoWindowsKeepEachOthersChanges) {
  Preferences(file).SetInt("volume", 5);
  Preferences one(file), other(file);
  one.SetInt("volume", 1);
  one.Flush();
  other.SetInt("shadows", 2);
  other.Flush();
  const Preferences later(file);
  EXPECT_EQ(later.GetInt("volume"), 1);
  EXPECT_EQ(later.GetInt("shadows"), 2);
}

TEST_F(PreferencesTest, ABrokenFileIsSetAside) {
  for (const std::string text :
       {"{\"int\": {\"a\": 1}", "{\"int\": {\"a\": \"x\"}}", "{\"int\": {\"a\": 3000000000}}", ""}) {
    ReplaceFile(file, text);
    LogCapture log;
    Preferences preferences(file);
    EXPECT_FALSE(preferences.Has("a")) << text;
    EXPECT_TRUE(log.Has("preferences.json is broken")) << text;
    preferences.SetInt("a", 2);
    EXPECT_TRUE(preferences.Flush());
    EXPECT_EQ(Preferences(file).GetInt("a"), 2);
    EXPECT_EQ(ReadFile(file.string() + ".broken"), text);
  }
}

TEST(SecretStore, RemembersNothingWithoutAService) {
  LogCapture log;
  setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);
  EXPECT_FALSE(SecretStore::Store("password", "secret"));
  EXPECT_EQ(SecretStore::Load("password"), "");
  SecretStore::Delete("password");
  EXPECT_FALSE(log.Has("secret\""));
}

}  // namespace
}  // namespace engine
