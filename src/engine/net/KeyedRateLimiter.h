// A quota for each of many: players, accounts or addresses. Unused ones take no room in here.
#pragma once

#include <unordered_map>

#include "engine/base/Sweeper.h"
#include "engine/net/RateLimiter.h"

namespace engine {

template <class Who>
class KeyedRateLimiter {
 public:
  explicit KeyedRateLimiter(RateLimiter whole) : whole_(whole) {}

  RateLimiter& Of(const Who& who, double now) {
    sweeper_.Sweep(left_, [now](const auto& each) { return each.second.IsWhole(now); });
    return left_.try_emplace(who, whole_).first->second;
  }

 private:
  static constexpr size_t FEW = 1000;
  RateLimiter whole_;
  std::unordered_map<Who, RateLimiter> left_;
  Sweeper sweeper_{FEW};
};

}  // namespace engine
