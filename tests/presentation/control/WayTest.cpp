#include "presentation/control/Way.h"

#include "tests/combat/Monsters.h"

using namespace Kalvora;

namespace {

class Ways : public testing::Test, public Glade {};

}  // namespace

TEST_F(Ways, EndWhereTheWalkerIsStuckAndBeginAnewWhenItsGoalMoves) {
  MonsterCharacterEntity& walker = MakeMonster({});
  walker.gameObject->GetComponent<MonsterActivityComponent>()->SetEnabled(false);
  auto& paws = *walker.gameObject->GetComponent<Paws>();
  paws.isFree = false;
  Way way;
  const Vector3 &here = walker.transform->Position(), &there = hero.transform->Position();
  const auto goOn = [&](double seconds) {
    for (const double end = game.time.unscaledTime + seconds; game.time.unscaledTime < end; game.Frame()) {
      way.Lead(walker, hero, {here, there, 2}, true);
      way.Watch(here, true);
    }
  };
  hero.transform->SetPosition({8, 0, 0});
  way.Watch(here, false);
  goOn(0.4);
  EXPECT_EQ(paws.orders.size(), 1);
  EXPECT_FALSE(way.IsStuck());
  goOn(0.2);
  EXPECT_TRUE(way.IsStuck());
  EXPECT_TRUE(way.EndsAt(here));
  way.End();
  EXPECT_TRUE(way.EndsAt(here)) << "also while it strikes from there";
  EXPECT_FALSE(way.EndsAt({1, 0, 0}));

  paws.orders.clear();
  goOn(0.1);
  hero.transform->SetPosition({0, 0, 8});
  goOn(0.1);
  EXPECT_EQ(paws.orders.size(), 2);
}
