// The starter game among friends. Each player has a program, started as players start it, with its own
// character and saved games. The network between them may be as bad as a test likes.
//
//   Player &host = Start("Rowan"), &guest = Start("Maud");
//   ASSERT_TRUE(Enters(host, StartType::Host, "Rowan"));     with the saved character of that name, or a new one
//   ASSERT_TRUE(Enters(guest, StartType::Client, "Maud"));
#pragma once

#include "character/CharacterData.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/CharacterSaveFiles.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

class LanPlayers : public testing::Test {
 protected:
  using StartType = Kalvora::DadEzuNetworkManager::GameStartType;
  using Hero = Kalvora::BasePlayerCharacterEntity;

  // A player's program, past the home screen.
  struct Player {
    TestApp app;
    Kalvora::DadEzuNetworkManager* manager = nullptr;
    std::string home;  // the address that the others see
    Player(const std::filesystem::path& data) : app({}, {.assets = KALVORA_SOURCE_DIR "/assets", .data = data}) {}
    template <class Work>
    decltype(auto) Run(const Work& work) {
      const engine::App::Use use(app);
      return work();
    }
    Hero* Me() {
      return Run([] { return Kalvora::GameInstance::PlayingCharacterEntity().Get(); });
    }
  };

  Player& Start(const std::string& name, const std::string& firstScene = "init") {
    players.push_back(std::make_unique<Player>(folder.path / name));
    Player& player = *players.back();
    player.home = name;
    player.Run([&] {
      player.app.scenes.LoadNow(firstScene);
      player.manager = Kalvora::DadEzuNetworkManager::Singleton();
      player.manager->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
      Kalvora::GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
    });
    Until([&] { return player.Run([] { return !Kalvora::GameInstance::PlayerCharacters().Empty(); }); });
    return player;
  }
  // change: what a changed program makes of the character before it joins.
  void Play(Player& player, StartType type, const std::string& name,
            const std::function<void(Kalvora::PlayerCharacterData&)>& change = {}) {
    player.Run([&] {
      std::shared_ptr<Kalvora::PlayerCharacterData> character;
      for (const auto& saved : Kalvora::GameInstance::Singleton()->saveSystem->LoadCharacters())
        if (saved->CharacterName() == name) character = saved;
      if (!character) {
        character = std::make_shared<Kalvora::PlayerCharacterData>();
        character->SetId(Kalvora::PlayerCharacterDataExtension::NewCharacterId());
        Kalvora::PlayerCharacterDataExtension::SetNewPlayerCharacterData(
            *character, name,
            engine::App::Current().assets.Load<Kalvora::PlayerCharacter>("data/classes/Warrior")->DataId(),
            static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      }
      ids[name] = character->Id();
      if (change) change(*character);
      player.manager->selectedCharacter = character;
      player.manager->startType = type;
      player.manager->networkAddress = player.home;
      player.manager->StartGame();
    });
  }

  // The same, until the hero stands in the game.
  bool Enters(Player& player, StartType type, const std::string& name,
              const std::function<void(Kalvora::PlayerCharacterData&)>& change = {}) {
    Play(player, type, name, change);
    return Until([&] { return player.Me() != nullptr; });
  }

  void Frame() {
    network.Advance(1.0 / 60);
    for (const auto& player : players) player->app.Step(1.0 / 60);
  }
  void Seconds(double seconds) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) Frame();
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) {
      if (holds()) return true;
      Frame();
    }
    return holds();
  }

  static inline std::map<std::string, std::string> ids;  // the characters' ids by name
  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<Player>> players;
};
