#include "core/CharacterStats.h"

#include <bit>

#include "tests/kit/TestGame.h"

using namespace Kalvora;

// Every member must take part, also those that add-ons add by hooks.
TEST(CharacterStats, EachOneTakesPartInTheArithmetic) {
  using Row = std::array<float, 24>;
  Row row;
  for (size_t i = 0; i < row.size(); ++i) row[i] = static_cast<float>(i + 2);
  const auto stats = std::bit_cast<CharacterStats>(row);
  const auto sum = std::bit_cast<Row>(stats + stats), half = std::bit_cast<Row>(stats * 0.5f),
             square = std::bit_cast<Row>(stats * stats);
  for (size_t i = 0; i < row.size(); ++i) {
    EXPECT_EQ(sum[i], row[i] * 2) << i;
    EXPECT_EQ(half[i], row[i] / 2) << i;
    EXPECT_EQ(square[i], row[i] * row[i]) << i;
  }
  const CharacterStatsIncremental growing{.baseStats = {.hp = 10}, .statsIncreaseEachLevel = {.hp = 3}};
  EXPECT_EQ(growing.GetCharacterStats(0).hp, 7);
  EXPECT_EQ(growing.GetCharacterStats(10).hp, 37);
}
