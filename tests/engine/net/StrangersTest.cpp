#include "engine/net/transports/Strangers.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(PlacesOfAServer, ArentKeptByAFewAddresses) {
  constexpr double LONG_AGO = 8;
  const std::vector<Stranger> flooded{{1, 9.9}, {1, 9.7}, {1, 9.8}, {2, 5}, {3, 9}};
  EXPECT_EQ(WhoMakesRoom(flooded, 4, LONG_AGO), 1) << "the eldest of the largest household, though he is new";
  EXPECT_EQ(WhoMakesRoom(flooded, 1, LONG_AGO), 3) << "his own household has no more for that";
  EXPECT_EQ(WhoMakesRoom(std::vector<Stranger>{{1, 9}, {2, 9}}, 3, LONG_AGO), -1);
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
