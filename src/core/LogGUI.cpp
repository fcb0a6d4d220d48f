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

// Strangers bring about lines, too, and must not fill the disk with them: a full file makes room for a new one, and
// only the last full one stays beside it.
namespace {
class LogFile {
 public:
  LogFile(std::filesystem::path path, uintmax_t mostBytes) : path_(std::move(path)), mostBytes_(mostBytes) { Open(); }
  bool IsOpen() const { return file_.is_open(); }
  void Write(const std::string& line) {
    if (bytes_ > 0 && bytes_ + line.size() > mostBytes_) {
      file_.close();
      std::error_code ignored;
      std::filesystem::rename(path_, path_.native() + ".before", ignored);
      Open();
    }
    bytes_ += line.size();
    file_.clear();  // the disk was full perhaps, and has room again
    file_ << line << std::flush;
  }

 private:
  void Open() {
    std::error_code isNew;
    bytes_ = std::filesystem::file_size(path_, isNew);
    if (isNew) bytes_ = 0;
    file_.open(path_, std::ios::app);
  }
  const std::filesystem::path path_;
  const uintmax_t mostBytes_;
  uintmax_t bytes_ = 0;
  std::ofstream file_;
};
}  // namespace

void LogGUI::SetupLogger(const std::string& logName) {
  const std::string name = engine::Str(logName, ".", logExtension);
  // The ending comes from a scene, which somebody else may have made: it leads to no other folder.
  if (name.contains('/')) return engine::LogError("LogGUI", engine::Str(name, " can't be the name of a log"));
  const std::filesystem::path path = engine::Str(logFolder, "/", name);
  std::error_code ignored;
  std::filesystem::create_directories(path.parent_path(), ignored);
  const auto file = std::make_shared<LogFile>(path, mostFileBytes);
  if (!file->IsOpen()) engine::LogError("LogGUI", engine::Str(path.string(), " can't be written"));
  toFile_ = std::make_unique<engine::LogListener>([file](const engine::LogLine& line) { file->Write(FileLine(line)); });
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
