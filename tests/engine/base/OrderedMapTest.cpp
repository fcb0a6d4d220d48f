#include "engine/base/OrderedMap.h"

#include <gtest/gtest.h>

#include <string>

namespace engine {
namespace {

template <class Map>
auto Keys(const Map& map) {
  std::vector<std::decay_t<decltype(map.begin()->first)>> keys;
  for (const auto& [key, value] : map) keys.push_back(key);
  return keys;
}

TEST(OrderedMap, IsWalkedInTheOrderOfFirstAdding) {
  OrderedMap<std::string, int> map{{"sword", 1}, {"bow", 2}, {"axe", 3}, {"sword", 9}};
  map["bow"] = 5;
  map["club"] += 4;
  EXPECT_FALSE(map.TryAdd("axe", 7));
  EXPECT_EQ(Keys(map), (std::vector<std::string>{"sword", "bow", "axe", "club"}));
  EXPECT_TRUE(map.Remove("bow"));
  EXPECT_FALSE(map.Remove("bow"));
  map["bow"] = 6;  // is added at the end
  EXPECT_EQ(Keys(map), (std::vector<std::string>{"sword", "axe", "club", "bow"}));
  EXPECT_EQ(map.Get("sword"), 1);
  EXPECT_EQ(map.Get("nothing", -1), -1);
  EXPECT_EQ(map.Find("nothing"), nullptr);
}

// Larger maps search by hash. The results must stay the same while a map grows and shrinks.
TEST(OrderedMap, KeepsManyEntriesThroughGrowthAndRemoval) {
  struct SameForAll {
    size_t operator()(int key) const { return static_cast<size_t>(key % 3); }
  };
  OrderedMap<int, int, SameForAll> map;
  std::vector<int> expected;
  for (int i = 0; i < 300; ++i) {
    const int key = i * 64 - 5000;
    map[key] = i;
    expected.push_back(key);
  }
  EXPECT_EQ(Keys(map), expected);
  while (!expected.empty()) {
    const size_t at = expected.size() / 3;
    EXPECT_TRUE(map.Remove(expected[at]));
    EXPECT_FALSE(map.Has(expected[at]));
    expected.erase(expected.begin() + static_cast<ptrdiff_t>(at));
    if (expected.size() % 20 == 5 || expected.size() < 12) {
      ASSERT_EQ(Keys(map), expected);
      for (int key : expected) ASSERT_EQ(map.Get(key, -1), (key + 5000) / 64);
    }
  }
  EXPECT_TRUE(map.Empty());
  map[1] = 1;
  map.Clear();
  EXPECT_FALSE(map.Has(1));
}

}  // namespace
}  // namespace engine
