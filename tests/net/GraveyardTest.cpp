// A hero among the guards of Willowmere's graveyard.
#include "combat/BaseMonsterCharacterEntity.h"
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

TEST_F(Graveyard, HasGuardsWhoComeRoundItsWall) {
  Hero& hero = Load({-21.7f, 0.5f, -34.4f});
  Seconds(1);
  rowan.Run([&] { hero.Attack(false); });
  Seconds(1);
  rowan.Run([&] {
    const auto far = [&](const BaseMonsterCharacterEntity* each) {
      return Distance(each->SpawnPosition(), hero.transform->Position());
    };
    const auto guards = rowan.app.scenes.FindAll<BaseMonsterCharacterEntity>();
    ASSERT_FALSE(guards.empty());
    BaseMonsterCharacterEntity& guard = **std::ranges::min_element(guards, {}, far);
    guard.Teleport({-25.8f, 0.5f, -36.4f}, {});
    guard.SetAttackTarget(&hero);
    EXPECT_EQ(guard.GetTargetEntity(), &hero);
  });
  EXPECT_TRUE(Until([&] { return hero.CurrentHp() < hero.MaxHp(); }, 10));
}
