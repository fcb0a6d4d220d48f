#include "ui/hud/social/TimeSince.h"

#include "core/GenericUtils.h"
#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"

namespace Kalvora {

std::string TimeSince(int64_t unixSeconds) {
  const auto text = [](const char* key, const char* english) { return LanguageManager::GetText(key, english); };
  const int64_t days = (engine::App::Current().time.UnixSeconds() - unixSeconds) / 86400;
  const bool isOneWeek = days == 7, isOneMonth = days < 60;
  return GenericUtils::GetPrettyDate(
      unixSeconds,
      {.now = text("UI_LABEL_A_FEW_SECONDS_AGO", "a few seconds ago"),
       .aMinuteAgo = text("UI_LABEL_1_MINUTE_AGO", "1 Minute ago"),
       .anHourAgo = text("UI_LABEL_1_HOUR_AGO", "1 Hour ago"),
       .yesterday = text("UI_LABEL_YESTERDAY", "Yesterday"),
       .minutesAgo = text("UI_LABEL_MINUTES_AGO", "{0} Minutes ago"),
       .hoursAgo = text("UI_LABEL_HOURS_AGO", "{0} Hours ago"),
       .daysAgo = text("UI_LABEL_DAYS_AGO", "{0} Days ago"),
       .weeksAgo = isOneWeek ? text("UI_LABEL_1_WEEK_AGO", "1 Week ago") : text("UI_LABEL_WEEKS_AGO", "{0} Weeks ago"),
       .monthsAgo =
           isOneMonth ? text("UI_LABEL_1_MONTH_AGO", "1 Month ago") : text("UI_LABEL_MONTHS_AGO", "{0} Months ago")});
}

}  // namespace Kalvora
