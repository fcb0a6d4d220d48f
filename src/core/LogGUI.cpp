#include "core/LogGUI.h"

#include <ctime>
#include <filesystem>
#include <fstream>

#include "engine/ui/ImmediatePass.h"
#include "engine/ui/Interface.h"

namespace Kalvora {

static const engine::Register<LogGUI> registered;

void LogGUI::Describe(ClassBuilder<LogGUI>& log) {
  log.Fields<&LogGUI::logFolder, &LogGUI::logExtension, &LogGUI::logAreaHeight, &LogGUI::showLogSize>();
}

// ---------------------------------------------------------------- the file

// " WARN 2024-05-01 18:30:05 [GameInstance] - no home scene"
static std::string FileLine(const engine::LogLine& line) {
  using enum engine::LogLevel;
  const std::string_view level = line.level == Error ? "ERROR" : line.level >= Warning ? " WARN" : " INFO";
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char time[32];
  std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S", &local);
  return engine::Str(level, " ", time, " [", line.tag, "] - ", line.text, "\n");
}

// Strangers can make a server write lines, too: they don't fill its disk.
void LogGUI::SetupLogger(const std::string& logName) {
  const std::filesystem::path path = engine::Str(logFolder, "/", logName, ".", logExtension);
  std::error_code ignored;
  std::filesystem::create_directories(path.parent_path(), ignored);
  auto file = std::make_shared<std::ofstream>(path, std::ios::app);
  if (!*file) engine::LogError("LogGUI", engine::Str(path.string(), " can't be written"));
  toFile_ = std::make_unique<engine::LogListener>([file, path, longest = longestFile](const engine::LogLine& line) {
    *file << FileLine(line) << std::flush;
    if (file->tellp() < longest) return;
    file->close();
    std::error_code inUse;
    std::filesystem::rename(path, path.string() + ".old", inUse);
    file->open(path, std::ios::trunc);
  });
  engine::SetLogLevel(engine::LogLevel::Trace);
  loggingEnabled = true;
}

// ---------------------------------------------------------------- the screen

void LogGUI::OnEnable() {
  toScreen_ = std::make_unique<engine::LogListener>([this](const engine::LogLine& line) { HandleLog(line); });
  engine::Interface::Current().onImmediate.Add(this, &LogGUI::Draw);
}
void LogGUI::OnDisable() {
  toScreen_.reset();
  engine::Interface::Current().onImmediate.Remove(this, &LogGUI::Draw);
}

static Color ColorOf(const engine::LogLine& line) {
  constexpr Color MAGENTA{1, 0, 1}, YELLOW{1, 0.92f, 0.016f}, RED{1, 0, 0};
  if (line.isException) return MAGENTA;
  if (line.level == engine::LogLevel::Error) return RED;
  return line.level >= engine::LogLevel::Warning ? YELLOW : Color::White();
}

void LogGUI::HandleLog(const engine::LogLine& line) {
  if (!loggingEnabled) return;
  const std::scoped_lock lock(mutex_);
  lines_.push_back({engine::Str("[", line.tag, "] ", line.text), ColorOf(line)});
  while (static_cast<int64_t>(lines_.size()) > std::max(showLogSize, 0)) lines_.pop_front();
  logScrollingToBottom_ = true;
}

std::vector<LogGUI::LogData> LogGUI::PrintingLogs() const {
  const std::scoped_lock lock(mutex_);
  return {lines_.begin(), lines_.end()};
}

void LogGUI::Draw(engine::ImmediatePass& pass) {
  constexpr float END = 1e9f;  // further down than any line
  if (logScrollingToBottom_.exchange(false)) scrollPosition_.y = END;
  scrollPosition_ = pass.BeginScroll({0, 0, pass.ScreenWidth(), static_cast<float>(logAreaHeight)}, scrollPosition_);
  for (const LogData& line : PrintingLogs()) pass.Label(line.logText, line.logColor);
  pass.EndScroll();
}

}  // namespace Kalvora
