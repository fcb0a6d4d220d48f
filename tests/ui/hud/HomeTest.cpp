// The game as players start it: from its first scene through the home screen, by what they read on it.
#include "core/GameInstance.h"
#include "engine/base/Log.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "tests/kit/Hand.h"

using namespace Kalvora;
using engine::KeyCode;

namespace {

class Game : public TestApp {
 public:
  explicit Game(const std::filesystem::path& data, engine::Platform platform = engine::Platform::Desktop)
      : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets", .data = data}), hand(*this) {
    Shared<engine::Input>().platform = platform;
    scenes.LoadNow("init");
    for (int i = 0; i < 600 && scenes.Active().Name() != GameInstance::Singleton()->HomeSceneName(); ++i) Frame();
    Seconds(1);
  }
  Hand hand;

  // The text that reads so, in front of all others.
  const GameObject* Find(std::string_view words) const {
    const GameObject* found = nullptr;
    for (const auto* text : scenes.FindAll<engine::BaseText>())
      if (text->GetText() == words) found = text->gameObject;
    return found;
  }
  bool Reads(std::string_view words) const { return Find(words) != nullptr; }
  void Click(std::string_view words) {
    const GameObject* text = Find(words);
    ASSERT_TRUE(text) << "nothing says " << words;
    hand.Click(Hand::MiddleOf(*text));
    Frame();
  }
  bool IsOn(std::string_view words) const {
    const GameObject* text = Find(words);
    return text && text->GetComponentInParent<engine::Toggle>()->IsOn();
  }
};

}  // namespace

TEST(HomeScreen, WhatIsSetIsFoundAgainAfterARestart) {
  const engine::LogCapture log;
  const TestFolder data;
  {
    Game game(data.path);
    game.Click("Settings");
    EXPECT_FALSE(game.Reads("Quit")) << "the menu makes room";
    game.Click("30");
    game.Click("Sound");
    game.Click("Music");
    game.Click("Keys");
    game.Click("Space");
    game.hand.Key(KeyCode::K);
    EXPECT_TRUE(game.Reads("K"));
    game.Click("Language");
    game.Click("Deutsch");
    for (const char* word : {"Einstellungen", "Grafik", "Ton", "Tasten", "Sprache"})
      EXPECT_TRUE(game.Reads(word)) << word;
    game.hand.Click("Close");
    EXPECT_TRUE(game.Reads("Beenden"));
  }
  Game game(data.path);
  EXPECT_EQ(game.targetFrameRate, 30);
  game.Click("Einstellungen");
  EXPECT_TRUE(game.IsOn("30"));
  game.Click("Ton");
  EXPECT_FALSE(game.IsOn("Musik"));
  EXPECT_TRUE(game.IsOn("Effekte"));
  game.Click("Tasten");
  EXPECT_TRUE(game.Reads("K"));
  EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST(HomeScreen, TheKeyboardReachesEverythingAndEscapeGoesBack) {
  const TestFolder data;
  Game game(data.path);
  const auto selected = [&] { return engine::Pointers::Current().Selected()->name; };
  game.hand.Key(KeyCode::DownArrow);
  EXPECT_EQ(selected(), "ButtonSettings");
  game.hand.Key(KeyCode::Return);
  EXPECT_TRUE(game.Reads("Graphics"));
  game.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(game.Reads("Graphics"));
  EXPECT_EQ(selected(), "ButtonSettings");

  game.hand.Key(KeyCode::Escape);  // there is nothing to go back to: does the player want to leave?
  EXPECT_TRUE(game.Reads("Quit the game?"));
  game.hand.Key(KeyCode::Escape);
  EXPECT_FALSE(game.Reads("Quit the game?"));
  EXPECT_FALSE(game.IsQuitting());
  game.Click("Quit");
  game.Click("Yes");
  EXPECT_TRUE(game.IsQuitting());
}

TEST(HomeScreen, OnAPhoneTheControlsOnTheScreenCanBeArranged) {
  const TestFolder data;
  Game game(data.path, engine::Platform::Mobile);
  game.Click("Settings");
  EXPECT_FALSE(game.Reads("Keys"));
  EXPECT_FALSE(game.Reads("Resolution"));
  game.Click("Touch");
  game.Click("Edit layout");
  game.hand.Drag("Jump", {-60, 40});
  game.Click("Close");
  EXPECT_TRUE(game.Reads("Edit layout"));
  game.Click("Edit layout");
  game.hand.Key(KeyCode::Escape);  // a phone's way back
  EXPECT_TRUE(game.Reads("Edit layout"));
}
