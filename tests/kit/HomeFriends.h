// Friends, each at his own program on one network, who go from the home screen into games by what they read and click.
//
//   HomeFriends friends;
//   HomeScreen& game = friends.Sit();
//   game.Click("Single player");
//   HomeFriends::MakeHero(game, "Maud");
//   game.Click("Play");
//   ASSERT_TRUE(friends.Until([&] { return HomeFriends::HeroOf(game); }));
#pragma once

#include "engine/net/transports/Loopback.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/kit/HomeScreen.h"
#include "world/player/BasePlayerCharacterEntity.h"

struct HomeFriends {
  HomeScreen& Sit() {
    games.push_back(std::make_unique<HomeScreen>(folder.path / engine::Str(games.size())));
    HomeScreen& game = *games.back();
    game.Run([&] {
      Kalvora::DadEzuNetworkManager::Singleton()->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
    });
    return game;
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0 && !holds(); --frames) {
      network.Advance(1.0 / 60);
      for (const auto& game : games) game->Frame();
    }
    return holds();
  }

  static void MakeHero(HomeScreen& game, const std::string& name) {
    game.Click("New hero");
    game.hand.Click("Name");
    game.hand.Type(name);
    game.Click("Create");
    game.Frames(2);
  }
  // The network says that there is somebody's game.
  static void Hear(HomeScreen& guest, HomeScreen& host) {
    using Manager = Kalvora::DadEzuNetworkManager;
    const std::string said = host.Run([] { return Manager::Singleton()->discovery.text; });
    guest.Run([&] { Manager::Singleton()->discovery.onHeard({"localhost", 17770}, said); });
    guest.Frame();
  }
  static Kalvora::BasePlayerCharacterEntity* HeroOf(HomeScreen& game) {
    return game.Run([] { return Kalvora::GameInstance::PlayingCharacterEntity().Get(); });
  }
  static std::string PlaceOf(HomeScreen& game) { return game.scenes.Active().Name(); }

  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<HomeScreen>> games;
};
