#include "engine/base/Log.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

namespace engine {
namespace {

TEST(Log, KeepsTheLevelAndTheSpeaker) {
  const LogCapture log;
  LogDebug("Bag", "never seen");
  LogInfo("Bag", "opened");
  LogWarning("Bag", "is full");
  try {
    throw std::runtime_error("no room");
  } catch (...) {
    LogException("Bag", "while adding");
  }
  EXPECT_EQ(log.Lines(), (std::vector<std::string>{"[Bag] is full", "[Bag] while adding: no room"}));
  EXPECT_TRUE(log.Has("opened"));
  EXPECT_FALSE(log.Has("never seen"));
}

TEST(Log, WritesTheLevelInFrontOfWarnings) {
  testing::internal::CaptureStderr();
  LogInfo("Bag", "opened");
  LogWarning("Bag", "is full");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "[Bag] opened\nWarning: [Bag] is full\n");
}

TEST(Log, ListenersMayLogEndThemselvesAndFail) {
  const LogCapture quiet;
  int heard = 0;
  std::unique_ptr<LogListener> once;
  once = std::make_unique<LogListener>([&](const LogLine&) {
    ++heard;
    LogWarning("Listener", "does not hear itself");
    once.reset();
    throw std::runtime_error("not the caller's trouble");
  });
  LogInfo("Bag", "opened");
  LogInfo("Bag", "closed");
  EXPECT_EQ(heard, 1);
}

TEST(Log, ThreadsLogSideBySide) {
  const LogCapture log;
  {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
      threads.emplace_back([] {
        for (int n = 0; n < 100; ++n) {
          const LogListener passing([](const LogLine&) {});
          LogWarning("Thread", "line");
        }
      });
  }
  EXPECT_EQ(log.Lines().size(), 400u);
}

}  // namespace
}  // namespace engine
