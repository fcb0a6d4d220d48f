#include "engine/net/transports/ConnectionSlots.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(ConnectionSlotsOfAServer, AreFoundByWhoeverComesWhereAnybodyCanMakeRoom) {
  using Line = const char;
  Line lines[] = "abcdef";
  const std::vector<UsedSlot<Line>> taken{{&lines[0], 1, 9, true}, {&lines[1], 1, 7}, {&lines[2], 1, 8},
                                          {&lines[3], 2, 1, true}, {&lines[4], 2, 2}, {&lines[5], 3, 3, true}};
  const std::vector<UsedSlot<Line>> players{{&lines[0], 1, 1, true}, {&lines[1], 1, 2, true}, {&lines[2], 2, 3, true}};
  const struct {
    const char* what;
    const std::vector<UsedSlot<Line>>& taken;
    int places, share;
    uint64_t newcomer;
    bool isFree;
    char toClose;  // 0: none
  } cases[] = {
      {"free places", taken, 7, 5, 1, true, 0},
      {"all are taken: the address with most strangers loses its oldest", taken, 6, 5, 4, true, 'b'},
      {"the same for who comes from there", taken, 6, 5, 1, true, 'b'},
      {"an address has its share: one of its own makes room", taken, 7, 2, 2, true, 'e'},
      {"others still find places", taken, 7, 2, 4, true, 0},
      {"all are taken by players", players, 3, 3, 4, false, 0},
      {"so is an address's share", players, 9, 2, 1, false, 0},
  };
  for (const auto& [what, there, places, share, newcomer, isFree, toClose] : cases) {
    const auto found = ConnectionSlots({.connectionsPerAddress = share}, places).Find(there, newcomer);
    EXPECT_EQ(found.isFree, isFree) << what;
    EXPECT_EQ(found.toClose ? *found.toClose : 0, toClose) << what;
  }
}

TEST(ConnectionSlotsOfAServer, AreEnoughForASchoolClass) {
  EXPECT_EQ(ConnectionSlots({}, 264).share, 66) << "of 200 places, and those for players on their way";
  EXPECT_EQ(ConnectionSlots({}, 20).share, 16);
  EXPECT_EQ(ConnectionSlots({.connectionsPerAddress = 3}, 264).share, 3);
}
