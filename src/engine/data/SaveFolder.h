// The folder of the saved games. The frame loop says what to save and goes on; a thread of its own encodes it and waits
// for the disk.
//
//   saves.Write("hero.sav", [snapshot] { return ToSaveRecord(snapshot); });
//
// What is said within one frame is replaced together: only a program that dies in the moment between two renames has
// saved half of an exchange. Content that stays the same is not written. What a file replaces stays as "hero.sav~" and
// is read when the file is damaged; a damaged one stays as "hero.sav.damaged" when it is replaced. "hero.sav.taken"
// says which program plays with it.
#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <set>
#include <stop_token>
#include <thread>
#include <unordered_map>

#include "engine/data/SaveRecords.h"

namespace engine {

class SaveFolder {
 public:
  explicit SaveFolder(std::filesystem::path folder);  // an empty path keeps everything in memory
  ~SaveFolder();                                      // writes what is left
  SaveFolder(const SaveFolder&) = delete;

  // Both run on the other thread: whatever they hold must be theirs alone.
  using MakeRecord = std::function<std::shared_ptr<SaveRecord>()>;
  using OnWritten = std::function<void()>;
  void Write(const std::string& name, MakeRecord make, OnWritten onWritten = {});
  void EndFrame();                               // what was said since the last one belongs together
  bool HasFailed() const { return hasFailed_; }  // the last time, as on a full disk

  // ---- These wait for everything that was asked before them, and see it.

  // Says why a record can't be used; nothing when all is well.
  using UseRecord = std::function<std::string(const SaveRecord&)>;
  // Whether there is such a file; or why neither it nor the one before it can be used. May offer both in turn.
  std::expected<bool, std::string> Read(const std::string& name, const UseRecord& use);
  std::vector<std::string> Names();  // of all save files, sorted
  void Delete(const std::string& name);
  void Flush();
  // Two programs that play with the same file would write over each other. The one that took it last writes on; the
  // other one, which may only have been forgotten, saves neither this file nor those named after it until it takes one
  // again.
  void Take(const std::string& name);
  bool HasLost() const { return hasLost_; }  // to another program

  std::filesystem::path PathOf(std::string_view name) const { return folder_ / name; }

 private:
  struct Job {
    std::string name;
    MakeRecord make;
    OnWritten onWritten;
  };
  static void Put(std::vector<Job>& jobs, Job job);
  static bool IsName(const std::string& name);  // names are made of ids, which may come from anywhere
  void Run(const std::stop_token& stop);
  void Store(const std::vector<Job>& jobs);

  const std::filesystem::path folder_;
  std::vector<Job> frame_;
  std::atomic<bool> hasFailed_ = false, hasLost_ = false;

  // The thread's while it works, the loop's after Flush.
  std::unordered_map<std::string, std::vector<uint8_t>> written_;
  std::set<std::string> damaged_;
  std::string taken_, taker_;  // that file, and what this program calls itself there

  std::mutex mutex_;  // guards the next two
  std::vector<Job> waiting_;
  bool working_ = false;
  std::condition_variable_any changed_;
  std::jthread thread_;  // begins with the first save
};

}  // namespace engine
