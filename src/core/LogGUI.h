// The newest lines of the log in a strip across the top of the screen, coloured by how bad they are; also writes the log file.
#pragma once

#include <deque>
#include <mutex>

#include "core/Names.h"
#include "engine/base/Log.h"
#include "engine/object/Component.h"

namespace Kalvora {

class LogGUI : public Described<LogGUI, Component> {
 public:
  static void Describe(ClassBuilder<LogGUI>& log);
  std::string logFolder = "log";
  std::string logExtension = "log";
  int32_t logAreaHeight = 100;  // pixels
  int32_t showLogSize = 20;     // the most lines kept

  struct LogData {
    std::string logText;
    Color logColor;
  };

  void SetupLogger(const std::string& logName);
  void HandleLog(engine::LogLevel level, std::string_view text);  // from any thread
  std::vector<LogData> PrintingLogs() const;

  bool loggingEnabled = false;

 private:
  mutable std::mutex mutex_;
  std::deque<LogData> lines_;
  std::unique_ptr<engine::LogListener> listener_;
};

}  // namespace Kalvora
