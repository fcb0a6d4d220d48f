// The newest lines of the log in a strip across the top of the screen, coloured by how bad they are; also writes the
// log file. Silent until SetupLogger is called.
#pragma once

#include <atomic>
#include <deque>
#include <mutex>

#include "core/Names.h"
#include "engine/base/Log.h"
#include "engine/object/Component.h"

namespace engine {
class ImmediatePass;
}

namespace Kalvora {

class LogGUI : public Described<LogGUI, Component> {
 public:
  static void Describe(ClassBuilder<LogGUI>& log);
  std::string logFolder = "log";
  std::string logExtension = "log";
  int32_t logAreaHeight = 100;  // pixels
  int32_t showLogSize = 20;     // the most lines kept
  uintmax_t mostFileBytes = 50 << 20;

  struct LogData {
    std::string logText;
    Color logColor;
  };

  // From now on every line, however small, is shown here and written to log/<logName>.log.
  void SetupLogger(const std::string& logName);
  void HandleLog(const engine::LogLine& line);  // from any thread
  std::vector<LogData> PrintingLogs() const;    // the oldest first

  std::atomic<bool> loggingEnabled = false;

  void OnEnable() override;
  void OnDisable() override;

 private:
  void Draw(engine::ImmediatePass& pass);

  mutable std::mutex mutex_;
  std::deque<LogData> lines_;
  std::atomic<bool> logScrollingToBottom_ = false;
  Vector2 scrollPosition_;
  std::unique_ptr<engine::LogListener> toScreen_, toFile_;
};

}  // namespace Kalvora
