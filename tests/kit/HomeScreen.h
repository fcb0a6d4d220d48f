// The starter game as a player's program starts it, from its first scene to the home screen. Tests work it by its
// texts.
//
//   HomeScreen game(data.path);
//   game.Click("Settings");
//   EXPECT_TRUE(game.Reads("Graphics"));
//
// Several can run in one test; code that needs the running program goes into Run. One of them may have a real window
// (RealWindow.h).
#pragma once

#include <gmock/gmock.h>

#include <map>

#include "core/GameInstance.h"
#include "engine/data/Keyring.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "tests/kit/Hand.h"
#include "tests/kit/RealWindow.h"

class HomeScreen : public TestApp {
 public:
  template <class Work>
  decltype(auto) Run(const Work& work) {
    const Use use(*this);
    return work();
  }

  explicit HomeScreen(const std::filesystem::path& data, engine::Platform platform = engine::Platform::Desktop,
                      bool hasWindow = false, const std::string& firstScene = "init")
      : TestApp({}, {.assets = KALVORA_SOURCE_DIR "/assets", .data = data}), hand(*this) {
    if (hasWindow) {
      window = std::make_unique<RealWindow>(*this);
      hand.way = [this](const engine::InputEvent& event) { window->Do(event); };
    }
    Shared<engine::Input>().platform = platform;
    Run([&] {
      engine::Keyring::Current() = {
          [this](const std::string& key, const std::string& secret) { return secrets[key] = secret, true; },
          [this](const std::string& key) { return secrets.contains(key) ? secrets[key] : ""; },
          [this](const std::string& key) { secrets.erase(key); }};
      scenes.LoadNow(firstScene);
      const std::string& home = Kalvora::GameInstance::Singleton()->HomeSceneName();
      for (int i = 0; i < 600 && scenes.Active().Name() != home; ++i) Frame();
    });
    Seconds(1);
  }
  Hand hand;
  std::unique_ptr<RealWindow> window;
  std::map<std::string, std::string> secrets;  // what the program stores in the desktop's keyring

  // The frontmost text that reads exactly so.
  const engine::GameObject* Find(std::string_view words) {
    return Run([&] {
      const engine::GameObject* found = nullptr;
      for (const auto* text : scenes.FindAll<engine::BaseText>())
        if (text->GetText() == words) found = text->gameObject;
      return found;
    });
  }
  bool Reads(std::string_view words) { return Find(words) != nullptr; }
  std::string Screen() {  // all texts on the screen
    return Run([&] {
      std::string all;
      for (const auto* text : scenes.FindAll<engine::BaseText>())
        if (!text->GetText().empty()) all += text->GetText() + " | ";
      return all;
    });
  }
  void Click(std::string_view words) {
    const engine::GameObject* text = Find(words);
    ASSERT_TRUE(text) << "nothing says " << words;
    hand.Click(Hand::MiddleOf(*text));
    Frame();
  }
  bool IsOn(std::string_view words) {
    const engine::GameObject* text = Find(words);
    return text && text->GetComponentInParent<engine::Toggle>()->IsOn();
  }
  // The first active component of a kind, whatever window it is on.
  template <class T>
  T& Get() {
    return Run([&]() -> T& {
      const auto all = scenes.FindAll<T>();
      if (all.empty()) throw std::runtime_error("there is none");
      return *all.front();
    });
  }
};
