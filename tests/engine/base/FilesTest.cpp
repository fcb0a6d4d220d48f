#include "engine/base/Files.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

#include "engine/base/Leftovers.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

class Files : public testing::Test {
 protected:
  Files() {
    char name[] = "/tmp/kalvora-files-XXXXXX";
    folder_ = mkdtemp(name);
  }
  ~Files() override { std::filesystem::remove_all(folder_); }

  std::filesystem::path folder_;
};

TEST_F(Files, ReplacesWholeFilesAndMakesFolders) {
  const auto path = folder_ / "a" / "b" / "save.json";
  EXPECT_EQ(ReadFile(path), std::nullopt);
  const std::string big(100'000, 'x');
  EXPECT_TRUE(ReplaceFile(path, big));
  EXPECT_EQ(ReadFile(path), big);
  const std::string withZero("a\0b\r\n", 5);
  EXPECT_TRUE(ReplaceFile(path, withZero));
  EXPECT_EQ(ReadFile(path), withZero);
  EXPECT_TRUE(ReplaceFile(path, ""));
  EXPECT_EQ(ReadFile(path), "");
  EXPECT_EQ(ListFiles(folder_, "").size(), 1u);

  struct stat about;
  ASSERT_EQ(stat(path.c_str(), &about), 0);
  const mode_t mask = umask(0);
  umask(mask);
  EXPECT_EQ(about.st_mode & 0777, 0644 & ~mask);
}

TEST_F(Files, AFailedReplaceLeavesTheOldFileAndNothingBeside) {
  const LogCapture log;
  std::filesystem::create_directories(folder_ / "taken" / "inside");
  std::ofstream(folder_ / "plain") << "old";
  EXPECT_FALSE(ReplaceFile(folder_ / "taken", "new"));            // a folder has this name
  EXPECT_FALSE(ReplaceFile(folder_ / "plain" / "under", "new"));  // there is a file in place of the folder
  EXPECT_EQ(ReadFile(folder_ / "plain"), "old");
  EXPECT_EQ(ListFiles(folder_, ""), std::vector<std::string>{"plain"});
  EXPECT_TRUE(log.Has("could not be written"));
  EXPECT_EQ(ReadFile(folder_), std::nullopt);
}

TEST_F(Files, WhatBelongsTogetherIsReplacedTogetherOrNotAtAll) {
  EXPECT_TRUE(ReplaceFiles({{folder_ / "bag", "1", "~"}, {folder_ / "chest", "1"}}));
  EXPECT_TRUE(ReplaceFiles({{folder_ / "bag", "2", "~"}, {folder_ / "chest", "2"}}));
  EXPECT_TRUE(ReplaceFiles({{folder_ / "bag", "3", "~"}, {folder_ / "chest", "3"}}));
  EXPECT_EQ(ReadFile(folder_ / "bag~"), "2");
  const LogCapture log;
  std::filesystem::create_directories(folder_ / "taken");
  EXPECT_FALSE(ReplaceFiles({{folder_ / "bag", "4", "~"}, {folder_ / "chest", "4"}, {folder_ / "taken", "4"}}));
  EXPECT_EQ(ReadFile(folder_ / "bag"), "3");
  EXPECT_EQ(ReadFile(folder_ / "chest"), "3");
  EXPECT_EQ(ListFiles(folder_, ""), (std::vector<std::string>{"bag", "bag~", "chest"}));
}

TEST_F(Files, WhatADeadProgramLeftIsTakenAwayLater) {
  for (const char* name : {".replacing-1-1", ".replacing-1-2", "save"}) ReplaceFile(folder_ / name, "x");
  for (const char* name : {".replacing-1-1", "save"})
    std::filesystem::last_write_time(folder_ / name,
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(2));
  RemoveLeftovers(folder_);
  RemoveLeftovers(folder_ / "missing");
  EXPECT_EQ(ListFiles(folder_, ""), (std::vector<std::string>{".replacing-1-2", "save"}));
}

TEST_F(Files, ListsByEndingSorted) {
  for (const char* name : {"b.json", "a/z.json", "a/c/d.json", "a.txt"}) ReplaceFile(folder_ / name, "x");
  EXPECT_EQ(ListFiles(folder_, ".json"), (std::vector<std::string>{"a/c/d.json", "a/z.json", "b.json"}));
  EXPECT_TRUE(ListFiles(folder_ / "missing", ".json").empty());
}

TEST(Paths, FromOutsideStayInside) {
  for (const char* path : {"a", "a/b.json", "..a/b..", "a..b"}) EXPECT_TRUE(IsSafeRelativePath(path)) << path;
  for (const char* path : {"", "/a", "\\a", "..", "../a", "a/../../b", "a\\..\\b", "a/..", "C:\\a", "c:a"})
    EXPECT_FALSE(IsSafeRelativePath(path)) << path;
  EXPECT_FALSE(IsSafeRelativePath(std::string_view("a\0b", 3)));
}

TEST(PlayerData, StandsWhereTheDesktopSaysOrInThePlayersHome) {
  const char* home = std::getenv("HOME");
  const std::string before = home ? home : "";
  const std::string systemsWord = std::string(getpwuid(geteuid())->pw_dir) + "/.local/share/game";
  const struct {
    const char *data, *home, *folder;
  } cases[] = {{"/data", "/home/ann", "/data/game"},
               {"", "/home/ann", "/home/ann/.local/share/game"},
               {"not/absolute", "/home/ann", "/home/ann/.local/share/game"},
               {"", "", systemsWord.c_str()}};  // started by the system: its own entry counts
  for (const auto& [data, of, folder] : cases) {
    setenv("XDG_DATA_HOME", data, 1);
    setenv("HOME", of, 1);
    EXPECT_EQ(PlayerDataFolder("game"), folder);
  }
  unsetenv("XDG_DATA_HOME");
  setenv("HOME", before.c_str(), 1);
}

}  // namespace
}  // namespace engine
