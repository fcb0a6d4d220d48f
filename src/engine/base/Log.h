// The log: what went wrong or is worth knowing, each line with its level and the class that speaks.
//
//   LogWarning("GameInstance", "no home scene is set");        [GameInstance] no home scene is set
//
// Any thread may log. Lines go to every output; standard error is one from the start.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class LogLevel : uint8_t { Trace, Debug, Information, Warning, Error, Critical };

struct LogLine {
  LogLevel level;
  std::string_view tag;  // the class or category that speaks
  std::string_view text;
  bool isException = false;  // from LogException
};

void Log(LogLevel level, std::string_view tag, std::string_view text);
inline void LogDebug(std::string_view tag, std::string_view text) { Log(LogLevel::Debug, tag, text); }
inline void LogInfo(std::string_view tag, std::string_view text) { Log(LogLevel::Information, tag, text); }
inline void LogWarning(std::string_view tag, std::string_view text) { Log(LogLevel::Warning, tag, text); }
inline void LogError(std::string_view tag, std::string_view text) { Log(LogLevel::Error, tag, text); }
// A failure caught where it must not spread; inside a catch block only. Says what the exception says.
void LogException(std::string_view tag, std::string_view during);

// Lines below this level are dropped before any output sees them. Information at first.
void SetLogLevel(LogLevel least);

// Receives every line, in the thread that logs, one at a time, for as long as the returned object lives. It may log;
// such a line goes to standard error alone, so listeners can't answer each other for ever. It must not wait for a lock
// under which other code logs.
using LogOutput = std::function<void(const LogLine&)>;
class LogListener {
 public:
  explicit LogListener(LogOutput output);
  ~LogListener();
  LogListener(const LogListener&) = delete;

 private:
  int id_;
};
// Whether lines are also written to standard error: on unless switched off.
void SetLogToStderr(bool on);

// Keeps what is logged while it lives, away from standard error: for tests that expect a warning.
class LogCapture {
 public:
  LogCapture();
  ~LogCapture();
  std::vector<std::string> Lines() const;  // "[Tag] text", warnings and worse
  bool Has(std::string_view part) const;   // any line, of any level, that contains the part

 private:
  struct Entry {
    LogLevel level;
    std::string text;
  };
  mutable std::mutex mutex_;
  std::vector<Entry> entries_;
  bool toStderrBefore_;
  LogListener listener_;
};

}  // namespace engine
