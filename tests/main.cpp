#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
  std::filesystem::current_path(KALVORA_ROOT);
  testing::InitGoogleTest(&argc, argv);
  // Each run has a temporary folder of its own: tests with seeded ids give the same names to their folders, even when
  // several run at once.
  const auto own = std::filesystem::temp_directory_path() / ("kalvora-tests-" + std::to_string(getpid()));
  std::filesystem::create_directory(own);
  setenv("TMPDIR", own.c_str(), 1);
  const int result = RUN_ALL_TESTS();
  std::filesystem::remove_all(own);
  return result;
}
