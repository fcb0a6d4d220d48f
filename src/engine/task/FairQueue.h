// A queue with fair scheduling: only so much work runs at a time. The rest waits: first one job from each address, then
// a second from each, and so on. So an address that sends a hundred requests doesn't delay the others.
//
//   const auto turn = co_await queue.Turn(address);
//   if (!turn) ...                                     too many wait, or it took too long
//   co_await ...                                       the work; the next one begins when `turn` is gone
#pragma once

#include <cmath>
#include <cstdint>
#include <memory>
#include <set>
#include <string>

#include "engine/task/Task.h"

namespace engine {

class FairQueue : public Object {
 public:
  // mostWaiting: when more wait, the last in line is sent away. patience: so is one that has waited for so many
  // seconds.
  explicit FairQueue(int atATime, size_t mostWaiting = SIZE_MAX, double patience = INFINITY)
      : atATime_(atATime), mostWaiting_(mostWaiting), patience_(patience) {}
  Task<std::shared_ptr<void>> Turn(std::string address);

 private:
  struct Place {
    int64_t before;  // from the same address, when it came
    int64_t number;
    std::string address;
    auto operator<=>(const Place&) const = default;
  };
  int atATime_;
  size_t mostWaiting_;
  double patience_;
  int64_t lastNumber_ = 0;
  std::shared_ptr<std::set<Place>> line_ = std::make_shared<std::set<Place>>();
  std::shared_ptr<void> turn_ = std::make_shared<int>();  // shared by all running jobs
};

}  // namespace engine
