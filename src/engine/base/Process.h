// Other programs: start one, watch it, end it. Only processes started here can be touched.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace engine {

class Process {
 public:
  // Runs a program with exactly these arguments; no shell reads them. Nothing when it could not be started.
  static std::optional<Process> Start(const std::string& program, const std::vector<std::string>& arguments);

  Process(Process&& other) noexcept;
  Process& operator=(Process&& other) noexcept;
  ~Process();  // leaves the process running

  int Id() const { return id_; }
  bool IsRunning();
  std::optional<int> ExitCode();  // nothing while it runs; 128 + signal when it was killed
  void Kill();                    // asks it to end, and makes it end when it has not within two seconds

 private:
  explicit Process(int id) : id_(id) {}
  int id_ = 0;
  std::optional<int> exitCode_;
};

// Opens an http or https address in the player's browser; anything else is refused.
bool OpenWebAddress(const std::string& address);

}  // namespace engine
