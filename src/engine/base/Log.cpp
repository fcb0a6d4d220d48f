#include "engine/base/Log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <exception>

#include "engine/base/Text.h"

namespace engine {
namespace {

struct Outputs {
  std::mutex mutex;  // held while the listeners are called, so that each gets one line at a time
  std::vector<std::pair<int, std::shared_ptr<LogOutput>>> listeners;
  int lastId = 0;
  std::atomic<LogLevel> least = LogLevel::Information;
  std::atomic<bool> toStderr = true;
};

Outputs& Shared() {
  static Outputs& outputs = *new Outputs;  // never destroyed: threads and destructors still log while the program ends
  return outputs;
}

// Whether this thread is inside a listener, and so holds the mutex already.
thread_local bool insideListener = false;

// The mutex, unless this thread has it: listeners may log, and add or remove listeners.
std::unique_lock<std::mutex> LockOutputs() {
  return insideListener ? std::unique_lock<std::mutex>() : std::unique_lock(Shared().mutex);
}

void WriteToStderr(const LogLine& line) {
  static constexpr std::string_view IN_FRONT[] = {"", "", "", "Warning: ", "Error: ", "Critical: "};
  const std::string text = Str(IN_FRONT[static_cast<size_t>(line.level)], "[", line.tag, "] ", line.text, "\n");
  std::fwrite(text.data(), 1, text.size(), stderr);  // one call, so that lines of several threads don't mix
}

void TellListeners(const LogLine& line) {
  const auto lock = LockOutputs();
  std::vector<std::weak_ptr<LogOutput>> present;  // a listener may end itself or others meanwhile
  for (const auto& [id, output] : Shared().listeners) present.push_back(output);
  insideListener = true;
  for (const auto& each : present) {
    const auto output = each.lock();
    if (!output) continue;
    try {
      (*output)(line);
    } catch (...) {
      WriteToStderr({LogLevel::Error, "Log", "a listener failed"});
    }
  }
  insideListener = false;
}

}  // namespace

static void Log(const LogLine& line) {
  if (line.level < Shared().least) return;
  if (Shared().toStderr) WriteToStderr(line);
  if (!insideListener) TellListeners(line);
}
void Log(LogLevel level, std::string_view tag, std::string_view text) { Log({level, tag, text}); }

void LogException(std::string_view tag, std::string_view during) {
  try {
    throw;
  } catch (const std::exception& exception) {
    Log({LogLevel::Error, tag, Str(during, ": ", exception.what()), true});
  } catch (...) {
    Log({LogLevel::Error, tag, Str(during, ": an exception without a text"), true});
  }
}

void SetLogLevel(LogLevel least) { Shared().least = least; }
void SetLogToStderr(bool on) { Shared().toStderr = on; }

LogListener::LogListener(LogOutput output) {
  const auto lock = LockOutputs();
  id_ = ++Shared().lastId;
  Shared().listeners.emplace_back(id_, std::make_shared<LogOutput>(std::move(output)));
}

LogListener::~LogListener() {
  const auto lock = LockOutputs();
  std::erase_if(Shared().listeners, [this](const auto& each) { return each.first == id_; });
}

LogCapture::LogCapture()
    : toStderrBefore_(Shared().toStderr.exchange(false)), listener_([this](const LogLine& line) {
        const std::scoped_lock lock(mutex_);
        entries_.push_back({line.level, Str("[", line.tag, "] ", line.text)});
      }) {}

LogCapture::~LogCapture() { SetLogToStderr(toStderrBefore_); }

std::vector<std::string> LogCapture::Lines() const {
  const std::scoped_lock lock(mutex_);
  std::vector<std::string> lines;
  for (const Entry& entry : entries_)
    if (entry.level >= LogLevel::Warning) lines.push_back(entry.text);
  return lines;
}

bool LogCapture::Has(std::string_view part) const {
  const std::scoped_lock lock(mutex_);
  return std::ranges::any_of(entries_, [part](const Entry& entry) { return entry.text.contains(part); });
}

}  // namespace engine
