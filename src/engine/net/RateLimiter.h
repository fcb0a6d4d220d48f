// A rate limit (token bucket): something may be done so many times at once, and then so many a second. For what is only
// measured once it is done, ThroughputLimiter.h.
#pragma once

#include <algorithm>

namespace engine {

class RateLimiter {
 public:
  constexpr RateLimiter(double atOnce, double perSecond) : atOnce_(atOnce), perSecond_(perSecond), left_(atOnce) {}

  // `now` is in seconds, on any clock that goes on.
  bool HasOne(double now) const { return Left(now) >= 1; }
  bool IsWhole(double now) const { return Left(now) >= atOnce_; }
  bool TakeOne(double now) {  // false: none is left
    if (!HasOne(now)) return false;
    Owe(now);
    return true;
  }
  void Owe(double now) {  // for what is done already: when none was left, the next ones come so much later
    left_ = Left(now) - 1;
    seen_ = now;
  }
  void GiveOneBack() { ++left_; }

 private:
  double Left(double now) const { return std::min(atOnce_, left_ + (now - seen_) * perSecond_); }

  double atOnce_, perSecond_, left_;
  double seen_ = 0;
};

}  // namespace engine
