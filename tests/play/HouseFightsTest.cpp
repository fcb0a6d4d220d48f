// Heroes upstairs fight as on the ground, a warrior and a ranger against a goblin that shoots: tests/play/houses.
#include "combat/BaseMonsterCharacterEntity.h"
#include "core/GenericUtils.h"
#include "inventory/ItemStacks.h"
#include "presentation/control/BasePlayerCharacterController.h"
#include "tests/play/HouseTrial.h"

using namespace Kalvora;
using engine::Str;

class HouseFights : public HouseTrial {
 protected:
  void Fight(Visit& visit, GamePlayer& player, const std::string& name, int place, int other);
};

// Gives the order again every two seconds, as players do when nothing comes of it.
void HouseFights::Fight(Visit& visit, GamePlayer& player, const std::string& name, int place, int other) {
  constexpr float SPEED = 4.2f, STOREY = 2, HOP = 1.5f;
  constexpr double ORDERS = 2;  // seconds
  const std::vector<Vector3> feet = visit.ground.FindWay(place, other);
  const Vector3 here = visit.PointOf(place), there = visit.PointOf(other);
  if (feet.empty() || Distance(here, there) > 14) return;
  Put(player, here);
  BaseMonsterCharacterEntity& goblin = Spawn("GoblinSparkler", there);
  ada.game.Run([&] {
    BasePlayerCharacterEntity& hero = AtHost(player);
    CharacterDataExtension::IncreaseItems(hero,
                                          CharacterItem::Create(GenericUtils::GenerateHashId("WoodenArrow"), 1, 10));
    goblin.SetAttackTarget(&hero);
  });
  player.Wait(0.5);
  const int unhurt = goblin.CurrentHp();
  const auto isStruck = [&] { return goblin.CurrentHp() < unhurt; };
  int turns = 0;
  float deepest = 0;
  double left = 8 + 2 * Footing::STEP * static_cast<float>(feet.size()) / SPEED;
  for (; left > 0 && !isStruck(); left -= ORDERS) {
    Heal(player);
    player.game.Run([&] {
      if (auto* seenThere = BaseGameEntity::FindByObjectId(goblin.ObjectId()))
        BasePlayerCharacterController::Singleton()->Select(*seenThere);
    });
    player.game.hand.Key(engine::KeyCode::LeftControl);
    const Sighting seen = Watch(player, player.Hero(), [&](const Sighting&) { return isStruck(); }, ORDERS);
    turns += seen.turns;
    deepest = std::max(deepest, seen.deepest);
  }
  const Vector3 end = player.Hero().transform->Position(), foe = goblin.transform->Position();
  Faults faults;
  if (!isStruck()) faults.push_back({"struck nothing", "from " + Text(end) + ", goblin at " + Text(foe)});
  if (turns > 5) faults.push_back({"trembled", Str("and turned back ", turns, " times")});
  if (deepest > HOP) faults.push_back({"fell", Str(deepest, " m")});
  const float storeys = std::abs(here.y - there.y);
  Count(name + (storeys > STOREY ? ", another storey" : ", same storey"), isStruck(), faults,
        "from " + Text(here) + " to " + Text(there) + "\n    mesh:" + Mesh(player, here, there));
}

TEST_F(HouseFights, DISABLED_AreAsOnTheGround) {
  ForHouses([&](Visit& visit) {
    if (visit.inside.empty()) return;
    for (const auto& [player, name] : {std::pair(&ada, "warrior"), std::pair(&ben, "ranger")}) {
      for (int i = 0; i < 8; ++i)
        Fight(visit, *player, name, visit.dice.AnyOf(visit.inside), visit.dice.AnyOf(visit.outside));
      for (int i = 0; i < 4; ++i)
        Fight(visit, *player, Str(name, " outside"), visit.dice.AnyOf(visit.outside), visit.dice.AnyOf(visit.outside));
      Put(*player, visit.lawn);
    }
  });
}
