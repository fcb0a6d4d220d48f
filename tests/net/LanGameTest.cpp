// The starter game with friends: programs that start as players start them, each with its own character and its own
// folder of saved games, on a line as slow as one likes.
#include "character/CharacterData.h"
#include "gamedata/MapInfo.h"
#include "gamedata/PlayerCharacter.h"
#include "inventory/GameSaveSystem.h"
#include "inventory/PlayerProgress.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/kit/TestGame.h"
#include "tests/kit/TestNet.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;

namespace {

using StartType = DadEzuNetworkManager::GameStartType;
using Hero = BasePlayerCharacterEntity;

class LanGame : public testing::Test {
 protected:
  // A program whose home screen has been left with this character.
  struct Player {
    engine::App app;
    DadEzuNetworkManager* manager = nullptr;
    Player(const std::filesystem::path& data) : app({.assets = "assets", .data = data}) {}
    template <class Work>
    decltype(auto) Run(const Work& work) {
      const engine::App::Use use(app);
      return work();
    }
    Hero* Me() {
      return Run([] { return GameInstance::PlayingCharacterEntity().Get(); });
    }
  };

  Player& Start(const std::string& name) {
    players.push_back(std::make_unique<Player>(folder.path / name));
    Player& player = *players.back();
    player.Run([&] {
      player.app.scenes.LoadNow("init");
      player.manager = dynamic_cast<DadEzuNetworkManager*>(BaseGameNetworkManager::Singleton());
      player.manager->transportFactory = [this](const engine::TransportOptions& options) {
        return network.MakeTransport(options);
      };
      GameInstance::Singleton()->loadHomeScenePreventions["test"] = true;
    });
    Until([&] { return player.Run([] { return !GameInstance::PlayerCharacters().Empty(); }); });
    return player;
  }
  void Play(Player& player, StartType type, const std::string& name) {
    player.Run([&] {
      std::shared_ptr<PlayerCharacterData> character;
      for (const auto& saved : GameInstance::Singleton()->saveSystem->LoadCharacters())
        if (saved->CharacterName() == name) character = saved;
      if (!character) {
        character = std::make_shared<PlayerCharacterData>();
        character->SetId(name);
        PlayerCharacterDataExtension::SetNewPlayerCharacterData(
            *character, name, engine::App::Current().assets.Load<PlayerCharacter>("data/classes/Warrior")->DataId(),
            static_cast<int32_t>(engine::NameHash("entities/heroes/ValefolkMale")));
      }
      player.manager->selectedCharacter = character;
      player.manager->startType = type;
      player.manager->networkAddress = "localhost";
      player.manager->StartGame();
    });
  }

  void Frame() {
    network.Advance(1.0 / 60);
    for (const auto& player : players) player->app.Step(1.0 / 60);
  }
  bool Until(const std::function<bool()>& holds, double seconds = 20) {
    for (int frames = engine::RoundToInt(seconds * 60); frames > 0; --frames) {
      if (holds()) return true;
      Frame();
    }
    return holds();
  }

  TestFolder folder;
  engine::LoopbackNetwork network;
  std::vector<std::unique_ptr<Player>> players;
};

}  // namespace

TEST_F(LanGame, IsHostedFoundAndPlayedTogether) {
  Player& host = Start("Rowan");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  EXPECT_EQ(host.Me()->CharacterName(), "Rowan");

  Player& guest = Start("Maud");
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  EXPECT_EQ(guest.Me()->CharacterName(), "Maud");
  EXPECT_TRUE(Until([&] { return host.manager->Find<Hero>(guest.Me()->ObjectId()) != nullptr; }));
}

TEST_F(LanGame, IsKeptWhenItEnds) {
  Player& host = Start("Rowan");
  Play(host, StartType::Host, "Rowan");
  ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
  Player& guest = Start("Maud");
  Play(guest, StartType::Client, "Maud");
  ASSERT_TRUE(Until([&] { return guest.Me() != nullptr; }));
  host.Run([&] {
    host.Me()->SetGold(111);
    host.manager->Find<Hero>(guest.Me()->ObjectId())->SetGold(222);
  });
  Until([] { return false; }, 0.5);
  guest.Run([&] { guest.manager->StopClient(); });
  EXPECT_TRUE(Until([&] { return host.manager->Players().size() == 1; }));
  host.Run([&] { host.manager->StopHost(); });
  Until([] { return false; }, 0.5);

  Play(host, StartType::SinglePlayer, "Rowan");
  Play(guest, StartType::SinglePlayer, "Maud");
  ASSERT_TRUE(Until([&] { return host.Me() && guest.Me(); }));
  EXPECT_EQ(host.Me()->Gold(), 111);
  EXPECT_EQ(guest.Me()->Gold(), 222);
}
