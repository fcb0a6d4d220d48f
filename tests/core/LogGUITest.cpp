#include "core/LogGUI.h"

#include <sys/resource.h>

#include <csignal>

#include "tests/kit/TestApp.h"

using namespace Kalvora;

struct LogView : testing::Test {
  ~LogView() override { engine::SetLogLevel(engine::LogLevel::Information); }
  TestApp app;
  TestFolder folder;
  const engine::LogCapture quiet;
  LogGUI& log = engine::CreateObject("Log").AddComponent<LogGUI>();

  std::vector<std::string> Texts() const {
    std::vector<std::string> texts;
    for (const auto& line : log.PrintingLogs()) texts.push_back(line.logText);
    return texts;
  }
};

TEST_F(LogView, ShowsTheNewestLinesInTheirColours) {
  engine::LogError("Game", "before it was set up");
  log.logFolder = folder.path;
  log.showLogSize = 3;
  log.SetupLogger("game");
  engine::LogInfo("Game", "dropped");
  engine::LogDebug("Game", "small");
  engine::Log(engine::LogLevel::Critical, "Game", "careful");
  try {
    throw std::runtime_error("thrown");
  } catch (...) {
    engine::LogException("Game", "failed");
  }
  EXPECT_THAT(Texts(), testing::ElementsAre("[Game] small", "[Game] careful", "[Game] failed: thrown"));
  EXPECT_EQ(log.PrintingLogs()[0].logColor, Color::White());
  EXPECT_EQ(log.PrintingLogs()[2].logColor, (Color{1, 0, 1}));

  const std::string file = engine::ReadFile(folder.path / "game.log").value_or("");
  EXPECT_THAT(
      file,
      testing::MatchesRegex(
          " INFO [-0-9]+ [:0-9]+ \\[Game\\] - dropped\n INFO .*\n WARN .* - careful\nERROR .* - failed: thrown\n"));
  app.Frames(2);  // drawing it must not fail
}

TEST_F(LogView, NeverFillsTheDisk) {
  log.logFolder = folder.path;
  log.mostFileBytes = 500;
  log.SetupLogger("game");
  for (int i = 0; i < 100; ++i) engine::LogInfo("Game", engine::Str("line ", i));
  uintmax_t bytes = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder.path)) bytes += file.file_size();
  EXPECT_LE(bytes, 1000u);
  EXPECT_TRUE(engine::ReadFile(folder.path / "game.log").value_or("").ends_with("line 99\n"));
}

TEST_F(LogView, GoesOnWhenAFullDiskHasRoomAgain) {
  log.logFolder = folder.path;
  log.SetupLogger("game");
  engine::LogInfo("Game", "before");
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  rlimit room;
  getrlimit(RLIMIT_FSIZE, &room);
  const rlimit none{1, room.rlim_max};
  setrlimit(RLIMIT_FSIZE, &none);
  engine::LogInfo("Game", "while it is full");
  setrlimit(RLIMIT_FSIZE, &room);
  std::signal(SIGXFSZ, handler);
  engine::LogInfo("Game", "after");
  EXPECT_TRUE(engine::ReadFile(folder.path / "game.log").value_or("").ends_with("after\n"));
}

TEST_F(LogView, TakesNothingWhileItIsOff) {
  log.logFolder = folder.path;
  log.SetupLogger("game");
  log.SetEnabled(false);
  engine::LogError("Game", "unseen");
  EXPECT_TRUE(Texts().empty());
}
