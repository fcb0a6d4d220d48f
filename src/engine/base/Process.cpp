#include "engine/base/Process.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>
#include <thread>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {

// A thread waits for the end of each child, so none stays behind as a zombie, even when its Process is still held.
struct Process::Child {
  pid_t id = 0;
  std::mutex mutex;
  std::condition_variable ended;
  std::optional<int> exitCode;

  void WaitForEnd() {
    // Once the end is read, the system may give the id to a new process: the lock keeps Signal from hitting that one.
    siginfo_t information;
    while (waitid(P_PID, static_cast<id_t>(id), &information, WEXITED | WNOWAIT) != 0 && errno == EINTR) {
    }
    const std::scoped_lock lock(mutex);
    int status = 0;
    if (waitpid(id, &status, 0) != id) exitCode = -1;  // other code has read it
    else exitCode = WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
    ended.notify_all();
  }
  void Signal(int signal) {
    const std::scoped_lock lock(mutex);
    if (!exitCode) kill(id, signal);
  }
};

namespace {

// Children that were asked to end. The program's own end waits for them: a stubborn one would outlive it otherwise.
struct Endings {
  std::mutex mutex;
  std::condition_variable changed;
  int count = 0;

  static Endings& Shared() {
    static Endings& endings = *new Endings;  // never destroyed: the threads may still be leaving it
    static const struct AtExit {
      ~AtExit() {
        std::unique_lock lock(endings.mutex);
        endings.changed.wait(lock, [] { return endings.count == 0; });
      }
    } atExit;
    return endings;
  }
  void Add(int change) {
    const std::scoped_lock lock(mutex);
    count += change;
    changed.notify_all();
  }
};

// What a new program starts with: our output, no input, default signals, and none of our files and connections.
class CleanStart {
 public:
  CleanStart() {
    posix_spawn_file_actions_init(&files_);
    posix_spawn_file_actions_addopen(&files_, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&files_, STDERR_FILENO + 1);
    posix_spawnattr_init(&attributes_);
    posix_spawnattr_setflags(&attributes_, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);
    posix_spawnattr_setpgroup(&attributes_, 0);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes_, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes_, &signals);
  }
  ~CleanStart() {
    posix_spawn_file_actions_destroy(&files_);
    posix_spawnattr_destroy(&attributes_);
  }
  CleanStart(const CleanStart&) = delete;

  // 0, or the reason as errno has it.
  int Spawn(pid_t& id, std::vector<char*>& texts) {
    return posix_spawnp(&id, texts[0], &files_, &attributes_, texts.data(), environ);
  }

 private:
  posix_spawn_file_actions_t files_;
  posix_spawnattr_t attributes_;
};

}  // namespace

std::optional<Process> Process::Start(const std::string& program, const std::vector<std::string>& arguments) {
  std::vector<std::string> texts{program};
  texts.insert(texts.end(), arguments.begin(), arguments.end());
  std::vector<char*> pointers;
  for (std::string& text : texts) pointers.push_back(text.data());
  pointers.push_back(nullptr);

  const auto child = std::make_shared<Child>();
  const bool cut = std::ranges::any_of(texts, [](const std::string& text) { return text.contains('\0'); });
  const int error = cut ? EINVAL : CleanStart().Spawn(child->id, pointers);
  if (error != 0) {
    LogError("Process", Str(program, " could not be started: ", std::generic_category().message(error)));
    return std::nullopt;
  }
  std::thread([child] { child->WaitForEnd(); }).detach();
  return Process(child);
}

int Process::Id() const { return child_->id; }

std::optional<int> Process::ExitCode() const {
  const std::scoped_lock lock(child_->mutex);
  return child_->exitCode;
}

void Process::Kill(int patienceSeconds) {
  if (!IsRunning()) return;
  child_->Signal(SIGTERM);
  Endings::Shared().Add(1);
  std::thread([child = child_, patienceSeconds] {
    {
      std::unique_lock lock(child->mutex);
      child->ended.wait_for(lock, std::chrono::seconds(patienceSeconds),
                            [&child] { return child->exitCode.has_value(); });
    }
    child->Signal(SIGKILL);
    Endings::Shared().Add(-1);
  }).detach();
}

int OwnId() { return getpid(); }
std::string MachineName() {
  char name[256] = {};
  gethostname(name, sizeof name - 1);
  return name;
}
size_t MostOpenFiles() {
  constexpr size_t EVERYWHERE = 1024;
  rlimit files{};
  if (getrlimit(RLIMIT_NOFILE, &files) != 0) return EVERYWHERE;
  const rlim_t before = std::exchange(files.rlim_cur, files.rlim_max);
  return setrlimit(RLIMIT_NOFILE, &files) == 0 ? files.rlim_max : before;
}
void EndWithParent(int parentId) {
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  if (getppid() != parentId) kill(getpid(), SIGTERM);  // it has died already
}
// Opens the terminal anew, for the shell shares the one that was given to us. A program that has become another user's
// may only open the second name.
void NeverWaitForTerminal() {
  signal(SIGPIPE, SIG_IGN);
  if (!isatty(STDERR_FILENO)) return;
  constexpr int HOW = O_WRONLY | O_NOCTTY | O_NONBLOCK | O_CLOEXEC;
  int own = open("/proc/self/fd/2", HOW);
  if (own < 0) own = open("/dev/tty", HOW);
  if (own < 0) return;
  dup2(own, STDERR_FILENO);
  close(own);
}

bool OpenWebAddress(const std::string& address) {
  const std::string lower = ToLower(address);
  const bool web = lower.starts_with("http://") || lower.starts_with("https://");
  // No address has white space or control characters in it.
  const bool clean = std::ranges::all_of(address, [](char c) { return static_cast<uint8_t>(c) > ' ' && c != 0x7F; });
  if (!web || !clean) {
    LogWarning("Process", "refused to open what is no web address");
    return false;
  }
  return Process::Start("xdg-open", {address}).has_value();
}

}  // namespace engine
