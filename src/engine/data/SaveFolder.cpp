#include "engine/data/SaveFolder.h"

#include <algorithm>
#include <utility>

#include "engine/base/Files.h"
#include "engine/base/Leftovers.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"

namespace engine {

static constexpr std::string_view ENDING = ".sav", BEFORE = "~", DAMAGED = ".damaged";
static const std::string TAKEN = ".taken";  // says which program has it
static constexpr size_t MAX_NAME = 240;     // bytes; with an ending more it still fits into a folder

SaveFolder::SaveFolder(std::filesystem::path folder) : folder_(std::move(folder)) {}

SaveFolder::~SaveFolder() { Flush(); }

bool SaveFolder::IsName(const std::string& name) {
  if (name.size() <= MAX_NAME && IsSafeRelativePath(name) && name.find_first_of("/\\") == std::string::npos)
    return true;
  LogWarning("SaveFolder", Str("\"", name, "\" can't be the name of a save file"));
  return false;
}

// ---------------------------------------------------------------- writing, on the frame loop

void SaveFolder::Put(std::vector<Job>& jobs, Job job) {
  const auto same = std::ranges::find(jobs, job.name, &Job::name);
  if (same != jobs.end()) *same = std::move(job);
  else jobs.push_back(std::move(job));
}

void SaveFolder::Write(const std::string& name, MakeRecord make, OnWritten onWritten) {
  if (IsName(name)) Put(frame_, {name, std::move(make), std::move(onWritten)});
}

void SaveFolder::EndFrame() {
  if (frame_.empty()) return;
  {
    const std::scoped_lock lock(mutex_);
    for (Job& job : frame_) Put(waiting_, std::move(job));
  }
  frame_.clear();
  changed_.notify_all();
  if (!thread_.joinable()) thread_ = std::jthread([this](const std::stop_token& stop) { Run(stop); });
}

void SaveFolder::Flush() {
  EndFrame();
  std::unique_lock lock(mutex_);
  changed_.wait(lock, [this] { return waiting_.empty() && !working_; });
}

// ---------------------------------------------------------------- writing, on the other thread

void SaveFolder::Run(const std::stop_token& stop) {
  if (!folder_.empty()) RemoveLeftovers(folder_);
  std::unique_lock lock(mutex_);
  while (changed_.wait(lock, stop, [this] { return !waiting_.empty(); })) {
    std::vector<Job> jobs = std::exchange(waiting_, {});
    working_ = true;
    lock.unlock();
    Store(jobs);
    jobs.clear();
    lock.lock();
    working_ = false;
    changed_.notify_all();
  }
}

void SaveFolder::Store(const std::vector<Job>& jobs) {
  const auto taker = taken_.empty() ? std::nullopt : ReadFile(PathOf(taken_ + TAKEN));
  if (taker && !taker->empty() && *taker != taker_) hasLost_ = true;
  const std::string_view owner = std::string_view(taken_).substr(0, taken_.find('.'));

  std::vector<std::pair<const Job*, std::vector<uint8_t>>> changed;
  for (const Job& job : jobs) {
    if (hasLost_ && job.name.starts_with(owner)) continue;
    std::vector<uint8_t> content = WriteSaveRecords(*job.make());
    const auto known = written_.find(job.name);
    std::error_code error;
    const bool isThere = folder_.empty() || std::filesystem::exists(PathOf(job.name), error);
    if (!isThere || known == written_.end() || known->second != content) changed.emplace_back(&job, std::move(content));
    else if (job.onWritten) job.onWritten();
  }

  std::vector<NewFile> files;
  for (const auto& [job, content] : changed)
    files.push_back({PathOf(job->name),
                     {reinterpret_cast<const char*>(content.data()), content.size()},
                     damaged_.contains(job->name) ? DAMAGED : BEFORE});
  hasFailed_ = !folder_.empty() && !ReplaceFiles(files);
  if (hasFailed_) return;  // ReplaceFiles has said why; the next save tries again

  for (auto& [job, content] : changed) {
    damaged_.erase(job->name);
    written_[job->name] = std::move(content);
    if (job->onWritten) job->onWritten();
  }
}

// ---------------------------------------------------------------- reading

std::expected<bool, std::string> SaveFolder::Read(const std::string& name, const UseRecord& use) {
  if (!IsName(name)) return false;
  Flush();
  const auto take = [&](std::expected<std::shared_ptr<SaveRecord>, std::string> record) {
    return record ? use(**record) : record.error();
  };
  if (folder_.empty()) {
    const auto known = written_.find(name);
    if (known == written_.end()) return false;
    const std::string problem = take(ReadSaveRecords(known->second));
    return problem.empty() ? std::expected<bool, std::string>(true) : std::unexpected(problem);
  }

  const std::filesystem::path path = PathOf(name), before = path.native() + std::string(BEFORE);
  std::error_code error;
  if (!std::filesystem::exists(path, error)) return false;
  const std::string problem = take(ReadSaveFile(path));
  if (problem.empty()) return true;
  damaged_.insert(name);
  written_.erase(name);
  LogError("SaveFolder", Str(name, " is damaged: ", problem));
  if (!std::filesystem::exists(before, error) || !take(ReadSaveFile(before)).empty()) return std::unexpected(problem);
  LogWarning("SaveFolder", Str("the one before ", name, " is used"));
  return true;
}

std::vector<std::string> SaveFolder::Names() {
  Flush();
  std::vector<std::string> names;
  if (folder_.empty()) {
    for (const auto& [name, content] : written_) names.push_back(name);
  } else {
    std::error_code error;
    std::filesystem::directory_iterator entry(folder_, error);
    for (; !error && entry != std::filesystem::end(entry); entry.increment(error)) {
      std::error_code gone;  // a file may vanish while we look
      std::string name = entry->path().filename().native();
      if (name.ends_with(ENDING) && entry->is_regular_file(gone)) names.push_back(std::move(name));
    }
  }
  std::ranges::sort(names);
  return names;
}

void SaveFolder::Take(const std::string& name) {
  if (folder_.empty() || !IsName(name)) return;
  Flush();
  written_.clear();  // another program may have written since
  taker_ = Str(SecureBits());
  taken_ = ReplaceFile(PathOf(name + TAKEN), taker_) ? name : "";
  hasLost_ = false;
}

void SaveFolder::Delete(const std::string& name) {
  if (!IsName(name)) return;
  Flush();
  written_.erase(name);
  damaged_.erase(name);
  if (folder_.empty()) return;
  std::error_code error;
  std::filesystem::remove(PathOf(name), error);
  if (error) LogError("SaveFolder", Str(name, " could not be deleted: ", error.message()));
  for (const std::string& beside : {std::string(BEFORE), TAKEN}) std::filesystem::remove(PathOf(name + beside), error);
}

}  // namespace engine
