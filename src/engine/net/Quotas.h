// A quota for each of many: players, accounts or addresses. Unused ones take no room in here.
#pragma once

#include <unordered_map>

#include "engine/base/Sweeper.h"
#include "engine/net/Quota.h"

namespace engine {

template <class Who>
class Quotas {
 public:
  explicit Quotas(Quota whole) : whole_(whole) {}

  Quota& Of(const Who& who, double now) {
    sweeper_.Sweep(left_, [now](const auto& each) { return each.second.IsWhole(now); });
    return left_.try_emplace(who, whole_).first->second;
  }

 private:
  static constexpr size_t FEW = 1000;
  Quota whole_;
  std::unordered_map<Who, Quota> left_;
  Sweeper sweeper_{FEW};
};

}  // namespace engine
