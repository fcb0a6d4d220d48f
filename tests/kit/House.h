// A house in the starter game, built as its plan says and as far as the rules of building allow.
//
//   const HousePlan plan(17);
//   House house(ada, plan, House::FindSite(plan, lawn, 30));       turned by 30 degrees, and owned by ada
//   const Footing ground = house.FindFooting(10);                  where feet get to, within 10 metres
//   house.Remove();
#pragma once

#include "tests/kit/Dice.h"
#include "tests/kit/Footing.h"
#include "tests/kit/GamePlayer.h"
#include "tests/kit/HousePlan.h"

namespace Kalvora {
class BuildingEntity;
}

std::optional<float> LandAt(float x, float z);  // how high it is there, in the running program

class House {
 public:
  struct Site {
    engine::Vector3 place;
    float turned = 0;
  };
  // Its rooms around this place, on the highest land below them; or below the first of them, and so partly in the hill.
  static Site FindSite(const HousePlan& plan, const engine::Vector3& middle, float turned, bool isInHill = false);
  House(GamePlayer& owner, const HousePlan& plan, const Site& site);
  void Remove();
  std::string Change(Dice& dice);  // as its owner might: tears down, builds or shuts something, and says what

  engine::Vector3 At(const engine::Vector3& place) const { return site_.place + turn_ * place; }
  static bool IsFloor(const engine::Vector3& feet);  // whether a character there stands on a building
  // All parts of this name that stand. They belong to the owner's program, which is the host.
  std::vector<Kalvora::BuildingEntity*> Find(const std::string& name) const;
  engine::Vector3 Middle() const;          // of the ground floor
  Footing FindFooting(float reach) const;  // from the lawn before it; in its owner's program
  std::string Text() const;                // each part in a row of a table, as tests have it

 private:
  bool Stand(const HousePart& part, int number);
  std::string IdOf(int part) const;

  GamePlayer& owner_;
  Site site_;
  engine::Quaternion turn_;
  HousePlan plan_;
  std::vector<bool> stands_;
};
