// Several players' programs on one network. Each starts at the home screen and is worked by the texts that it shows.
//
//   HomeFriends friends;
//   HomeScreen& game = friends.Sit();
//   game.Click("Single player");
//   HomeFriends::MakeHero(game, "Maud");
//   game.Click("Play");
//   ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(game); }));
//
// With real windows switched on (RealWindow.h), one program gets the window: the first, or the one whose number
// KALVORA_SEAT names. The others run beside it, and all talk over the real network.
#pragma once

#include <unistd.h>

#include "net/manager/DadEzuNetworkManager.h"
#include "net/manager/NetworkSetting.h"
#include "tests/kit/HomeScreen.h"
#include "tests/kit/Loopback.h"
#include "world/player/BasePlayerCharacterEntity.h"

struct HomeFriends {
  HomeScreen& Sit(engine::Platform platform = engine::Platform::Desktop, const std::string& firstScene = "init") {
    const char* seat = std::getenv("KALVORA_SEAT");
    const bool hasWindow = RealWindow::IsWanted() && engine::Str(games.size()) == (seat ? seat : "0");
    games.push_back(
        std::make_unique<HomeScreen>(folder.path / engine::Str(games.size()), platform, hasWindow, firstScene));
    HomeScreen& game = *games.back();
    game.Run([&] {
      // A port of their own for finding games, so that they don't find those of other tests on this machine.
      auto& discovery = Kalvora::DadEzuNetworkManager::Singleton()->discovery;
      std::destroy_at(&discovery);
      std::construct_at(&discovery, DiscoveryPort());
      if (RealWindow::IsWanted()) {
        Kalvora::GameInstance::Singleton()->networkSetting->networkPort = RealWindow::PORT;
        return;
      }
      Kalvora::DadEzuNetworkManager::Singleton()->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
    });
    return game;
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    constexpr double HARDLY_ANY = 1e-6;
    while (seconds > HARDLY_ANY && !holds()) {
      double next = frame;
      for (const auto& game : games)
        if (game->window) next = game->window->NextFrame();
      network.Advance(next);
      for (const auto& game : games) game->Frame(next);
      seconds -= next;
    }
    return holds();
  }

  static void MakeHero(HomeScreen& game, const std::string& name) {
    game.Click("New hero");
    game.hand.Click("Name");
    game.hand.Type(name);
    if (game.window) game.window->Picture("a new hero");
    game.Click("Create");
    game.Frames(2);
  }
  // Shows the host's game in the guest's list of games. On a real network that happens by itself.
  static void Hear(HomeScreen& guest, HomeScreen& host) {
    if (RealWindow::IsWanted()) return;
    using Manager = Kalvora::DadEzuNetworkManager;
    const std::string said = host.Run([] { return Manager::Singleton()->discovery.text; });
    guest.Run([&] { Manager::Singleton()->discovery.onHeard({"localhost", 17770}, said); });
    guest.Frame();
  }
  static Kalvora::BasePlayerCharacterEntity* HeroOf(HomeScreen& game) {
    return game.Run([] { return Kalvora::GameInstance::PlayingCharacterEntity().Get(); });
  }
  static std::string PlaceOf(HomeScreen& game) { return game.scenes.Active().Name(); }

  // Below the ports that the system gives to other programs, which would let nobody listen there.
  static uint16_t DiscoveryPort() { return static_cast<uint16_t>(24000 + getpid() % 8000); }

  double frame = 1.0 / 60;  // seconds
  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<HomeScreen>> games;
};
