// Draws one of several outcomes, each as likely as its weight says. Reads the caller's table afresh at every draw.
#pragma once

#include <algorithm>
#include <optional>

#include "core/GenericUtils.h"

namespace Kalvora {

template <class T>
class WeightedRandomizer {
 public:
  int32_t noResultWeight = 0;  // above 0: sometimes nothing is drawn

  explicit WeightedRandomizer(const OrderedMap<T, int32_t>& weights) : weights_(weights) {}

  // Nothing for a table without any weight.
  std::optional<T> TakeOne() const {
    const auto sorted = Sort(weights_);
    int64_t sum = 0;
    for (const auto& entry : sorted) sum += entry.second;
    const int64_t all = sum + noResultWeight;
    if (sorted.empty() || all <= 0) return std::nullopt;
    int64_t roll = GenericUtils::RandomInt(GenericUtils::Randomizer(), 0, engine::SaturateTo<int32_t>(all));
    if (roll > sum) return std::nullopt;
    for (const auto& [outcome, weight] : sorted) {
      if (roll < weight) return outcome;
      roll -= weight;
    }
    return sorted.back().first;
  }

  // The lightest first.
  static std::vector<std::pair<T, int32_t>> Sort(const OrderedMap<T, int32_t>& weights) {
    std::vector<std::pair<T, int32_t>> sorted(weights.begin(), weights.end());
    std::sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.second < b.second; });
    return sorted;
  }

 private:
  const OrderedMap<T, int32_t>& weights_;
};

}  // namespace Kalvora
