// Seconds that are left of something: a buff, a cooldown, a creature's stay. The server tells them seldom, so they run
// down by themselves; only another thing, or more than a second's difference as after a long frame, changes what runs.
//
//   if (std::exchange(shownId_, id) != id) remains_.Stop();
//   remains_.Take(buff.buffRemainsDuration);     in UpdateData
//   remains_.CatchUp(buff.buffRemainsDuration);  in UpdateUI, once nothing runs any more
//   remains_.Count();                            in Update
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/object/App.h"

namespace Kalvora {

class RunningTime {
 public:
  float Seconds() const { return seconds_; }
  void Take(float told) {
    if (std::abs(told - seconds_) > 1) seconds_ = told;
  }
  void CatchUp(float told) {
    if (seconds_ <= 0) seconds_ = told;
  }
  void Count() { seconds_ = std::max(0.0f, seconds_ - engine::App::Current().time.deltaTime); }
  void Stop() { seconds_ = 0; }

 private:
  float seconds_ = 0;
};

}  // namespace Kalvora
