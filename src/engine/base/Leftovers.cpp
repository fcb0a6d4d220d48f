#include "engine/base/Leftovers.h"

#include <chrono>
#include <system_error>

namespace engine {

void RemoveLeftovers(const std::filesystem::path& folder) {
  std::error_code error;
  std::filesystem::directory_iterator entry(folder, error);
  for (; !error && entry != std::filesystem::end(entry); entry.increment(error)) {
    std::error_code gone;  // another program may do the same
    if (!entry->path().filename().native().starts_with(LEFTOVER)) continue;
    const auto writtenAt = entry->last_write_time(gone);
    if (!gone && std::filesystem::file_time_type::clock::now() - writtenAt > std::chrono::hours(1))
      std::filesystem::remove(entry->path(), gone);
  }
}

}  // namespace engine
