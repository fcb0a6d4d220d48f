#include "engine/object/Time.h"

#include <chrono>
#include <ctime>

namespace engine {

Time::Time() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  unixMsAtStart = std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
  const std::time_t seconds = unixMsAtStart / 1000;
  std::tm local{};
  localtime_r(&seconds, &local);
  secondsEastOfUtc = static_cast<int32_t>(local.tm_gmtoff);
}

LocalDate Time::ToLocal(int64_t unixSeconds) const {
  const std::time_t shifted = unixSeconds + secondsEastOfUtc;
  std::tm date{};
  gmtime_r(&shifted, &date);
  return {date.tm_year + 1900, date.tm_mon + 1, date.tm_mday, date.tm_hour, date.tm_min, date.tm_sec, date.tm_wday};
}

}  // namespace engine
