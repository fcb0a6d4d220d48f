// Games that begin on the command line, past the home screen.
#include "apps/client/QuickStart.h"
#include "net/server/PeopleSaveData.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;

namespace {

class QuickStarts : public LanPlayers {};

}  // namespace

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
      people.SavePersistentData("Traveller");
      std::string error;
      EXPECT_TRUE(QuickStart{.kind = QuickStart::Kind::Host}.Begin(error)) << error;
      GameInstance::Singleton()->onGameDataLoaded.Raise();
      EXPECT_EQ(host.manager->selectedCharacter->Id() == "Traveller", hadGuests);
    });
  }
}
