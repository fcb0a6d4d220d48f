// Changed programs send the messages of entering and leaving in every wrong order, on several connections at once. They
// enter twice, say that they are ready before they are let in or as somebody else, send requests and calls at any time,
// hang up halfway and return, while portals take their characters to other maps and the database pauses. Ada and Ben
// must be able to play on, and when the visitors are gone, nothing may be left of them.
//
//   FRAMES=20000 SEED=3 build/check/kalvora_tests --gtest_filter='OddVisitors.*'     a longer run
#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "net/messages/GameMessages.h"
#include "online/database/AccessTokens.h"
#include "tests/kit/Dice.h"
#include "tests/kit/EveryRequest.h"
#include "tests/kit/OddValues.h"
#include "tests/kit/RandomPlayer.h"
#include "tests/online/SeededIds.h"
#include "tests/online/map/SavedTown.h"

using namespace Kalvora;
using engine::SERVER_CONNECTION;
using engine::Str;
using Consts = GameNetworkingConsts;

namespace {

const int SEED = Setting("SEED", 1);

class OddVisitors : SeededIds, public testing::Test, public SavedTown {
 protected:
  struct Papers {  // whom a program claims to be
    std::string userId, token, characterId;
    auto WireFields() { return std::tie(userId, token, characterId); }
  };
  struct Visitor {
    engine::NetworkLink& link;
    Papers papers;
    std::string challenge = {};
  };

  // The visitors have two accounts with two characters each, and a wrong token for Ada's.
  OddVisitors() : SeededIds(static_cast<uint64_t>(SEED)) {
    papers_ = {{"user Ada", "a guess", Hero("Ada").Id()}};
    for (const std::string name : {"Cat", "Eve"}) {
      Player& player = LogIn(name);
      const auto second = Characters(player).at(0);
      second->SetCharacterName(name + " again");
      player.Run([&] { player.instance->RequestCreateCharacter(*second, {}); });
      Seconds(0.5);
      const std::string token = player.Run([] { return GameInstance::UserToken(); });
      for (const auto& each : Characters(player)) papers_.push_back({"user " + name, token, each->Id()});
      Forget(player);
    }
    ForEach(REQUESTS, [&]<class Asked, class Answered>(const engine::Request<Asked, Answered>& request) {
      requests_.emplace_back(request.id, Everywhere{1, {Hero("Ada").Id(), "Ada"}}.Written<Asked>());
    });
    program_.Run([&] {
      for (int lines = 6; lines > 0; --lines)
        visitors_.push_back({engine::CreateObject("Line").AddComponent<engine::NetworkManager>().client, {}});
      for (Visitor& visitor : visitors_)
        visitor.link.OnMessage(Consts::PROVE_CHARACTER, &visitor.link,
                               [&](const ProveCharacterMessage& message) { visitor.challenge = message.challenge; });
    });
  }

  void Come(Visitor& visitor) {  // closes the earlier connection first
    visitor.papers = dice_.AnyOf(papers_);
    visitor.link.StartClient(network.MakeTransport(), "a house", dice_.AnyOf(ports_));
  }
  void Act(Visitor& visitor) {
    engine::NetworkLink& link = visitor.link;
    const auto say = [&](uint32_t kind, const engine::PayloadWriter& write) {
      link.SendFrame(std::array{SERVER_CONNECTION}, kind, engine::Delivery::ReliableOrdered, 0, write);
    };
    const auto writeWho = [&](ByteWriter& writer) {
      Papers papers = dice_.OneIn(10) ? dice_.AnyOf(papers_) : visitor.papers;
      papers.token = MMO::ProveToken(papers.token, visitor.challenge);
      engine::WriteWire(writer, papers);
    };
    const auto enter = [&] {
      const auto write = [&](ByteWriter& writer) {
        writer.Write(BaseGameNetworkManager::PACKET_VERSION);
        writeWho(writer);
      };
      link.Ask<engine::EnterGameResponse>(SERVER_CONNECTION, engine::NetworkLink::FIRST_ENGINE_REQUEST, write).Forget();
    };
    const auto beReady = [&] {
      say(engine::frame::READY, [&](ByteWriter& writer) {
        writer.WritePackedUInt(dice_.OneIn(10) ? 2 : 1);  // the scene's number
        writeWho(writer);
      });
    };
    const auto ask = [&] {
      const auto& [id, asked] = dice_.AnyOf(requests_);
      link.Ask(SERVER_CONNECTION, AnyRequest{id}, asked).Forget();
    };
    const auto call = [&] {
      const OwnersCall any = dice_.AnyOf(OwnersCallsOf(dice_.AnyOf(heroes_)->Identity()));
      say(engine::frame::CALL, [&](ByteWriter& writer) {
        writer.WritePackedUInt(any.object->ObjectId());
        writer.Write(any.behaviour);
        writer.WritePackedUInt(any.call->index);
        writer.WriteBytes(std::vector<uint8_t>(static_cast<size_t>(dice_.Any(0, 8))));
      });
    };
    if (dice_.OneIn(60) || (!link.IsConnected() && dice_.OneIn(5))) Come(visitor);
    else if (dice_.OneIn(3)) dice_.AnyOf(std::vector<std::function<void()>>{enter, beReady, ask, call})();
  }

  // Finds the map servers to connect to and the heroes to send calls for, and lets portals take some away.
  void LookAround() {
    ports_.clear();
    heroes_.clear();
    for (const auto& server : servers)
      server->Run([&] {
        ports_.push_back(server->manager.AppPort());
        for (OnlineTown::Hero* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>()) {
          heroes_.push_back(hero);
          if (hero->CharacterName() == "Ada" || hero->CharacterName() == "Ben") continue;
          haveBeenIn_ = true;
          if (!dice_.OneIn(60)) continue;
          if (dice_.OneIn(3)) server->manager.WarpCharacterToInstance(*hero, "Cave", {}, false, {});
          else server->manager.WarpCharacter(*hero, dice_.OneIn(2) ? "Forest" : "Village", {}, false, {});
        }
      });
  }

  // All connections, places and characters on the map servers, and the characters that the database counts as being
  // played.
  std::string WhoIsThere() {
    std::string all;
    for (const auto& server : servers)
      server->Run([&] {
        const MapManager& map = server->manager;
        const std::string here = Str(" in ", map.AppExtra(), '\n');
        for (const auto line : map.server.Connections()) all += Str("line ", line, here);
        for (const auto* player : map.Players()) all += Str("the place of line ", player->connection, here);
        for (const auto* hero : engine::App::Current().scenes.FindAll<OnlineTown::Hero>())
          all += hero->CharacterName() + here;
        for (const Papers& each : papers_)
          if (map.Has(each.characterId)) all += each.characterId + here;
      });
    database->Run([&] {
      auto rows = database->manager.database->Run("SELECT characterName FROM characters WHERE keeper != ''");
      while (rows.Read()) all += rows.GetString(0) + " is played\n";
    });
    return all;
  }

  Dice dice_{SEED};
  std::vector<Papers> papers_;
  std::vector<std::pair<uint32_t, engine::PayloadWriter>> requests_;
  Player& program_ = AddPlayer("visitors");
  std::vector<Visitor> visitors_;
  std::vector<int32_t> ports_;
  std::vector<OnlineTown::Hero*> heroes_;
  bool haveBeenIn_ = false;
};

}  // namespace

TEST_F(OddVisitors, LeaveNothingBehind) {
  const engine::LogCapture log;
  const std::string before = WhoIsThere();
  for (int left = Setting("FRAMES", 2000); left > 0 && !HasFailure(); --left) {
    LookAround();
    program_.Run([&] { std::ranges::for_each(visitors_, [&](Visitor& visitor) { Act(visitor); }); });
    auto resting = dice_.OneIn(2) ? std::move(database) : nullptr;
    Frame();
    if (resting) database = std::move(resting);
    EXPECT_TRUE(Person("Ada").Me());
    if (left % 30 != 0) continue;
    EXPECT_EQ(Ask("Ben", Consts::DEPOSIT_USER_GOLD, {{.gold = 1}}), "done");
    EXPECT_EQ(Ask("Ben", Consts::WITHDRAW_USER_GOLD, {{.gold = 1}}), "done");
  }
  EXPECT_TRUE(haveBeenIn_) << "or else this tries nothing";
  Forget(program_);
  EXPECT_TRUE(Until([&] { return WhoIsThere() == before; })) << WhoIsThere();
  for (const char* name : {"Cat", "Eve"}) Join(name);
}
