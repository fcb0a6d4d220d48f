// Strangers come to a LAN game in every wrong order. Their program speaks the handshake by hand, on many lines at once:
// it enters as itself or as a friend, under her name or its own, is ready late, twice or as somebody else, hangs up in
// the middle and comes again. Maud and Tom come, play, leave or lose their lines, and come again: they get in, stay,
// are nobody else and have what they had; and when all have gone, nothing is left of them.
//
//   FRAMES=20000 SEED=3 build/check/kalvora_tests --gtest_filter='OddGuests.*'     more of it
#include "character/CharacterBuff.h"
#include "character/PlayerCharacterDataExtension.h"
#include "engine/base/Log.h"
#include "engine/base/Signatures.h"
#include "engine/net/Outbox.h"
#include "inventory/CharacterSaveFiles.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/NetworkSetting.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerStorages.h"
#include "net/server/ServerUsers.h"
#include "tests/kit/Dice.h"
#include "tests/net/LanPlayers.h"
#include "tests/online/SeededIds.h"

using namespace Kalvora;
using engine::SERVER_CONNECTION;
using engine::Str;

namespace {

const int SEED = Setting("SEED", 1);

class OddGuests : SeededIds, public LanPlayers {
 protected:
  struct Friend {
    Player& player;
    std::string id;
    int32_t gold = -1;   // when he was here last
    int comesSince = 0;  // frames
    bool isIn = false;
  };
  struct Stranger {
    engine::NetworkLink& link;
    std::string question, id;
    uint32_t scene = 1;
  };

  OddGuests() : SeededIds(static_cast<uint64_t>(SEED)), host_(Start("Rowan")) {
    for (const char* name : {"Maud", "Tom"}) {
      friends_.push_back({Start(name), ""});
      BeginAnew(friends_.back());
    }
    const engine::App::Use use(street_);
    for (int lines = 6; lines > 0; --lines) {
      strangers_.push_back({engine::CreateObject("Line").AddComponent<engine::NetworkManager>().client, "", ""});
      const auto hearQuestion = [this, which = strangers_.size() - 1](const engine::MessageHandlerData& data) {
        ProveCharacterMessage asked;
        engine::ReadWire(data.reader, asked);
        strangers_[which].question = asked.question;
      };
      strangers_.back().link.SetHandler(
          engine::NetworkLink::FIRST_GAME_KIND + GameNetworkingConsts::PROVE_CHARACTER.type.id, nullptr, hearQuestion);
    }
  }

  // ---- strangers
  void Come(Stranger& who) {  // and hangs up first
    who.question.clear();
    who.id.clear();
    who.link.StartClient(network.MakeTransport(), Str("house ", dice_.Any(1, 1000)), host_.manager->networkPort);
  }
  void Enter(Stranger& who) {
    const std::string secret = dice_.AnyOf(secrets_);
    const std::string own = PlayerCharacterDataExtension::CharacterIdOf(engine::PublicKeyOf(secret));
    EnterAs(who, dice_.OneIn(2) ? dice_.AnyOf(friends_).id : own, secret);
  }
  void EnterAs(Stranger& who, const std::string& id, const std::string& secret) {
    who.id = id;
    std::string shared;
    constexpr int32_t VERSION = 31;
    const auto write = [&](ByteWriter& writer) {
      writer.Write(VERSION);
      shared = WriteProof(writer, who.id, who.question, secret);
    };
    who.link.SendRequest<engine::EnterGameResponse>(
        SERVER_CONNECTION, engine::NetworkLink::FIRST_ENGINE_REQUEST, write,
        [&who](const auto&, engine::AckCode, const engine::EnterGameResponse& answer) {
          if (answer.sceneNumber > 0) who.scene = answer.sceneNumber;
        });
    engine::Outbox& line = *who.link.FindOutbox(SERVER_CONNECTION);
    line.Flush();
    line.saysUnder = SealOfGuest(shared);
    line.hearsUnder = SealOfHost(shared);
  }
  void BeReady(Stranger& who) {
    ByteWriter hero;
    host_.Run([&] {
      PlayerCharacterData character;
      PlayerCharacterDataExtension::CloneTo(*host_.manager->selectedCharacter, character);
      character.SetId(dice_.OneIn(10) ? dice_.AnyOf(friends_).id : who.id);
      character.SetCharacterName(dice_.AnyOf(std::vector<std::string>{"Maud", "Tom", "Maud 2", "Odo", "Rowan"}));
      PlayerCharacterDataExtension::SerializeCharacterData(character, hero);
    });
    who.link.SendFrame(std::array{SERVER_CONNECTION}, engine::frame::READY, engine::Delivery::ReliableOrdered, 0,
                       [&](ByteWriter& writer) {
                         writer.WritePackedUInt(who.scene);
                         writer.WriteBytes(hero.Bytes());
                         engine::WriteWire(writer, std::vector<CharacterBuffPtr>());
                         engine::WriteWire(writer, std::vector<CharacterItemPtr>());
                       });
  }
  void Act(Stranger& who) {
    if (dice_.OneIn(100) || (!who.link.IsRunning() && dice_.OneIn(5))) return Come(who);
    if (!who.link.IsConnected() || who.question.empty()) return;
    if (who.id.empty() || dice_.OneIn(500)) Enter(who);
    else if (dice_.OneIn(30)) BeReady(who);
  }

  // ---- friends
  static void BeginAnew(Friend& who) {  // with another hero of the same name
    who.id = who.player.Run([] { return PlayerCharacterDataExtension::NewCharacterId(); });
    who.gold = -1;
  }
  void Come(Friend& who) {
    Play(who.player, StartType::Client, who.player.home, [&](PlayerCharacterData& character) {
      character.SetId(who.id);
      (void)PlayerCharacterDataExtension::LoadPersistentCharacterDataById(character, who.id);
    });
    who.comesSince = 1;
  }
  void Live(Friend& who) {
    if (who.comesSince == 0 && !dice_.OneIn(30)) return;
    if (who.comesSince == 0) Come(who);
    Hero* me = who.player.Me();
    if (!std::exchange(who.isIn, me != nullptr) && me) Arrive(who, *me);
    constexpr int LONG = 600;  // frames
    EXPECT_TRUE(who.player.manager->IsClient() && (me || ++who.comesSince < LONG))
        << who.player.home << " is shut or thrown out";
    if (!me || !dice_.OneIn(100)) return;
    Leave(who);
    if (hasRoom_ && dice_.OneIn(2)) BeginAnew(who);
  }
  void Arrive(Friend& who, const Hero& me) {
    host_.Run([&] {
      Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(who.id);
      ASSERT_TRUE(hero && hero->ObjectId() == me.ObjectId()) << "somebody else";
      EXPECT_TRUE(hero->CharacterName().starts_with(who.player.home)) << hero->CharacterName();
      if (who.gold >= 0) EXPECT_EQ(hero->Gold(), who.gold);
      hero->SetGold(hero->Gold() + 1);
    });
  }
  void Leave(Friend& who) {
    if (Hero* me = who.player.Me()) who.gold = me->Gold();
    if (dice_.OneIn(2)) network.SetLine({.delayMs = 3000});  // his line breaks: the host still waits for him
    who.player.Run([&] { who.player.manager->StopClient(); });
    network.SetLine({});
    who.isIn = false;
    who.comesSince = 0;
  }

  // Lines, places, questions, heroes and storages of guests.
  std::string WhoIsThere() {
    return host_.Run([&] {
      const DadEzuNetworkManager& manager = *host_.manager;
      std::string all = Str(manager.server.Connections().size(), " lines, ", manager.Players().size(), " places, ",
                            engine::App::Current().scenes.FindAll<Hero>().size(), " heroes, storages of");
      for (const auto& [id, items] : GameInstance::ServerStorageHandlers()->GetAllStorageItems())
        if (id.storageType == StorageType::Player) all += ' ' + id.storageOwnerId;
      return all;
    });
  }

  void Begin(int32_t places) {
    secrets_ = {engine::NewSecret(), engine::NewSecret(), engine::NewSecret()};  // none of them has been here before
    host_.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = places; });
    Play(host_, StartType::Host, "Rowan");
    ASSERT_TRUE(Until([&] { return host_.Me() != nullptr; }));
  }
  void PlayAnEvening(int32_t places) {
    Begin(places);
    hasRoom_ = places > std::ssize(friends_) + std::ssize(strangers_);
    const std::string before = WhoIsThere();
    size_t most = 0;
    for (int left = Setting("FRAMES", 200); left > 0 && !HasFailure(); --left) {
      street_.Run([&] { std::ranges::for_each(strangers_, [&](Stranger& who) { Act(who); }); });
      street_.Frame();
      Frame();
      std::ranges::for_each(friends_, [&](Friend& who) { Live(who); });
      most = std::max(most, host_.Run([] { return GameInstance::ServerUserHandlers()->GetPlayerCharacters().size(); }));
    }
    EXPECT_GT(most, 3u) << "or else this tries nothing";
    street_.Run([&] {
      for (Stranger& who : strangers_) who.link.Stop();
    });
    for (Friend& who : friends_) {  // the next time they are no strangers
      if (who.comesSince == 0) Come(who);
      EXPECT_TRUE(Until([&] { return who.player.Me() != nullptr; }, 10));
      Leave(who);
    }
    EXPECT_TRUE(Until([&] { return WhoIsThere() == before; }, 5)) << WhoIsThere() << "\nbefore: " << before;
    host_.Run([&] { host_.manager->StopHost(); });
  }

  struct Street : TestApp {
    template <class Work>
    void Run(const Work& work) {
      const engine::App::Use use(*this);
      work();
    }
  };

  Dice dice_{SEED};
  Player& host_;
  std::vector<Friend> friends_;
  Street street_;
  std::vector<Stranger> strangers_;
  std::vector<std::string> secrets_;
  bool hasRoom_ = false;  // for people who have never been here, whatever strangers do
};

}  // namespace

TEST_F(OddGuests, HarmNoFriend) {
  const engine::LogCapture log;
  PlayAnEvening(20);
  if (!HasFailure()) PlayAnEvening(4);  // of which half are for friends of earlier evenings
}

// She has never been here, and her program still loads. Who is let in as her would have her place.
TEST_F(OddGuests, TakeNobodysPlaceAsHer) {
  const engine::LogCapture log;
  Begin(1);
  Stranger& eve = strangers_[0];
  street_.Run([&] { Come(eve); });
  ASSERT_TRUE(Until([&] { return street_.Frame(), !eve.question.empty(); }));
  Friend& maud = friends_[0];
  network.SetLine({.delayMs = 300});
  Play(maud.player, StartType::Client, "Maud", [&](PlayerCharacterData& character) { character.SetId(maud.id); });
  ASSERT_TRUE(Until([&] { return host_.manager->Players().size() == 2; }));
  network.SetLine({});
  street_.Run([&] { EnterAs(eve, maud.id, secrets_[0]); });
  EXPECT_TRUE(Until([&] { return maud.player.Me() != nullptr; }, 5));
}
