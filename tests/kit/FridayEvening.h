// The time at which guilds fight for Turnabout Keep.
#pragma once

#include "engine/object/App.h"

// Sets this program's clock to Friday, seven in the evening, local time.
inline void MakeItFridayEvening() {
  constexpr int64_t EVENING = 1'798'225'200;  // of 2026-12-25, in Unix seconds
  engine::Time& time = engine::App::Current().time;
  time.SetUnixMilliseconds((EVENING - time.secondsEastOfUtc) * 1000);
}
