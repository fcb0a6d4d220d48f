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
