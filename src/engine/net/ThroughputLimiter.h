// A rate limit that may be overdrawn: how much of something one side may have of the other, so much a second, and more
// at once after it asked for less. The last piece may overdraw it, for what has arrived is dealt with whole; a second's
// worth at most is owed.
#pragma once

#include <algorithm>

namespace engine {

class ThroughputLimiter {
 public:
  constexpr ThroughputLimiter(double perSecond, double atOnce)
      : perSecond_(perSecond), atOnce_(atOnce), left_(atOnce) {}

  bool HasLeft(double now) {  // on any clock that goes on
    left_ = std::min(atOnce_, left_ + (now - seen_) * perSecond_);
    seen_ = now;
    return left_ > 0;
  }
  void Take(double amount) { left_ = std::max(left_ - amount, -perSecond_); }

 private:
  double perSecond_, atOnce_, left_;
  double seen_ = 0;
};

}  // namespace engine
