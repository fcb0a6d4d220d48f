// Reads all inputs that have once broken a reader, and a good example of each stream.
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "tests/fuzz/Fuzz.h"

TEST(FuzzCases, BreakNothingAnyMore) {
  const engine::LogCapture quiet;
  for (const FuzzTarget& target : FuzzTarget::All()) {
    const std::filesystem::path folder = std::filesystem::path(KALVORA_SOURCE_DIR) / "tests/fuzz/cases" / target.name;
    if (!std::filesystem::exists(folder)) continue;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
      SCOPED_TRACE(file.path().string());
      const std::string bytes = engine::ReadFile(file.path()).value();
      target.read({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    }
  }
}
