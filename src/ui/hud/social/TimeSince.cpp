#include "ui/hud/social/TimeSince.h"

#include "core/GenericUtils.h"
#include "core/localisation/LanguageManager.h"

namespace Kalvora {

std::string TimeSince(int64_t unixSeconds) {
  const auto text = [](const char* key, const char* english) { return LanguageManager::GetText(key, english); };
  return GenericUtils::GetPrettyDate(unixSeconds, {.now = text("UI_LABEL_A_FEW_SECONDS_AGO", "a few seconds ago"),
                                                   .aMinuteAgo = text("UI_LABEL_1_MINUTE_AGO", "1 minute ago"),
                                                   .anHourAgo = text("UI_LABEL_1_HOUR_AGO", "1 hour ago"),
                                                   .yesterday = text("UI_LABEL_YESTERDAY", "yesterday"),
                                                   .minutesAgo = text("UI_LABEL_MINUTES_AGO", "{0} minutes ago"),
                                                   .hoursAgo = text("UI_LABEL_HOURS_AGO", "{0} hours ago"),
                                                   .daysAgo = text("UI_LABEL_DAYS_AGO", "{0} days ago"),
                                                   .weeksAgo = text("UI_LABEL_WEEKS_AGO", "{0} weeks ago"),
                                                   .monthsAgo = text("UI_LABEL_MONTHS_AGO", "{0} months ago")});
}

}  // namespace Kalvora
