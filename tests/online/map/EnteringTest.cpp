// How players enter a map server, and how they leave it.
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "entities/PlayerRateLimits.h"
#include "inventory/BuildingSaveData.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/GameMessages.h"
#include "net/messages/MailMessages.h"
#include "online/database/AccessTokens.h"
#include "tests/kit/Speed.h"
#include "tests/online/OnlineTown.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;
using engine::SERVER_CONNECTION;

namespace {

class Entering : public testing::Test, public OnlineTown {
 protected:
  Entering()
      : OnlineTown([] {
          auto& hut = engine::App::Current().assets.CreateTemplate("Hut").AddComponent<BuildingEntity>();
          GameInstance::AddBuildingEntities({&hut});
        }) {}
  // A program that claims any account, token and character.
  Player& Come(const std::string& userId, const std::string& token, const std::string& characterId,
               const std::string& map = "Village") {
    Player& player = AddPlayer("a stranger");
    player.Run([&] {
      GameInstance::UserId() = userId;
      GameInstance::UserToken() = token;
      GameInstance::SelectedCharacterId() = characterId;
      player.manager.StartClient(player.house, At(map).manager.AppPort());
    });
    return player;
  }
  struct Identity {
    std::string userId, token, characterId;
  };
  static Identity IdentityOf(Player& player) {
    return player.Run([] {
      return Identity{GameInstance::UserId(), GameInstance::UserToken(), GameInstance::SelectedCharacterId()};
    });
  }
  // Makes a second character for the player's account.
  Identity MakeSquire(Player& player) {
    PlayerCharacterData squire;
    squire.SetCharacterName("Squire");
    squire.SetDataId(GenericUtils::GenerateHashId("Knight"));
    squire.SetEntityId(static_cast<int32_t>(engine::NameHash("Body")));
    player.Run([&] { player.instance->RequestCreateCharacter(squire, {}); });
    Seconds(1);
    const Identity first = IdentityOf(player);
    return {first.userId, first.token, Characters(player).at(1)->Id()};
  }
};

TEST_F(Entering, AKnightStandsWhereHeBegins) {
  Player& ada = Join("Ada");
  Hero* hero = HeroAt("Village", "Ada");
  ASSERT_TRUE(hero);
  EXPECT_EQ(hero->UserId(), "user Ada");
  EXPECT_EQ(ada.Me()->Gold(), 100);
  EXPECT_EQ(ada.Me()->NonEquipItems()[0]->amount, 3);
  EXPECT_FALSE(ada.instance->IsConnectedToCentralServer()) << "who plays needs no lobby";

  EXPECT_TRUE(hero->IsImmune()) << "she may not see yet what is around her";
  At("Village").Run([&] { hero->transform->SetPosition(hero->transform->Position() + Vector3{2, 0, 0}); });
  Seconds(0.1);
  EXPECT_FALSE(hero->IsImmune());
}

// Records all bytes that are sent.
class Overheard : public engine::Transport {
 public:
  Overheard(std::unique_ptr<Transport> inner, std::string& said) : inner_(std::move(inner)), said_(said) {}
  bool Send(engine::ConnectionId connection, int channel, engine::Delivery delivery,
            std::span<const uint8_t> bytes) override {
    said_.append(bytes.begin(), bytes.end());
    return inner_->Send(connection, channel, delivery, bytes);
  }
  bool StartServer(uint16_t port, int connectionLimit) override { return inner_->StartServer(port, connectionLimit); }
  bool StartClient(const std::string& address, uint16_t port) override { return inner_->StartClient(address, port); }
  void Stop() override { inner_->Stop(); }
  uint16_t Port() const override { return inner_->Port(); }
  void Step() override { inner_->Step(); }
  bool Next(engine::TransportEvent& event) override { return inner_->Next(event); }
  void Flush() override { inner_->Flush(); }
  void Disconnect(engine::ConnectionId connection, std::span<const uint8_t> data,
                  engine::DisconnectReason reason) override {
    inner_->Disconnect(connection, data, reason);
  }
  int RoundTripMs(engine::ConnectionId connection) const override { return inner_->RoundTripMs(connection); }

 private:
  std::unique_ptr<Transport> inner_;
  std::string& said_;
};

TEST_F(Entering, NoDatagramHoldsAToken) {
  std::string said;
  Player& ada = LogIn("Ada");
  const std::string token = IdentityOf(ada).token;
  ada.manager.transportFactory = [&](const engine::TransportOptions& options) {
    return std::make_unique<Overheard>(network.MakeTransport(options), said);
  };
  Enter(ada);
  ASSERT_TRUE(Until([&] { return HeroAt("Village", "Ada") && ada.Me(); }));
  At("Village").Run([&] { At("Village").manager.WarpCharacter(*HeroAt("Village", "Ada"), "Forest", {}, false, {}); });
  ASSERT_TRUE(Until([&] { return HeroAt("Forest", "Ada") && ada.Me(); }));
  EXPECT_FALSE(token.empty());
  EXPECT_TRUE(said.contains("user Ada"));
  EXPECT_FALSE(said.contains(token));
  Forget(ada);
}

TEST_F(Entering, NobodyIsLetInAsSomebodyElse) {
  const Identity ada = IdentityOf(Join("Ada")), ben = IdentityOf(Join("Ben"));
  const Identity CASES[] = {{},
                            {ada.userId, "", ada.characterId},
                            {ada.userId, "token 1", ada.characterId},  // from an earlier login
                            {ben.userId, ada.token, ada.characterId},
                            {ben.userId, ben.token, ada.characterId},
                            {ben.userId, ben.token, "nobody"},
                            {ben.userId, ben.token, ""}};
  const engine::LogCapture log;
  for (const Identity& each : CASES) {
    Player& stranger = Come(each.userId, each.token, each.characterId);
    EXPECT_TRUE(Until([&] { return !stranger.manager.IsClient(); })) << each.userId << each.token << each.characterId;
    EXPECT_FALSE(stranger.Me());
  }
  EXPECT_FALSE(log.Has("nobody")) << "what strangers call themselves may look like lines of the log";
  EXPECT_TRUE(players[0]->Me() && players[1]->Me()) << "those who play don't notice";
}

TEST_F(Entering, WhoEnteredAsOneIsntReadyAsAnother) {
  const Identity ada = IdentityOf(Join("Ada"));
  Player& ben = LogIn("Ben");
  Enter(ben);
  ASSERT_TRUE(Until([&] { return ben.manager.IsClientConnected(); }));
  Frame();  // entered, but not ready
  ben.Run([&] { GameInstance::SelectedCharacterId() = ada.characterId; });
  EXPECT_TRUE(Until([&] { return !ben.manager.IsClient(); }));
  EXPECT_TRUE(players[0]->Me());
  EXPECT_FALSE(HeroAt("Village", "Ben"));
}

TEST_F(Entering, ACharacterIsInTheGameOnce) {
  Player& ada = Join("Ada");
  Hero* hero = HeroAt("Village", "Ada");
  const Identity same = IdentityOf(ada);
  At("Village").manager.maxConnections = 1;  // only she can take the place
  Player& again = Come(same.userId, same.token, same.characterId);
  EXPECT_TRUE(Until([&] { return again.Me() && !ada.manager.IsClient(); }));
  EXPECT_EQ(HeroAt("Village", "Ada"), hero);
  Seconds(6);
  EXPECT_TRUE(again.Me());
}

TEST_F(Entering, ACharacterIsOnOneMap) {
  Player& ada = LogIn("Ada");
  const Identity her = IdentityOf(ada);
  Player& there = Come(her.userId, her.token, Characters(ada).at(0)->Id(), "Forest");
  EXPECT_TRUE(Until([&] { return !there.manager.IsClient(); })) << "a modified program could skip the way there";
}

// A program that connects without having chosen its character in the lobby must give way to one that has.
TEST_F(Entering, AnAccountPlaysOneCharacterAtATime) {
  Player& ada = LogIn("Ada");
  const Identity second = MakeSquire(ada);
  const MapManager& village = At("Village").manager;
  Come(second.userId, second.token, second.characterId);
  ASSERT_TRUE(Until([&] { return village.server.Connections().size() == 1; }));
  Frame();
  const std::unique_ptr<Player> sleeper = std::move(players.back());  // its program never finishes loading
  players.pop_back();
  ASSERT_TRUE(Until([&] { return village.Players().size() == 1; }));
  Enter(ada);
  ASSERT_TRUE(Until([&] { return ada.Me(); }));
  EXPECT_EQ(village.Players().size(), 1u) << "nor does it take two places";
  const engine::LogCapture log;
  Player& again = Come(second.userId, second.token, second.characterId);
  EXPECT_TRUE(Until([&] { return !again.manager.IsClient(); }));
  EXPECT_TRUE(log.Has("UI_ERROR_ALREADY_LOGGED_IN"));
  EXPECT_TRUE(ada.Me());
}

// Heroes are made one by one: a hundred in one step would hold up everybody on the map.
TEST_F(Entering, ACrowdThatComesAtOnceHoldsUpNobody) {
  std::vector<Identity> crowd;
  for (int i = 0; i < 9; ++i) {
    Player& player = LogIn(engine::Str("Hero", i));
    crowd.push_back(IdentityOf(player));
    crowd.back().characterId = Characters(player).at(0)->Id();
  }
  for (const Identity& each : crowd) Come(each.userId, each.token, each.characterId);
  size_t standing = 0, most = 0;
  EXPECT_TRUE(Until([&] {
    const size_t now = At("Village").Run([] { return engine::App::Current().scenes.FindAll<Hero>().size(); });
    most = std::max(most, now - std::exchange(standing, now));
    return standing == crowd.size();
  }));
  EXPECT_LE(most, 4);
}

TEST_F(Entering, AnAccountDoesntPlayOnTwoMaps) {
  Player& ada = LogIn("Ada");
  const std::string first = Characters(ada).at(0)->Id();
  const Identity second = MakeSquire(ada);
  Player& squire = Come(second.userId, second.token, second.characterId);
  ASSERT_TRUE(Until([&] { return squire.Me(); }));
  At("Village").Run(
      [&] { At("Village").manager.WarpCharacter(*HeroAt("Village", "Squire"), "Forest", {}, false, {}); });
  ASSERT_TRUE(Until([&] { return HeroAt("Forest", "Squire") && squire.Me(); }));
  Forget(squire);
  ASSERT_TRUE(Until([&] { return !HeroAt("Forest", "Squire"); }));
  Seconds(1);

  Player& here = Come(second.userId, second.token, first);
  Player& there = Come(second.userId, second.token, second.characterId, "Forest");
  const auto playing = [&] { return (here.Me() != nullptr) + (there.Me() != nullptr); };
  ASSERT_TRUE(Until([&] { return playing() > 0; }));
  Seconds(3);
  EXPECT_EQ(playing(), 1);
}

TEST_F(Entering, WhoNeverBecomesReadyHasToGo) {
  const std::string id = Characters(LogIn("Ada")).at(0)->Id(),
                    token = players[0]->Run([] { return GameInstance::UserToken(); });
  NetProgram<engine::NetworkManager> idle({}, {});
  engine::NetworkLink& link = idle.manager.client;
  std::string why;
  link.onDisconnected.Add(&idle.manager, [&](engine::ConnectionId, const engine::DisconnectInfo& info) {
    why.assign(info.data.begin(), info.data.end());
  });
  const auto wait = [&](double seconds) {
    for (int frames = engine::RoundToInt(seconds * 30); frames > 0; --frames) {
      idle.app.Step(1.0 / 30);
      Frame();
    }
    return link.IsConnected();
  };
  std::string question;
  idle.Run([&] {
    link.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, &idle.manager,
                   [&](const ProveCharacterMessage& message) { question = message.challenge; });
    link.StartClient(network.MakeTransport(), "a house", At("Village").manager.AppPort());
  });
  ASSERT_TRUE(wait(0.5));
  const auto entered = idle.Run([&] {
    return link.Ask<engine::EnterGameResponse>(
        SERVER_CONNECTION, engine::NetworkLink::FIRST_ENGINE_REQUEST, [&](ByteWriter& writer) {
          writer.Write(BaseGameNetworkManager::PACKET_VERSION);
          for (const std::string& text : {std::string("user Ada"), MMO::ProveToken(token, question), id})
            writer.Write(text);
        });
  });
  EXPECT_TRUE(wait(60)) << "who loads long may do so";
  EXPECT_EQ(entered.Result().code, engine::AckCode::Success);
  EXPECT_FALSE(wait(65)) << "also while other places are free";
  EXPECT_EQ(why, "UI_LABEL_LOADED_FOR_LONG");
}

TEST_F(Entering, WhoDoesNothingMakesRoom) {
  At("Village").Run([&] {
    MapManager& manager = At("Village").manager;
    manager.maxConnections = 2;
    manager.secondsUntilAway = 20;
  });
  Player &ada = Join("Ada"), &ben = Join("Ben");
  const auto comes = [&](const char* name) {
    Player& player = LogIn(name);
    Enter(player);
    Until([&] { return player.Me() || !player.manager.IsClient(); });
    return player.Me() != nullptr;
  };
  EXPECT_FALSE(comes("Cat"));
  Hero* hero = HeroAt("Village", "Ada");
  for (int i = 0; i < 11; ++i) {
    At("Village").Run([&] { hero->transform->SetPosition({0, 0, static_cast<float>(i)}); });
    const auto letters = ben.Run([&] {  // programs ask for new letters by themselves
      return ben.manager.client.Ask(SERVER_CONNECTION, GameNetworkingConsts::MAIL_NOTIFICATION, engine::EmptyMessage());
    });
    Seconds(2);
    EXPECT_TRUE(letters.IsDone() && letters.Result().code == engine::AckCode::Success);
  }
  Come("user Ada", "a guess", "nobody");
  Seconds(1);
  EXPECT_TRUE(ben.Me()) << "he goes for nobody who may not come in";
  Player &dan = LogIn("Dan"), &eve = LogIn("Eve");
  for (Player* newcomer : {&dan, &eve}) Enter(*newcomer);
  for (Player* newcomer : {&dan, &eve}) Until([&] { return newcomer->Me() || !newcomer->manager.IsClient(); });
  EXPECT_NE(dan.Me() == nullptr, eve.Me() == nullptr) << "one place is free for two who come at the same moment";
  EXPECT_TRUE(ada.Me());
  EXPECT_FALSE(ben.manager.IsClient());
  EXPECT_FALSE(comes("Fay")) << "all of them play";
}

// Finding out who does nothing must be quick, even on a full map where some players send many requests.
TEST_F(Entering, KnowingWhoIsAwayHoldsUpNobody) {
  At("Village").Run([&] {
    MapManager& manager = At("Village").manager;
    const Hero* body = GameInstance::PlayerCharacterEntities().begin()->second;
    std::vector<const Hero*> crowd;
    for (int i = 0; i < 100; ++i) {
      engine::NetworkObject* made = manager.Instantiate(body->gameObject->TemplateHash(), {}, {});
      manager.Spawn(*made);
      crowd.push_back(made->gameObject->GetComponent<Hero>());
    }
    const auto inviteAll = [&] {
      for (const Hero* each : crowd)
        for (const Hero* other : crowd) EXPECT_TRUE(TryAcquire(*each, Limit::Invite, other));
    };
    const auto lookAtAll = [&] {
      for (int knocks = 0; knocks < 64; ++knocks)
        for (const Hero* each : crowd) LastActivityOf(*each);
    };
    EXPECT_TRUE(StaysBelow(0.5, [&] { return SecondsOf(inviteAll); }));
    EXPECT_TRUE(StaysBelow(0.5, [&] { return SecondsOf(lookAtAll); }));
  });
}

// The host's own web page sends the mails, and marks an address as verified with the statement in docs/hosting.md.
TEST_F(Entering, AnAddressIsVerifiedInTheDatabase) {
  LogIn("Ada");
  const auto isVerified = [&] {
    const auto answer =
        central->Run([&] { return central->manager.database->ValidateEmailVerificationAsync({"user Ada"}); });
    EXPECT_TRUE(Until([&] { return answer.IsDone(); }));
    return answer.Result().response.IsPass;
  };
  EXPECT_FALSE(isVerified());
  database->Run([&] {
    database->manager.database->Run("UPDATE users SET email = 'ada@home', emailKey = 'ada@home'");
    database->manager.database->Run("UPDATE users SET isEmailVerified = 1 WHERE username = 'Ada'");
  });
  EXPECT_TRUE(isVerified());
}

TEST_F(Entering, WhoLosesHisLineFindsHimselfWhereHeWas) {
  Join("Ada");
  Hero* hero = HeroAt("Village", "Ada");
  At("Village").Run([&] {
    hero->SetGold(7);
    hero->transform->SetPosition({3, 0, 4});
  });
  Seconds(0.5);
  Forget(*players[0]);
  Seconds(2);
  EXPECT_EQ(HeroAt("Village", "Ada"), hero) << "stands there, and waits";

  Player& back = Join("Ada");
  EXPECT_EQ(HeroAt("Village", "Ada"), hero);
  EXPECT_EQ(back.Me()->Gold(), 7);
  EXPECT_NEAR(back.Me()->transform->Position().z, 4, 0.1);
  Seconds(6);
  EXPECT_TRUE(back.Me()) << "is his again, and stays";

  Forget(back);
  EXPECT_TRUE(Until([&] { return !HeroAt("Village", "Ada"); }, 10));
  EXPECT_EQ(Join("Ada").Me()->Gold(), 7) << "has been saved";
}

// A muted player stays muted after a reconnect, and a game master without rights comes back without them.
TEST_F(Entering, WhoLosesHisLineComesBackWithTheRightsThatHeHasNow) {
  const auto setLevel = [&](const char* sql) { database->Run([&] { database->manager.database->Run(sql); }); };
  LogIn("Ada");
  setLevel("UPDATE users SET userLevel = 1");
  Player& ada = Join("Ada");
  Hero* hero = HeroAt("Village", "Ada");
  ASSERT_EQ(hero->userLevel, 1);
  Forget(ada);
  Seconds(1);
  setLevel("UPDATE users SET userLevel = 0");
  At("Village").Run([&] { At("Village").manager.serverHandlers.serverUserHandlers->MuteCharacterByName("Ada", 5); });
  Seconds(1);
  Join("Ada");
  ASSERT_EQ(HeroAt("Village", "Ada"), hero);
  Seconds(0.5);
  EXPECT_EQ(hero->userLevel, 0);
  EXPECT_GT(hero->UnmuteTime(), central->app.time.UnixSeconds());
}

TEST_F(Entering, WhoseMapIsLostBeginsAgainWhereHisClassDoes) {
  Player& ada = LogIn("Ada");
  const std::string userId = "user Ada", id = Characters(ada)[0]->Id();
  const auto found = central->Run([&] { return central->manager.database->ReadCharacterAsync({userId, id}); });
  ASSERT_TRUE(Until([&] { return found.IsDone(); }));
  const auto character = found.Result().response.CharacterData;
  character->SetCurrentMapName("Atlantis");
  character->SetCurrentPosition({1000, 0, 0});
  const auto saved = central->Run([&] { return central->manager.database->UpdateCharacterAsync({character}); });
  ASSERT_TRUE(Until([&] { return saved.IsDone(); }));
  Enter(ada);
  ASSERT_TRUE(Until([&] { return ada.Me(); }));
  EXPECT_NEAR(HeroAt("Village", "Ada")->transform->Position().x, 0, 1);
}

// Its players would fall for ever. The lobby tells them that the map isn't ready.
TEST_F(Entering, AMapServerEndsWhenItsSceneCantBeLoaded) {
  const engine::LogCapture log;
  Kill("Village");
  ASSERT_TRUE(Until([&] { return !IsPlayed("Village"); }));
  MapServer& village = Add("Village");
  village.Run([&] { village.manager.ServerSceneChange("Nowhere"); });
  EXPECT_TRUE(Until([&] { return !Find("Village"); }, 5));
  EXPECT_FALSE(IsPlayed("Village"));
  EXPECT_TRUE(log.Has("there is no scene Nowhere"));
  EXPECT_TRUE(log.Has("no player can enter this map until that is corrected"));
}

TEST_F(Entering, AKilledMapServerLosesNothingThatWasSaved) {
  Join("Ada");
  BuildingSaveData hut;
  hut.SetId("a hut");
  hut.SetEntityId(static_cast<int32_t>(engine::NameHash("Hut")));
  hut.SetCurrentHp(5);
  At("Village").Run([&] {
    HeroAt("Village", "Ada")->SetGold(7);
    EXPECT_TRUE(At("Village").manager.CreateBuildingEntity(hut, true));
  });
  Seconds(5);
  Kill("Village");
  ASSERT_TRUE(Until([&] { return !players[0]->manager.IsClient(); }, 30));
  Forget(*players[0]);
  Player& back = LogIn("Ada");
  Enter(back);  // nobody plays the village now, so its server is started
  ASSERT_TRUE(Until([&] { return back.Me(); }, 30));
  EXPECT_EQ(back.Me()->Gold(), 7);
  EXPECT_TRUE(At("Village").manager.serverHandlers.serverBuildingHandlers->TryGetBuilding("a hut"));
}

}  // namespace
