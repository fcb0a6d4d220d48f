// What levels take. The first number of such a table leads from level 1 to level 2.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace Kalvora {

inline int32_t ExpToNextLevel(const std::vector<int32_t>& expTree, int32_t level) {  // 0: it is the highest
  return level >= 1 && std::cmp_less_equal(level, expTree.size()) ? expTree[static_cast<size_t>(level - 1)] : 0;
}

// What a measure of experience shows: how much there is, and how much the next level takes. At the highest level it is
// full, with what the last one took; where that is level 2, it shows nothing.
struct ExpMeasure {
  ExpMeasure(const std::vector<int32_t>& expTree, int32_t level, int32_t exp)
      : current(exp), max(ExpToNextLevel(expTree, level)) {
    if (max <= 0) current = max = level > 2 ? ExpToNextLevel(expTree, level - 1) : 0;
  }
  int32_t current, max;
};

}  // namespace Kalvora
