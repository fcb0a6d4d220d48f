// Whoever loads a game that he has left in the wild gets the time to look around.
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GameInstance.h"
#include "tests/net/LanPlayers.h"

using namespace Kalvora;
using engine::Vector3;

namespace {

class Arrival : public LanPlayers {
 protected:
  static constexpr Vector3 AMONG_GUARDS{-29, 3, -38};
  static void LeftThere(PlayerCharacterData& hero) {
    hero.SetCurrentMapName("Willowmere");
    hero.SetCurrentPosition(AMONG_GUARDS);
  }
};

}  // namespace

TEST_F(Arrival, IsSafeUntilOneMovesOrActs) {
  Player& rowan = Start("Rowan");
  Play(rowan, StartType::SinglePlayer, "Rowan", LeftThere);
  ASSERT_TRUE(Until([&] { return rowan.Me() != nullptr; }));
  Hero& hero = *rowan.Me();
  Seconds(15);
  EXPECT_EQ(hero.CurrentHp(), hero.MaxHp());

  rowan.Run([&] { hero.Attack(false); });
  EXPECT_TRUE(Until([&] { return hero.IsDead(); }, 15)) << hero.CurrentHp();
}
