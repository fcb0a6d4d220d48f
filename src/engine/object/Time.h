// The clocks of one App. They advance only in App::Step, by what the caller says has passed, so a test is its own
// clock.
#pragma once

#include <cstdint>

namespace engine {

struct LocalDate {
  int year, month, day;  // month 1..12
  int hour, minute, second;
  int dayOfWeek;  // 0 Sunday
};

struct Time {
  // Seconds since the last frame; inside a fixed step, that step's length. Scaled by timeScale, and not.
  float deltaTime = 0, unscaledDeltaTime = 0;
  double time = 0, unscaledTime = 0;  // sums of these; in fixed steps the time that step stands for
  double realTime = 0;                // since the start
  float timeScale = 1;                // 0 stops the scaled clocks; frames go on
  float fixedDeltaTime = 0.02f;       // the fixed timestep of physics and movement
  float maximumDeltaTime = 1.0f / 3;  // a longer frame counts as this long, so that a hitch can't snowball
  double fixedTime = 0;
  int64_t frameCount = 0;
  bool inFixedStep = false;

  // unscaledDeltaTime, but at most 3 s: how much is made up for after the program has stood still.
  float CatchUpDeltaTime() const { return unscaledDeltaTime < 3 ? unscaledDeltaTime : 3; }

  int64_t UnixMilliseconds() const { return unixMsAtStart + static_cast<int64_t>(realTime * 1000); }
  int64_t UnixSeconds() const { return UnixMilliseconds() / 1000; }
  int64_t Milliseconds() const { return static_cast<int64_t>(realTime * 1000); }
  LocalDate Local() const { return ToLocal(UnixSeconds()); }
  LocalDate ToLocal(int64_t unixSeconds) const;
  void SetUnixMilliseconds(int64_t now) { unixMsAtStart = now - static_cast<int64_t>(realTime * 1000); }

  int64_t unixMsAtStart;
  int32_t secondsEastOfUtc;  // the machine's time zone at the start

  Time();
};

}  // namespace engine
