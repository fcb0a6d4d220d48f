// Other programs: start one, watch it, end it. Only processes started here can be touched.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

class Process {
 public:
  // Runs a program, looked for in PATH when its name has no "/", with exactly these arguments; no shell reads them. It
  // shares our standard output and nothing else: Ctrl-C doesn't reach it. Nothing when it could not be started.
  static std::optional<Process> Start(const std::string& program, const std::vector<std::string>& arguments);
  // A Process that goes out of scope leaves the program running.

  int Id() const;
  bool IsRunning() const { return !ExitCode(); }
  std::optional<int> ExitCode() const;  // nothing while it runs; 128 + signal when it was killed
  // Asks it to end, and makes it end when it has not within some seconds. Doesn't wait for that; our own end does.
  void Kill(int patienceSeconds = 2);

 private:
  struct Child;
  explicit Process(std::shared_ptr<Child> child) : child_(std::move(child)) {}
  std::shared_ptr<Child> child_;
};

int OwnId();
std::string MachineName();
// How many files and connections this program may have open. Systems give few until one asks for more, as this does.
size_t MostOpenFiles();
// For programs that are parts of another one, which has started them and told them its id: when that dies, however it
// does, this one is asked to end.
void EndWithParent(int parentId);
// Keeps a paused terminal from pausing this program with its next line there: a host may pause it to read, or by a
// wrong key. From now on such lines are left out, and so are those that nothing reads any more: "| tee" ends with the
// first Ctrl-C.
void NeverWaitForTerminal();

// Opens an http or https address in the player's browser; anything else is refused.
bool OpenWebAddress(const std::string& address);

}  // namespace engine
