// Random houses on the land of Willowmere, one after the other, with a host and a guest on a line of 150 ms. Tests send
// characters through each and count those that didn't arrive: tests/play/houses.
//
//   TEST_F(HouseTrial, DISABLED_...) {
//     ForHouses([&](Visit& visit) {
//       Put(ada, visit.AnyOutside());
//       Go(ada, "host", visit.ground, visit.dice.AnyOf(visit.inside));
//     });
//   }
#pragma once

#include "tests/kit/House.h"

namespace Kalvora {
class BaseMonsterCharacterEntity;
}

// What is seen of a character on its way.
struct Sighting {
  void Look(const engine::Vector3& here, float above, double seconds);  // so far above the ground

  float topSpeed = 5.2f;                      // metres a second; a faster hero has been pulled
  float walked = 0, deepest = 0, pulled = 0;  // metres; `deepest`: the worst fall
  int turns = 0;                              // back to where it came from
  double time = 0, still = 0, halted = 0;     // seconds: in all, at the end, and before it went on
  std::optional<engine::Vector3> last;

 private:
  float clearance_ = 0, left_ = 0;  // above the ground, and the height of the ground that it left
  double markedAt_ = 0;
  engine::Vector3 marked_, heading_;
};

class HouseTrial : public testing::Test {
 protected:
  using Vector3 = engine::Vector3;

  struct Visit {
    int seed = 0;
    Dice dice;
    House& house;
    Vector3 lawn;  // beside the house, out of the way
    const Footing& ground;
    std::vector<int> inside, outside;  // places with room on all sides
    Vector3 PointOf(int place) const { return ground.places[static_cast<size_t>(place)].point; }
    Vector3 AnyOutside() { return PointOf(dice.AnyOf(outside)); }
  };
  static constexpr float REACH = 14;  // metres around a house
  static void Sort(Visit& visit);     // its places into those inside and outside
  // Those from KALVORA_FROM to KALVORA_TO, and a report after the last.
  void ForHouses(const std::function<void(Visit&)>& visit);

  void SetUp() override;
  Kalvora::BasePlayerCharacterEntity& AtHost(GamePlayer& player);  // its hero, as the host has it
  void Put(GamePlayer& player, const Vector3& place);              // well fed, and with no monster around
  void Heal(GamePlayer& player);
  static void Click(GamePlayer& player, const Vector3& ground);  // sends its hero there
  Kalvora::BaseMonsterCharacterEntity& Spawn(const char* kind, const Vector3& place);
  static float HeightAbove(GamePlayer& player, const Vector3& feet);

  Sighting Watch(GamePlayer& player, const Kalvora::BaseGameEntity& walker,
                 const std::function<bool(const Sighting&)>& isOver, double seconds);
  void Go(GamePlayer& player, std::string name, const Footing& ground, int to);
  using Faults = std::vector<std::pair<std::string, std::string>>;  // kind and details
  void Count(const std::string& name, bool isThere, const Faults& faults, const std::string& details);

  // ---- for the reader of a report: HouseTrial_Report.cpp
  static std::string Text(const Vector3& point);
  static std::string Corners(const std::vector<Vector3>& feet);  // where they turn, and each third metre
  static std::string Mesh(GamePlayer& player, const Vector3& from, const Vector3& to);  // what the mesh says
  static std::string Map(GamePlayer& player, const Vector3& middle);
  static std::string Ground(GamePlayer& player, const Vector3& feet);

  HomeFriends friends;
  GamePlayer ada{friends}, ben{friends};

 private:
  struct Lawn {
    Vector3 middle;
    float rise = 0;  // of the land, from its lowest place to its highest
  };
  std::vector<Lawn> FindLawns();
  void Clear(const Vector3& lawn);
  void Report() const;

  struct Tally {
    int all = 0, arrived = 0;
    std::map<std::string, int> faults;
  };
  std::map<std::string, Tally> tallies_;
};
