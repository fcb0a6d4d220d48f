// Games that begin on the command line, past the home screen.
#include "apps/client/QuickStart.h"

#include "engine/base/Signatures.h"
#include "inventory/CharacterSaveFiles.h"
#include "net/server/PeopleSaveData.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

namespace {

class QuickStarts : public LanPlayers {};

}  // namespace

TEST(QuickStart, TellsWhoOpensAMapWithoutItsGame) {
  TestApp app(
      {{"scenes/Map", R"({ "objects": [{ "name": "Horse", "VehicleEntity": {} }, { "HarvestableEntity": {} }] })"},
       {"scenes/View", R"({ "objects": [{ "name": "Eye", "Camera": {} }] })"}});
  for (const char* scene : {"Map", "View"}) {
    ASSERT_TRUE(app.scenes.LoadNow(scene));
    app.Frames(2);
    std::string error;
    EXPECT_EQ(QuickStart().Begin(error), std::string_view(scene) == "View") << error;
  }
}

// "./play --headless --host" once called its character "Traveller", like that of everybody who named none.
TEST_F(QuickStarts, AHostWithoutAWindowKeepsTheWorldOfEarlierVersions) {
  for (const bool hadGuests : {true, false}) {
    Player& host = Start(hadGuests ? "host" : "player");
    Play(host, StartType::SinglePlayer, "Traveller");
    ASSERT_TRUE(Until([&] { return host.Me() != nullptr; }));
    host.Run([&] {
      host.manager->StopHost();
      PeopleSaveData people;
      if (hadGuests) people.characters = {{"Maud", "her key", "maud"}};
      std::move(people).SavePersistentData("Traveller");
      std::string error;
      EXPECT_TRUE(QuickStart{.kind = QuickStart::Kind::Host}.Begin(error)) << error;
      GameInstance::Singleton()->onGameDataLoaded.Raise();
      EXPECT_EQ(host.manager->selectedCharacter->Id() == "Traveller", hadGuests);
    });
  }
}

// Any host can do with his guests' heroes what he likes, and say more often than others that he is there. He can prove
// it, too; a friend with an old character or program can't.
TEST_F(QuickStarts, WhoLooksForAGameFindsHisFriendsNotWhoShoutsLouder) {
  const std::string secret = engine::NewSecret(),
                    eve = PlayerCharacterDataExtension::CharacterIdOf(engine::PublicKeyOf(secret));
  for (const bool isFriendThere : {true, false}) {
    Player& maud = Start(isFriendThere ? "Maud" : "Ida");
    maud.Run([&] {
      engine::App::Current().preferences.SetText("KNOWN_HOST_rowan", "his key");
      std::string error;
      EXPECT_TRUE((QuickStart{.kind = QuickStart::Kind::Join, .address = "lan"}.Begin(error))) << error;
      GameInstance::Singleton()->onGameDataLoaded.Raise();
    });
    const auto hear = [&](const std::string& id) {
      maud.Run([&] {
        DiscoveryData host{.id = id, .characterName = id, .level = 1};
        if (id == eve) host.Sign(id, secret);
        if (const auto heard = maud.manager->discovery.onHeard) heard({id, 1}, host.Write());
      });
    };
    for (int frame = 0; frame < 180 && !maud.manager->IsClient(); ++frame) {
      if (frame % 15 == 0) hear(eve);
      if (frame % 60 == 50 && isFriendThere) hear("rowan");
      Frame();
    }
    EXPECT_EQ(maud.manager->hostId, isFriendThere ? "rowan" : eve);
  }
}
