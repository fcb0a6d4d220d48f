#include "online/host/ServerConsole.h"

#include <cstdio>
#include <ctime>

#include "engine/base/Text.h"

namespace Kalvora {

std::string ServerConsole::LineOf(std::string_view speaker, const engine::LogLine& line) {
  using enum engine::LogLevel;
  if (line.level < Warning && line.tag != TELLS) return {};
  const char* how = line.level >= Error ? "Error: " : line.level == Warning ? "Warning: " : "";
  return engine::Str(speaker, speaker.empty() ? "" : ": ", how, line.text);
}

ServerConsole::ServerConsole(std::string speaker)
    : listener_([speaker = std::move(speaker)](const engine::LogLine& line) {
        const std::string text = LineOf(speaker, line);
        if (text.empty()) return;
        const std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        char time[16];
        std::strftime(time, sizeof time, "%H:%M:%S ", &local);
        const std::string whole = engine::Str(time, text, "\n");
        std::fwrite(whole.data(), 1, whole.size(), stderr);  // one write, so that lines of several programs don't mix
      }) {
  engine::SetLogToStderr(false);
}
ServerConsole::~ServerConsole() { engine::SetLogToStderr(true); }

}  // namespace Kalvora
