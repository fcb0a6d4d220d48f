#include "engine/net/transports/Strangers.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(PlacesOfAServer, ArentKeptByAFewAddresses) {
  constexpr double LONG_AGO = 8;
  using Line = const char;
  Line lines[] = "abcde";
  const std::vector<Occupant<Line>> flooded{
      {&lines[0], 1, 9.9}, {&lines[1], 1, 9.7}, {&lines[2], 1, 9.8}, {&lines[3], 2, 5}, {&lines[4], 3, 9}};
  EXPECT_EQ(*WhoMakesRoom(flooded, 4, LONG_AGO), 'b') << "the eldest of the largest household, though he is new";
  EXPECT_EQ(WhoMakesRoom(flooded, 1, LONG_AGO), nullptr) << "who takes his time is no worse than a household's fourth";
  EXPECT_EQ(*WhoMakesRoom(flooded, 2, LONG_AGO), 'b');
  EXPECT_EQ(*WhoMakesRoom(flooded, 1, 9.7), 'b');
  const std::vector<Occupant<Line>> two{{&lines[0], 1, 9}, {&lines[1], 2, 9}};
  EXPECT_EQ(WhoMakesRoom(two, 3, LONG_AGO), nullptr);
}

TEST(PlacesOfAServer, ArentTakenByThreeHouseholds) {
  constexpr int PLACES = 264, SHARE = PLACES / 8;
  int free = PLACES;
  for (Household villains[3]; Household & each : villains)
    for (; free > 0 && each.MayGrow({}, SHARE, free); --free) ++each.all;
  EXPECT_GE(free, PLACES / 2);
}

TEST(PlacesOfAServer, AreEnoughForASchool) {
  constexpr int SHARE = 33;  // of 264 places
  const struct {
    const char* what;
    Household there;
    int free;
    bool mayGrow;
  } cases[] = {
      {"pupils who play", {.strangers = 5, .all = 60}, 200, true},
      {"others need room, too", {.strangers = 5, .all = 60}, 100, false},
      {"connections that do nothing", {.strangers = SHARE, .all = SHARE}, 200, false},
      {"its share, as everybody", {.strangers = 0, .all = SHARE - 1}, 1, true},
  };
  for (const auto& [what, there, free, mayGrow] : cases) {
    EXPECT_EQ(there.MayGrow({}, SHARE, free), mayGrow) << what;
    EXPECT_EQ(there.MayGrow({.connectionsPerAddress = SHARE}, SHARE, free), there.all < SHARE) << what;
  }
}
