#include "tests/play/HouseTrial.h"

#include <deque>
#include <iostream>

#include "combat/MonsterSpawnArea.h"
#include "engine/physics/Physics.h"
#include "presentation/control/PlayerCharacterController.h"
#include "world/buildings/BuildingArea.h"
#include "world/objects/HarvestableEntity.h"
#include "world/objects/NpcEntity.h"

using namespace Kalvora;
using engine::PhysicsHit, engine::Str;

static constexpr engine::QueryFilter SOLID{.triggers = engine::QueryTriggers::Ignore};

// ---------------------------------------------------------------- what is seen

void Sighting::Look(const Vector3& here, float above, double seconds) {
  constexpr double INTERVAL = 0.1;
  constexpr float HARDLY = 0.05f, BACK = 120;  // metres in that time, degrees
  if (!last) last = marked_ = here, left_ = here.y;
  const float step = (here - std::exchange(*last, here)).Horizontal().Magnitude();
  walked += step;
  time += seconds;
  if (step > topSpeed * static_cast<float>(seconds)) pulled += step;
  if (above) {
    clearance_ = std::max(clearance_, above);
  } else {
    deepest = std::max(deepest, std::min(left_ - here.y, clearance_));  // neither a jump nor running down stairs
    clearance_ = 0;
    left_ = here.y;
  }
  if (step > 0.01f) halted = std::max(halted, std::exchange(still, 0));
  else if (!above) still += seconds;

  if (time - markedAt_ < INTERVAL) return;
  markedAt_ = time;
  const Vector3 way = (here - std::exchange(marked_, here)).Horizontal();
  if (way.Magnitude() < HARDLY) return;
  if (heading_ != Vector3() && Angle(way, heading_) > BACK) ++turns;
  heading_ = way;
}

// ---------------------------------------------------------------- where houses can stand

std::vector<HouseTrial::Lawn> HouseTrial::FindLawns() {
  constexpr float HALF = 8, WATER = -0.5f, STEEPEST = 5;  // metres
  // What the server has put there, each time at another place.
  const auto isPassing = [](const GameObject& object) {
    const auto* entity = object.GetComponentInParent<BaseGameEntity>();
    return entity && !engine::Cast<NpcEntity>(entity);
  };
  return ada.game.Run([&] {
    std::vector<Lawn> lawns;
    for (float x = -76; x <= 84; x += 4)
      for (float z = -76; z <= 100; z += 4) {
        float low = 100, high = -100;
        for (float aside = -HALF; aside <= HALF; aside += 2)
          for (float ahead = -HALF; ahead <= HALF; ahead += 2) {
            const float land = LandAt(x + aside, z + ahead).value_or(-100);
            low = std::min(low, land);
            high = std::max(high, land);
          }
        if (low < WATER || high - low > STEEPEST) continue;
        const Vector3 middle{x, (low + high) / 2, z};
        const engine::Shape room = engine::Shape::Box(middle, {HALF, 20, HALF});
        Ref<engine::Collider> found[64];
        const size_t count = engine::Physics3D().Overlap(room, found, SOLID);
        const bool isFree = std::ranges::all_of(std::span(found, count), [&](const auto& each) {
          return engine::Cast<engine::TerrainCollider>(each.Get()) || isPassing(*each->gameObject);
        });
        if (isFree && !NoConstructionArea::AnyOverlaps(room)) lawns.push_back({middle, high - low});
      }
    return lawns;
  });
}

// Of trees and rocks.
void HouseTrial::Clear(const Vector3& lawn) {
  constexpr float AROUND = 20;  // metres
  ada.game.Run([&] {
    for (auto* each : ada.game.scenes.FindAll<HarvestableEntity>())
      if ((each->transform->Position() - lawn).Horizontal().Magnitude() < AROUND) each->NetworkDestroy();
  });
}

void HouseTrial::Sort(Visit& visit) {
  for (size_t i = 0; i < visit.ground.places.size(); ++i) {
    const Footing::Place& place = visit.ground.places[i];
    if (place.IsRoomy()) (House::IsFloor(place.point) ? visit.inside : visit.outside).push_back(static_cast<int>(i));
  }
}

void HouseTrial::ForHouses(const std::function<void(Visit&)>& visit) {
  const std::vector<Lawn> lawns = FindLawns();
  ASSERT_FALSE(lawns.empty());
  for (int seed = Setting("KALVORA_FROM", 1); seed <= Setting("KALVORA_TO", 40); ++seed) {
    Dice dice(seed * 7 + 1);
    const HousePlan plan(seed);
    const float steepest = dice.OneIn(2) ? 1.0f : dice.OneIn(2) ? 2.5f : 5.0f;
    Lawn lawn = dice.AnyOf(lawns);
    while (lawn.rise > steepest) lawn = dice.AnyOf(lawns);
    const Vector3 aside = ada.game.Run([&] {
      const float x = lawn.middle.x + 12, z = lawn.middle.z;
      return Vector3{x, LandAt(x, z).value_or(0), z};
    });
    for (GamePlayer* each : {&ada, &ben}) Put(*each, aside);
    Clear(lawn.middle);
    const float turned = dice.OneIn(3) ? 0 : static_cast<float>(dice.Any(0, 89));
    const bool isInHill = dice.OneIn(8);
    House house(ada, plan, ada.game.Run([&] { return House::FindSite(plan, lawn.middle, turned, isInHill); }));
    const Footing ground = ada.game.Run([&] { return house.FindFooting(REACH); });
    ada.Wait(2.5);  // until the mesh has it
    Visit here{seed, dice, house, aside, ground, {}, {}};
    ada.game.Run([&] { Sort(here); });
    std::cout << "house " << seed << ", land rises " << lawn.rise << " m, " << here.inside.size() << " places inside, "
              << here.outside.size() << " outside; " << house.Text() << std::endl;
    if (!here.outside.empty()) visit(here);
    house.Remove();
    ada.Wait(1.5);
  }
  Report();
}

// ---------------------------------------------------------------- the players

void HouseTrial::SetUp() {
  friends.network.SetLine({.delayMs = 75});
  ada.Enter("Host a game", "Ada");
  ben.game.Click("Join a friend");
  HomeFriends::Hear(ben.game, ada.game);
  ben.Click("Ada");
  ben.game.hand.Click("ButtonJoin");
  ben.game.Click("New hero");
  ben.game.Click("Ranger");
  ben.game.hand.Click("Name");
  ben.game.hand.Type("Ben");
  ben.game.Click("Create");
  ben.game.Frames(2);
  ben.Play();
  ada.game.Run([&] {
    for (auto* area : ada.game.scenes.FindAll<MonsterSpawnArea>()) engine::Destroy(*area->gameObject);
  });
}

BasePlayerCharacterEntity& HouseTrial::AtHost(GamePlayer& player) {
  const uint32_t id = player.game.Run([&] { return player.Hero().ObjectId(); });
  return *ada.game.Run([&] { return engine::Cast<BasePlayerCharacterEntity>(BaseGameEntity::FindByObjectId(id)); });
}

void HouseTrial::Heal(GamePlayer& player) {
  BasePlayerCharacterEntity& hero = AtHost(player);
  ada.game.Run([&] {
    hero.SetCurrentHp(hero.MaxHp());
    hero.SetCurrentFood(hero.MaxFood());
    hero.SetCurrentWater(hero.MaxWater());
    hero.SetCurrentStamina(hero.MaxStamina());
  });
}

void HouseTrial::Put(GamePlayer& player, const Vector3& place) {
  BasePlayerCharacterEntity& hero = AtHost(player);
  Heal(player);
  ada.game.Run([&] {
    for (auto* each : ada.game.scenes.FindAll<BaseMonsterCharacterEntity>()) each->NetworkDestroy();
    hero.Teleport(place + Vector3{0, 0.05f, 0}, {});
  });
  ada.Wait(0.8);
}

BaseMonsterCharacterEntity& HouseTrial::Spawn(const char* kind, const Vector3& place) {
  return ada.game.Run([&]() -> BaseMonsterCharacterEntity& {
    auto& manager = *DadEzuNetworkManager::Singleton();
    engine::NetworkObject& made = *manager.Instantiate(engine::NameHash(Str("entities/monsters/", kind)), place);
    manager.Spawn(made);
    return *made.gameObject->GetComponent<BaseMonsterCharacterEntity>();
  });
}

void HouseTrial::Click(GamePlayer& player, const Vector3& ground) {
  struct Controls : PlayerCharacterController {
    static void Click(PlayerCharacterController& controls, const Vector3& ground) {
      (controls.*&Controls::OnPointClickOnGround)(ground);
    }
  };
  player.game.Run([&] {
    Controls::Click(dynamic_cast<PlayerCharacterController&>(*BasePlayerCharacterController::Singleton()), ground);
  });
}

float HouseTrial::HeightAbove(GamePlayer& player, const Vector3& feet) {
  constexpr float KNEE = 0.3f, FLYING = 0.01f;
  return player.game.Run([&] {
    PhysicsHit hits[16];
    float nearest = 100;
    const size_t count =
        engine::Physics3D().RaycastAll(feet + Vector3{0, KNEE, 0}, Vector3::Down(), nearest, hits, SOLID);
    for (const PhysicsHit& hit : std::span(hits, count))
      if (!hit.Object()->GetComponentInParent<BaseCharacterEntity>()) nearest = std::min(nearest, hit.distance - KNEE);
    return std::max(nearest, FLYING);
  });
}

// Until it is over, but no longer than these seconds.
Sighting HouseTrial::Watch(GamePlayer& player, const BaseGameEntity& walker,
                           const std::function<bool(const Sighting&)>& isOver, double seconds) {
  constexpr int32_t TRACED = 6;  // each of so many frames
  Sighting seen;
  if (engine::Cast<BaseMonsterCharacterEntity>(&walker) || walker.PassengingVehicleEntity()) seen.topSpeed = 12;
  const engine::Time& time = player.game.time;
  double last = time.unscaledTime;
  ada.Until(
      [&] {
        const double passed = time.unscaledTime - std::exchange(last, time.unscaledTime);
        if (passed == 0) return false;
        const Vector3 here = walker.MovementTransform().Position();
        const bool flies = !Has(walker.MovementState(), MovementState::IsGrounded);
        seen.Look(here, flies ? HeightAbove(player, here) : 0, passed);
        if (Setting("KALVORA_TRACE", 0) && time.frameCount % TRACED == 0)
          std::cout << "      " << Text(here) << (flies ? " flies" : "") << std::endl;
        return isOver(seen);
      },
      seconds);
  return seen;
}

// One click on a place; where no feet get without a hop, that is counted apart.
void HouseTrial::Go(GamePlayer& player, std::string name, const Footing& ground, int to) {
  constexpr float NEAR = 0.8f, SPEED = 4.2f;               // metres, metres a second
  constexpr double STANDS = 0.8, HALT = 0.25, LATE = 0.3;  // seconds
  constexpr size_t TRAIL = 60;                             // frames
  const BasePlayerCharacterEntity &hero = player.Hero(), &atHost = AtHost(player);
  const Vector3 from = hero.MovementTransform().Position(), goal = ground.places[static_cast<size_t>(to)].point;
  std::vector<Vector3> feet = ground.FindWay(ground.Nearest(from), to);
  const bool onFoot = !feet.empty();
  if (!onFoot) feet = ground.FindWay(ground.Nearest(from), to, true);
  if (!onFoot) name += ", with a hop";
  const float length = Footing::STEP * static_cast<float>(feet.size());
  const std::string mesh = Mesh(player, from, goal);
  if (Setting("KALVORA_MAP", 0)) std::cout << Map(player, goal);
  if (Setting("KALVORA_TRACE", 0)) std::cout << "    " << name << " to " << Text(goal) << mesh << std::endl;

  std::deque<Vector3> trail;  // the host has its hero where it was just now
  double metAt = 0, apart = 0;
  Click(player, goal);
  const Sighting seen = Watch(
      player, hero,
      [&](const Sighting& now) {
        const Vector3 there = atHost.MovementTransform().Position();
        trail.push_front(*now.last);
        if (trail.size() > TRAIL) trail.pop_back();
        if (std::ranges::any_of(trail, [&](const Vector3& each) { return Distance(each, there) < 0.5f; }))
          metAt = now.time;
        apart = std::max(apart, now.time - metAt);
        return now.still > STANDS;
      },
      8 + 2 * length / SPEED);

  const Vector3 end = *seen.last;
  const bool isThere = (end - goal).Horizontal().Magnitude() < NEAR && std::abs(end.y - goal.y) < NEAR;
  Faults faults;
  if (!isThere) faults.push_back({"ended elsewhere", "at " + Text(end) + ", on " + Ground(player, end)});
  if (seen.deepest > (onFoot ? 0.7f : 1.4f) && length < 8 * seen.deepest)
    faults.push_back({"fell", Str(seen.deepest, " m")});
  if (seen.turns > 2) faults.push_back({"trembled", Str("and turned back ", seen.turns, " times")});
  if (seen.walked > 1.3f * length + 4) faults.push_back({"went a long way", Str("of ", seen.walked, " m")});
  if (apart > LATE) faults.push_back({"was apart from the server", Str("for ", apart, " s")});
  if (seen.halted > HALT) faults.push_back({"stood still on the way", Str("for ", seen.halted, " s")});
  if (seen.pulled > 0.3f) faults.push_back({"was pulled", Str(seen.pulled, " m")});
  if (seen.still < STANDS) faults.push_back({"never stood still", ""});
  Count(name, isThere, faults,
        "from " + Text(from) + " to " + Text(goal) + "\n    mesh:" + mesh + Str("\n    feet, ", length, " m:") +
            Corners(feet));
}
