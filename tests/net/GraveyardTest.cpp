// A hero among the guards of Willowmere's graveyard.
#include "tests/net/LanPlayers.h"

using namespace Kalvora;
using engine::Vector3;

namespace {

class Graveyard : public LanPlayers {
 protected:
  // Loads a game that was left there.
  Hero& Load(const Vector3& place) {
    Play(rowan, StartType::SinglePlayer, "Rowan", [&](PlayerCharacterData& hero) {
      hero.SetCurrentMapName("Willowmere");
      hero.SetCurrentPosition(place);
    });
    EXPECT_TRUE(Until([&] { return rowan.Me() != nullptr; }));
    return *rowan.Me();
  }
  Player& rowan = Start("Rowan");
};

}  // namespace

TEST_F(Graveyard, HurtsNobodyWhoHasJustComeUntilHeMovesOrActs) {
  Hero& hero = Load({-29, 3, -38});
  Seconds(15);
  EXPECT_EQ(hero.CurrentHp(), hero.MaxHp());
  rowan.Run([&] { hero.Attack(false); });
  EXPECT_TRUE(Until([&] { return hero.IsDead(); }, 15)) << hero.CurrentHp();
}
