// Monsters come up to a hero in any room that feet can get to, give up what can't be reached, and get home again, also
// when the stairs have fallen. Companions keep up: tests/play/houses.
#include <iostream>

#include "combat/MonsterActivityComponent.h"
#include "tests/play/HouseTrial.h"
#include "world/buildings/BuildingEntity.h"

using namespace Kalvora;
using engine::Str;

namespace {

class HouseMonsters : public HouseTrial {
 protected:
  Sighting Follow(BaseMonsterCharacterEntity& monster, const std::function<bool()>& isThere, double seconds);
  void Hunt(Visit& visit, const char* kind, bool isAbove, bool isLast = false);
  void Accompany(Visit& visit, BaseMonsterCharacterEntity& companion, const std::vector<int>& places);
};

}  // namespace

// Its hero stays alive.
Sighting HouseMonsters::Follow(BaseMonsterCharacterEntity& monster, const std::function<bool()>& isThere,
                               double seconds) {
  double healedAt = 0;
  return Watch(
      ada, monster,
      [&](const Sighting& now) {
        if (now.time > healedAt + 1) Heal(ada), healedAt = now.time;
        return isThere();
      },
      seconds);
}

// `isAbove`: the hero is where no feet get to.
void HouseMonsters::Hunt(Visit& visit, const char* kind, bool isAbove, bool isLast) {
  constexpr float NEAR = 2.3f, STOREY = 1.5f, SPEED = 3.5f, STROLL = 1, HOME = 7;  // metres, metres a second
  const int home = visit.dice.AnyOf(visit.outside), room = visit.dice.AnyOf(visit.inside);
  const Vector3 den = visit.PointOf(home), there = visit.PointOf(room);
  const std::vector<Vector3> feet = visit.ground.FindWay(home, room);
  if (feet.empty() != isAbove) return;
  const float length = std::max(Footing::STEP * static_cast<float>(feet.size()), Distance(den, there));
  Put(ada, there);
  BaseMonsterCharacterEntity& monster = Spawn(kind, den);
  auto& activity = *monster.gameObject->GetComponent<MonsterActivityComponent>();
  const auto details = [&](const Vector3& from, const Vector3& to) {
    return "from " + Text(from) + " to " + Text(to) + "\n    mesh:" + Mesh(ada, from, to) +
           "\n    feet:" + Corners(feet);
  };
  if (Setting("KALVORA_TRACE", 0)) std::cout << "    " << kind << " " << details(den, there) << std::endl;

  if (!isAbove) activity.followTargetDuration = 60;
  const auto isNear = [&] {
    const Vector3 way = there - monster.transform->Position();
    return way.Horizontal().Magnitude() < NEAR && std::abs(way.y) < STOREY;
  };
  ada.game.Run([&] { monster.SetAttackTarget(&ada.Hero()); });
  const Sighting coming = Follow(monster, isNear, isAbove ? 15 : 6 + 1.5 * length / SPEED);
  Faults faults;
  const bool isThere = isNear();
  const Vector3 end = monster.transform->Position();
  if (!isThere && !isAbove) faults.push_back({"didn't come", "but to " + Text(end) + ", on " + Ground(ada, end)});
  if (coming.turns > 3) faults.push_back({"trembled", Str("and turned back ", coming.turns, " times")});
  if (coming.deepest > 1) faults.push_back({"fell", Str(coming.deepest, " m")});
  const std::string name = Str(kind, isAbove ? ", to where no feet get" : "");
  Count(name, isThere, faults, details(den, there));

  // The hero is gone, but sees it still. Every other time, the last one finds the stairs gone as well.
  const bool haveFallen = isLast && visit.dice.OneIn(2);
  AtHost(ada);
  ada.game.Run([&] {
    if (haveFallen)
      for (BuildingEntity* stairs : visit.house.Find("Stairs")) stairs->Destroy();
    ada.Hero().Teleport(visit.lawn, {});
    monster.SetTargetEntity(nullptr);
    activity.followTargetDuration = 5;
  });
  const auto isHome = [&] {
    return (monster.transform->Position() - den).Horizontal().Magnitude() < HOME &&
           std::abs(monster.transform->Position().y - den.y) < STOREY;
  };
  const Sighting going = Follow(monster, isHome, 20 + 1.5 * length / STROLL);
  const Vector3 last = monster.transform->Position();
  faults.clear();
  if (!isHome()) faults.push_back({"didn't get home", "but to " + Text(last) + ", on " + Ground(ada, last)});
  if (going.turns > 5) faults.push_back({"trembled", Str("and turned back ", going.turns, " times")});
  if (going.deepest > 1 && !haveFallen && length < 8 * going.deepest)
    faults.push_back({"fell", Str(going.deepest, " m")});
  Count(name + (haveFallen ? ", home when the stairs have fallen" : ", home"), isHome(), faults, details(end, den));
}

// To one of these places.
void HouseMonsters::Accompany(Visit& visit, BaseMonsterCharacterEntity& companion, const std::vector<int>& places) {
  constexpr float NEAR = 7, SPEED = 4.2f;
  const int to = visit.dice.AnyOf(places);
  const Vector3 from = ada.Hero().transform->Position(), goal = visit.PointOf(to);
  const std::vector<Vector3> feet = visit.ground.FindWay(visit.ground.Nearest(from), to);
  if (feet.empty()) return;
  if (Setting("KALVORA_TRACE", 0)) std::cout << "    companion, hero to " << Text(goal) << std::endl;
  Click(ada, goal);
  const Sighting seen = Follow(
      companion, [&] { return ada.Away(goal) < 0.3f; },
      3 + 1.5f * Footing::STEP * static_cast<float>(feet.size()) / SPEED);
  const auto isNear = [&] {
    return Distance(ada.Hero().transform->Position(), companion.transform->Position()) < NEAR;
  };
  const Sighting coming = Follow(companion, isNear, 15);
  const Sighting staying = Follow(companion, [] { return false; }, 4);
  const Vector3 here = ada.Hero().transform->Position(), end = companion.transform->Position();
  Faults faults;
  if (!isNear()) faults.push_back({"stayed behind", "at " + Text(end) + ", on " + Ground(ada, end)});
  if (const int turns = seen.turns + coming.turns; turns > 6)
    faults.push_back({"trembled", Str("and turned back ", turns, " times")});
  if (staying.turns > 3)
    faults.push_back({"trembled beside its friend", Str("and turned back ", staying.turns, " times")});
  if (const float fall = std::max({seen.deepest, coming.deepest, staying.deepest}); fall > 1)
    faults.push_back({"fell", Str(fall, " m")});
  Count("companion", isNear(), faults,
        "from " + Text(from) + " to " + Text(here) + "\n    mesh to there:" + Mesh(ada, end, here));
}

TEST_F(HouseMonsters, DISABLED_KeepUpWithFriends) {
  ForHouses([&](Visit& visit) {
    if (visit.inside.empty()) return;
    Put(ada, visit.AnyOutside());
    BaseMonsterCharacterEntity& companion = Spawn("GreyFriend", ada.Hero().transform->Position() + Vector3{1, 0, 0});
    ada.game.Run([&] { companion.Summon(ada.Hero(), SummonType::Skill, 1); });
    for (int i = 0; i < 5; ++i) Accompany(visit, companion, i == 4 ? visit.outside : visit.inside);
  });
}

TEST_F(HouseMonsters, DISABLED_ComeAndGoHome) {
  ForHouses([&](Visit& visit) {
    if (visit.inside.empty()) return;
    Hunt(visit, "GreyWolf", true);
    Hunt(visit, "GoblinScrounger", false);
    Hunt(visit, "GreyWolf", false, true);
  });
}
