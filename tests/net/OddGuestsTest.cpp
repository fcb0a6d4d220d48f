// Strangers who aren't admitted to a LAN game can't crash, freeze, fill or read it, and nobody can play another
// player's character.
//
// The strangers speak the protocol by hand, on several connections at once and in every wrong order. They sign for
// their own character or send a copied proof, say that they are ready too early, twice or as somebody else, hang up
// halfway and connect again. Meanwhile Maud and Tom join, play, leave or lose their connection, and join again. They
// must always get in as themselves, with what they had. When all are gone, the host has forgotten them all.
//
//   FRAMES=20000 SEED=3 build/check/kalvora_tests --gtest_filter='OddGuests.*'     a longer run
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
    int32_t gold = -1;   // which the friend leaves with, and must bring again
    int comesSince = 0;  // frames since the friend began to join
    bool isIn = false;
  };
  struct Stranger {
    engine::NetworkLink& link;
    std::string challenge, id;
    uint32_t scene = 1;
    bool hasSeen = false;  // the host has sent it something of the world
  };

  OddGuests() : SeededIds(static_cast<uint64_t>(SEED)), host_(Start("Rowan")) {
    for (const char* name : {"Maud", "Tom"}) {
      friends_.push_back({Start(name), ""});
      BeginAnew(friends_.back());
    }
    const engine::App::Use use(street_);
    for (int lines = 6; lines > 0; --lines) {
      strangers_.push_back({engine::CreateObject("Line").AddComponent<engine::NetworkManager>().client, "", ""});
      strangers_.back().link.OnMessage(GameNetworkingConsts::PROVE_CHARACTER, nullptr,
                                       [this, which = strangers_.size() - 1](const ProveCharacterMessage& message) {
                                         strangers_[which].challenge = message.challenge;
                                       });
      for (const uint32_t kind : {engine::frame::SCENE, engine::frame::SPAWN, engine::frame::STATE})
        strangers_.back().link.SetHandler(
            kind, nullptr, [this, which = strangers_.size() - 1](const auto&) { strangers_[which].hasSeen = true; });
    }
  }

  // ---- strangers
  void Come(Stranger& who) {  // closes the earlier connection first
    who.challenge.clear();
    who.id.clear();
    who.link.StartClient(network.MakeTransport(), Str("house ", dice_.Any(1, 1000)), host_.manager->networkPort);
  }
  // A character's proof: its public key, the address it was asked from, and the signature of challenge and address.
  struct Answer {
    std::string publicKey, address, signature;
  };
  static Answer AnswerOf(const std::string& secret, const std::string& challenge, const std::string& address) {
    return {engine::PublicKeyOf(secret), address, engine::Sign(secret, Str(challenge, " at ", address))};
  }
  void Enter(Stranger& who) {
    const std::string secret = dice_.AnyOf(secrets_);
    Enter(who, AnswerOf(secret, dice_.OneIn(10) ? engine::NewSecret() : who.challenge, "a friend's house"));
  }
  static void Enter(Stranger& who, const Answer& answer) {
    who.id = PlayerCharacterDataExtension::CharacterIdOf(answer.publicKey);
    const auto write = [&](ByteWriter& writer) {
      writer.Write(BaseGameNetworkManager::PACKET_VERSION);
      for (const std::string& text : {answer.publicKey, answer.address, answer.signature}) writer.Write(text);
    };
    who.link.SendRequest<engine::EnterGameResponse>(
        SERVER_CONNECTION, engine::NetworkLink::FIRST_ENGINE_REQUEST, write,
        [&who](const auto&, engine::AckCode, const engine::EnterGameResponse& response) {
          if (response.sceneNumber > 0) who.scene = response.sceneNumber;
        });
  }
  void BeReady(Stranger& who) { BeReady(who, dice_.OneIn(10) ? dice_.AnyOf(friends_).id : who.id); }
  void BeReady(Stranger& who, const std::string& id) {
    ByteWriter hero;
    host_.Run([&] {
      PlayerCharacterData character;
      PlayerCharacterDataExtension::CloneTo(*host_.manager->selectedCharacter, character);
      character.SetId(id);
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
    if (!who.link.IsConnected() || who.challenge.empty()) return;
    if (who.id.empty() || dice_.OneIn(500)) Enter(who);
    else if (dice_.OneIn(30)) BeReady(who);
  }

  // ---- friends
  static void BeginAnew(Friend& who) {  // with a new hero of the same name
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
    if (!me || me->Gold() != who.gold || !dice_.OneIn(100)) return;
    Leave(who);
    if (dice_.OneIn(2)) BeginAnew(who);
  }
  void Arrive(Friend& who, const Hero& me) {
    host_.Run([&] {
      Hero* hero = GameInstance::ServerUserHandlers()->TryGetPlayerCharacterById(who.id);
      ASSERT_TRUE(hero && hero->ObjectId() == me.ObjectId()) << "somebody else";
      EXPECT_TRUE(hero->CharacterName().starts_with(who.player.home)) << hero->CharacterName();
      if (who.gold >= 0) EXPECT_EQ(hero->Gold(), who.gold);
      hero->SetGold(who.gold = hero->Gold() + 1);
    });
  }
  void Leave(Friend& who) {
    if (dice_.OneIn(2)) network.SetLine({.delayMs = 3000});  // the goodbye is late: the host still waits for it
    who.player.Run([&] { who.player.manager->StopClient(); });
    network.SetLine({});
    who.isIn = false;
    who.comesSince = 0;
  }

  // All that guests leave at a host: connections, places, heroes and storages.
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

  void Begin() {
    constexpr int32_t PLACES = 20;  // enough for everybody: players who are in the game keep their places
    host_.Run([&] { GameInstance::Singleton()->networkSetting->maxConnections = PLACES; });
    ASSERT_TRUE(Enters(host_, StartType::Host, "Rowan"));
  }
  void PlayAnEvening() {
    Begin();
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
    for (Friend& who : friends_) {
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
  std::vector<std::string> secrets_{engine::NewSecret(), engine::NewSecret(), engine::NewSecret()};
};

}  // namespace

TEST_F(OddGuests, HarmNoFriend) {
  const engine::LogCapture log;
  PlayAnEvening();
}

TEST_F(OddGuests, GetNothingWithoutAProofOfTheirOwn) {
  const engine::LogCapture log;
  Begin();
  Friend& maud = friends_[0];
  Come(maud);
  ASSERT_TRUE(Until([&] { return maud.player.Me() != nullptr; }));
  Seconds(1);
  const std::string before = WhoIsThere(), own = secrets_[0], hers = maud.player.Run([&] {
    return PlayerCharacterDataExtension::SecretOf(*maud.player.manager->selectedCharacter);
  });
  using Proof = std::function<Answer(const std::string& challenge)>;
  const std::pair<const char*, Proof> PROOFS[] = {
      {"her answer to another challenge", [&](const auto&) { return AnswerOf(hers, engine::NewSecret(), "here"); }},
      {"her answer to whom she has met elsewhere",
       [&](const std::string& challenge) {
         Answer answer = AnswerOf(hers, challenge, "elsewhere");
         answer.address = "here";
         return answer;
       }},
      {"her key and another's signature",
       [&](const std::string& challenge) {
         Answer answer = AnswerOf(own, challenge, "here");
         answer.publicKey = engine::PublicKeyOf(hers);
         return answer;
       }},
      {"nothing", [](const auto&) { return Answer(); }}};
  Stranger& eve = strangers_[0];
  const auto until = [&](const std::function<bool()>& holds) {
    return Until([&] { return street_.Frame(), holds(); }, 5);
  };
  for (const auto& [proof, prove] : PROOFS) {
    SCOPED_TRACE(proof);
    street_.Run([&] { Come(eve); });
    ASSERT_TRUE(until([&] { return !eve.challenge.empty(); }));
    street_.Run([&] {
      BeReady(eve, maud.id);  // too early: the host hasn't asked for her proof
      Enter(eve, prove(eve.challenge));
      BeReady(eve, maud.id);
    });
    EXPECT_TRUE(until([&] { return !eve.link.IsConnected(); }));
    EXPECT_FALSE(eve.hasSeen);
  }
  // With her own proof she is let in as herself, but not as Maud.
  for (const std::string& id : {maud.id, eve.id}) {
    const bool isHers = id == eve.id;
    street_.Run([&] { Come(eve); });
    ASSERT_TRUE(until([&] { return !eve.challenge.empty(); }));
    street_.Run([&] {
      Enter(eve, AnswerOf(own, eve.challenge, "here"));
      BeReady(eve, id);
    });
    EXPECT_TRUE(until([&] { return isHers ? eve.hasSeen : !eve.link.IsConnected(); }));
    EXPECT_EQ(eve.hasSeen, isHers);
  }
  street_.Run([&] { eve.link.Stop(); });
  EXPECT_TRUE(maud.player.Me());
  EXPECT_TRUE(Until([&] { return WhoIsThere() == before; }, 5)) << WhoIsThere() << "\nbefore: " << before;
}
