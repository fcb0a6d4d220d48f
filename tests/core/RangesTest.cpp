#include "core/Ranges.h"

#include "core/GraphCalculator.h"
#include "core/WeightedRandomizer.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(Incremental, CutsFractionsOff) {
  EXPECT_EQ((IncrementalFloat{10, 2.5f}.GetAmount(0)), 7.5f);
  EXPECT_EQ((IncrementalInt{5, 0.6f}.GetAmount(2)), 5);
  EXPECT_EQ((IncrementalInt{5, 0.6f}.GetAmount(3)), 6);
  EXPECT_EQ((IncrementalInt{5, -0.6f}.GetAmount(3)), 4);
  EXPECT_EQ((IncrementalShort{100, 1.5f}.GetAmount(4)), 104);
  EXPECT_EQ((IncrementalMinMaxInt{{1, 2}, {3, 5}}.GetAmount(2)), (MinMaxInt{4, 7}));
  EXPECT_EQ((MinMaxInt{10, 21} * 0.5f), (MinMaxInt{5, 10}));
  EXPECT_EQ((MinMaxInt{-7, 7} / 2), (MinMaxInt{-3, 3}));
}

TEST(GraphCalculator, RunsFromTheFirstToTheLastValue) {
  Int32GraphCalculator steep;
  steep.minValue = 100, steep.maxValue = 1000, steep.growth = 2;
  Int32GraphCalculator straight;
  straight.maxValue = 5, straight.growth = 1;
  struct {
    const Int32GraphCalculator& curve;
    int16_t level, maxLevel;
    int32_t value;
  } const cases[] = {
      {steep, 1, 10, 100},   {steep, 4, 10, 200},  {steep, 10, 10, 1000},
      {steep, 11, 10, 1211}, {straight, 2, 3, 2},   // 2.5: halves round to even
      {steep, 2, 1, 1000},   {steep, 2, -3, 1000},  // beyond the only level
  };
  for (const auto& [curve, level, maxLevel, value] : cases)
    EXPECT_EQ(curve.Calculate(level, maxLevel), value) << level << " of " << maxLevel;
  EXPECT_EQ((straight * 0.5f).maxValue, 2);
}

TEST(WeightedRandomizer, DrawsByWeight) {
  TestGame game;
  const OrderedMap<char, int32_t> weights{{'a', 1}, {'b', 3}};
  WeightedRandomizer<char> randomizer(weights);
  const auto shares = [&] {
    OrderedMap<char, int> drawn;
    for (int i = 0; i < 6000; ++i) ++drawn[randomizer.TakeOne().value_or('-')];
    return drawn;
  };
  OrderedMap<char, int> drawn = shares();
  EXPECT_NEAR(drawn['a'], 1500, 250);
  EXPECT_EQ(drawn['a'] + drawn['b'], 6000);
  randomizer.noResultWeight = 2;  // one of them is added to the heaviest
  drawn = shares();
  EXPECT_NEAR(drawn['a'], 1000, 250);
  EXPECT_NEAR(drawn['b'], 4000, 250);
  EXPECT_NEAR(drawn['-'], 1000, 250);

  const OrderedMap<char, int32_t> nothing, weightless{{'a', 0}};
  EXPECT_EQ(WeightedRandomizer(nothing).TakeOne(), std::nullopt);
  EXPECT_EQ(WeightedRandomizer(weightless).TakeOne(), std::nullopt);
}
