// A window of the game, opened by a hero who plays. A test fills the hero's lists and reads what the window shows:
//
//   GameWindow window("ui/character/Currencies");
//   window.hero.currencies.Add(CharacterCurrency::Create(window.Make<Currency>("Shard"), 12));
//   window.Open();
//   EXPECT_THAT(window.Texts(), ElementsAre("Currencies", "Shard", "12"));
//   window.Click("Shard");
//
// KeptRequests.h catches what the window asks the server; HeroWindow.h has a hero with many items.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "engine/ui/Text.h"
#include "net/client/ClientHandlers.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/UIBase.h"
#include "world/player/BasePlayerCharacterEntity.h"

class GameWindow : public TestWindow {
 public:
  explicit GameWindow(const std::string& layout)
      : TestWindow(engine::Str(R"({ "name": "Window", "active": false, "template": ")", layout, R"(" })"), true),
        instance(MakeGameInstance()),
        hero(SpawnHero()) {
    Kalvora::GameInstance::SetPlayingCharacter(&hero);
    Frame();  // connects the hero's program
  }
  // A piece of designer data; its name is its id and its title.
  template <class T>
  T& Make(const std::string& name) {
    T& data = assets.Create<T>(name);
    data.defaultTitle = name;
    return data;
  }

  // Loads the general words of the windows in every language, which the game's first scene does otherwise.
  static void Speak() { engine::CreateObject("Languages").AddComponent<Kalvora::LanguageManager>(); }

  void Open() {
    Get<Kalvora::UIBase>("Window").Show();
    Frames(2);
  }
  // Every text that the window shows, from the back to the front.
  std::vector<std::string> Texts() const {
    std::vector<std::string> texts;
    for (const auto* text : canvas->GetComponentsInChildren<engine::BaseText>())
      if (!text->GetText().empty()) texts.push_back(text->GetText());
    return texts;
  }
  void Click(std::string_view words) {
    for (const auto* text : canvas->GetComponentsInChildren<engine::BaseText>())
      if (text->GetText() == words) {
        hand.Click(Hand::MiddleOf(*text->gameObject));
        return Frame();
      }
    throw std::runtime_error("nothing says " + std::string(words));
  }

  Kalvora::GameInstance& instance;
  Kalvora::BasePlayerCharacterEntity& hero;

 private:
  static Kalvora::BasePlayerCharacterEntity& SpawnHero() {
    using namespace Kalvora;
    engine::GameObject& network = engine::CreateObject("Network");  // has the handlers for all that windows ask
    network.AddComponent<IClientCashShopHandlers>(), network.AddComponent<IClientMailHandlers>();
    network.AddComponent<IClientStorageHandlers>(), network.AddComponent<IClientInventoryHandlers>();
    network.AddComponent<IClientPartyHandlers>(), network.AddComponent<IClientGuildHandlers>();
    network.AddComponent<IClientFriendHandlers>(), network.AddComponent<IClientBankHandlers>();
    network.AddComponent<IClientCharacterHandlers>();
    network.AddComponent<BaseGameNetworkManager>();
    return SpawnEntity<BasePlayerCharacterEntity>("Hero");
  }
};
