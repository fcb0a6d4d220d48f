#include "engine/base/Random.h"

#include <gtest/gtest.h>

#include <set>

namespace engine {
namespace {

// Items and attacks of earlier versions and other programs contain seeds, so these numbers must never change.
TEST(SeededRandom, DrawsTheSameNumbersForEver) {
  const struct {
    int32_t seed;
    std::vector<int32_t> first;
    int32_t hundredth;
  } cases[] = {
      {0, {1559595546, 1755192844, 1649316166}, 147143111},
      {42, {1434747710, 302596119, 269548474}, 714756141},
      {-42, {1434747710, 302596119, 269548474}, 714756141},
      {161803399, {613510103, 1016357251, 1046844936}, 1908715553},  // from here on the seeding overflows
      {2000000000, {224431583, 2141996799, 1553033465}, 1309394790},
      {INT32_MAX, {1559595546, 1755192844, 1649316172}, 147143111},
      {INT32_MIN, {1559595546, 1755192844, 1649316172}, 147143111},
  };
  for (const auto& [seed, first, hundredth] : cases) {
    SeededRandom random(seed);
    for (int32_t expected : first) EXPECT_EQ(random.NextRaw(), expected) << seed;
    for (int i = 4; i < 100; ++i) random.NextRaw();
    EXPECT_EQ(random.NextRaw(), hundredth) << seed;
  }
}

TEST(SeededRandom, DrawsFromRanges) {
  SeededRandom random(12345);
  const auto draws = [&random](int32_t min, int32_t max, int count) {
    std::vector<int32_t> drawn;
    while (count-- > 0) drawn.push_back(random.Next(min, max));
    return drawn;
  };
  EXPECT_EQ(draws(INT32_MIN, INT32_MAX, 3), (std::vector{-143337953, 1663795457, -1712597935}));
  EXPECT_EQ(draws(-10, 10, 4), (std::vector{-7, 4, -5, 0}));
  EXPECT_EQ(draws(0, INT32_MAX, 2), (std::vector{494509053, 831377771}));  // the widest range with one draw per number
  EXPECT_EQ(draws(-1, INT32_MAX, 2), (std::vector{1305649242, 1218518300}));  // the narrowest range with two
  EXPECT_EQ(draws(3, 3, 1), std::vector{3});
  EXPECT_EQ(draws(5, 2, 1), std::vector{5});
}

TEST(Random, StaysInItsRangesAndReachesTheirEnds) {
  Random random(7);
  std::set<int32_t> drawn;
  for (int i = 0; i < 2000; ++i) {
    drawn.insert(random.Range(-2, 3));
    const float real = random.Range(5.0f, 6.0f);
    EXPECT_TRUE(real >= 5 && real <= 6);
    EXPECT_LE(random.InsideUnitCircle().SqrMagnitude(), 1);
  }
  EXPECT_EQ(drawn, (std::set{-2, -1, 0, 1, 2}));
  EXPECT_EQ(random.Range(4, 4), 4);
  EXPECT_EQ(random.Range(4.0f, 4.0f), 4.0f);
  bool below = false, above = false;
  for (int i = 0; i < 100; ++i) (random.Range(INT32_MIN, INT32_MAX) < 0 ? below : above) = true;
  EXPECT_TRUE(below && above);
}

TEST(Random, SecureTextsUseTheWholeAlphabet) {
  const std::string text = SecureText(500, "abc");
  EXPECT_EQ(std::set(text.begin(), text.end()), (std::set{'a', 'b', 'c'}));
  EXPECT_EQ(text.size(), 500u);
  EXPECT_NE(SecureBits(), SecureBits());
}

}  // namespace
}  // namespace engine
