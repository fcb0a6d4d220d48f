// One click leads to any place of a house that feet can get to, one back out, without a fall or a tremble on the way;
// also when the house changes meanwhile: tests/play/houses. These take minutes, so the usual tests leave them out.
#include "tests/play/HouseTrial.h"
#include "world/buildings/DoorEntity.h"

using namespace Kalvora;
using engine::Str;

using Houses = HouseTrial;

TEST_F(Houses, DISABLED_LetHeroesInAndOut) {
  ForHouses([&](Visit& visit) {
    for (const auto& [player, name] : {std::pair(&ada, "host"), std::pair(&ben, "guest")}) {
      Put(*player, visit.AnyOutside());
      for (int i = 0; i < 7; ++i) {
        const bool isOut = visit.inside.empty() || i % 3 == 2;
        Go(*player, name, visit.ground, visit.dice.AnyOf(isOut ? visit.outside : visit.inside));
        if (visit.inside.empty()) break;
      }
      Put(*player, visit.lawn);
    }
  });
}

TEST_F(Houses, DISABLED_HaveRoomForRiders) {
  ForHouses([&](Visit& visit) {
    if (visit.inside.empty()) return;
    Put(ada, visit.AnyOutside());
    ada.game.Run([&] {
      auto& manager = *DadEzuNetworkManager::Singleton();
      engine::NetworkObject& horse =
          *manager.Instantiate(engine::NameHash("entities/vehicles/Horse"), ada.Hero().transform->Position());
      manager.Spawn(horse);
      ada.Hero().CallServerEnterVehicle(horse.ObjectId());
    });
    ada.Until([&] { return ada.Hero().PassengingVehicleEntity() != nullptr; });
    for (int i = 0; i < 6; ++i)
      Go(ada, "rider", visit.ground, visit.dice.AnyOf(i % 3 == 2 ? visit.outside : visit.inside));
    ada.game.Run([&] {
      BaseGameEntity* horse = ada.Hero().PassengingVehicleEntity()->Entity();
      ada.Hero().CallServerExitVehicle();
      horse->NetworkDestroy();
    });
    ada.Wait(1);
  });
}

// Something is torn down, built or shut while a hero is on the way. It stands there then, and the next click works.
TEST_F(Houses, DISABLED_MayChange) {
  ForHouses([&](Visit& visit) {
    if (visit.inside.empty()) return;
    for (const auto& [player, name] : {std::pair(&ada, "host"), std::pair(&ben, "guest")}) {
      Put(*player, visit.AnyOutside());
      const Vector3 from = player->Hero().transform->Position(), goal = visit.PointOf(visit.dice.AnyOf(visit.inside));
      Click(*player, goal);
      player->Wait(0.1 * visit.dice.Any(5, 50));
      const std::string change = visit.house.Change(visit.dice);
      const Sighting seen = Watch(*player, player->Hero(), [](const Sighting& now) { return now.still > 1; }, 30);
      const Vector3 here = player->Hero().transform->Position();
      Faults faults;
      if (seen.still <= 1) faults.push_back({"never stood still", "at " + Text(here)});
      if (seen.turns > 4) faults.push_back({"trembled", Str("and turned back ", seen.turns, " times")});
      Count(Str(name, ", ", change), true, faults, "from " + Text(from) + " to " + Text(goal));
      player->Wait(2);
      const Footing ground = ada.game.Run([&] { return visit.house.FindFooting(REACH); });
      Visit now{visit.seed, visit.dice, visit.house, visit.lawn, ground, {}, {}};
      ada.game.Run([&] { Sort(now); });
      for (int i = 0; i < 2; ++i)
        if (const auto& places = i == 0 ? now.inside : now.outside; !places.empty())
          Go(*player, Str(name, " after a change"), ground, now.dice.AnyOf(places));
      Put(*player, visit.lawn);
    }
  });
}
