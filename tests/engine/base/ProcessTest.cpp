#include "engine/base/Process.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <pty.h>
#include <signal.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace engine {
namespace {

template <class Condition>
bool Soon(Condition condition) {
  for (int i = 0; i < 1000 && !condition(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  return condition();
}

class Processes : public testing::Test {
 protected:
  Processes() {
    char name[] = "/tmp/kalvora-process-XXXXXX";
    folder_ = mkdtemp(name);
  }
  ~Processes() override { std::filesystem::remove_all(folder_); }

  // Runs a shell script and returns its exit code.
  static int Run(const std::string& script, std::vector<std::string> arguments = {}) {
    arguments.insert(arguments.begin(), {"-c", script, "sh"});
    auto process = Process::Start("sh", arguments);
    if (!process || !Soon([&] { return !process->IsRunning(); })) return -1;
    return *process->ExitCode();
  }

  std::string folder_;
};

TEST_F(Processes, GetTheirArgumentsAsTheyStand) {
  const std::vector<std::string> arguments{folder_ + "/out", "a b", "$HOME;", "", "*", "\"'"};
  EXPECT_EQ(Run("out=$1; shift; printf '%s|' \"$@\" >\"$out\"; exit 7", arguments), 7);
  EXPECT_EQ(ReadFile(arguments[0]), "a b|$HOME;||*|\"'|");
}

TEST_F(Processes, InheritNoOpenFilesAndNoIgnoredSignals) {
  const int open = fcntl(STDOUT_FILENO, F_DUPFD, 77);  // as libraries leave them open
  ASSERT_GE(open, 77);
  const auto before = signal(SIGTERM, SIG_IGN);
  EXPECT_EQ(Run("[ -e /proc/self/fd/$1 ] && exit 1; kill -TERM $$; exit 2", {std::to_string(open)}), 128 + SIGTERM);
  signal(SIGTERM, before);
  close(open);
}

TEST_F(Processes, ThatCannotStartAreToldApart) {
  const LogCapture log;
  EXPECT_FALSE(Process::Start(folder_ + "/missing", {}));
  EXPECT_FALSE(Process::Start("sh", {"-c", std::string("exit\0 1", 7)}));
  EXPECT_EQ(log.Lines().size(), 2u);
}

TEST_F(Processes, EndWhenKilledEvenStubbornOnes) {
  auto meek = Process::Start("sleep", {"60"});
  const std::string script = "trap '' TERM; : >\"$0\"; while :; do sleep 0.1; done";
  auto stubborn = Process::Start("sh", {"-c", script, folder_ + "/ready"});
  ASSERT_TRUE(meek && stubborn);
  ASSERT_TRUE(Soon([&] { return std::filesystem::exists(folder_ + "/ready"); }));
  EXPECT_TRUE(meek->IsRunning());
  meek->Kill();
  stubborn->Kill();
  EXPECT_TRUE(Soon([&] { return !meek->IsRunning() && !stubborn->IsRunning(); }));
  EXPECT_EQ(meek->ExitCode(), 128 + SIGTERM);
  EXPECT_EQ(stubborn->ExitCode(), 128 + SIGKILL);
  meek->Kill();  // has ended already: nothing happens
}

// The parent can die before the process asks to end with it.
TEST_F(Processes, EndWithTheirParentThoughItHasDiedBefore) {
  const pid_t part = fork();
  if (part == 0) {
    EndWithParent(1);
    pause();
    _exit(0);
  }
  int status = 0;
  ASSERT_EQ(waitpid(part, &status, 0), part);
  EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGTERM);
}

// Ctrl-S stops the terminal, and a server must not wait for it: others can cause log lines at any time.
TEST_F(Processes, GoOnWhileTheirTerminalIsPaused) {
  int screen = -1, terminal = -1;
  ASSERT_EQ(openpty(&screen, &terminal, nullptr, nullptr, nullptr), 0);
  const auto writesALine = [&] {
    const pid_t program = fork();
    if (program == 0) {
      dup2(terminal, STDERR_FILENO);
      NeverWaitForTerminal();
      std::fputs("a line", stderr);
      _exit(0);
    }
    bool hasEnded = false;
    Soon([&] { return hasEnded |= waitpid(program, nullptr, WNOHANG) == program; });
    if (!hasEnded) kill(program, SIGKILL), waitpid(program, nullptr, 0);
    return hasEnded;
  };
  tcflow(terminal, TCOOFF);
  EXPECT_TRUE(writesALine());
  tcflow(terminal, TCOON);
  EXPECT_TRUE(writesALine());
  char shown[64] = {};
  EXPECT_GT(read(screen, shown, sizeof shown - 1), 0);
  EXPECT_STREQ(shown, "a line");
  close(terminal);
  close(screen);
}

// When the program behind a pipe, such as "| tee", ends with the same Ctrl-C, a server must still save everybody.
TEST_F(Processes, GoOnWhenNobodyReadsTheirLinesAnyMore) {
  int ends[2];
  ASSERT_EQ(pipe(ends), 0);
  close(ends[0]);
  const pid_t program = fork();
  if (program == 0) {
    dup2(ends[1], STDERR_FILENO);
    NeverWaitForTerminal();
    std::fputs("a line", stderr);
    _exit(0);
  }
  close(ends[1]);
  int how = 0;
  ASSERT_EQ(waitpid(program, &how, 0), program);
  EXPECT_TRUE(WIFEXITED(how));
}

TEST_F(Processes, LeaveNoZombieWhenNobodyWaits) {
  int id;
  {
    auto process = Process::Start("sleep", {"0.2"});
    ASSERT_TRUE(process);
    id = process->Id();
  }
  EXPECT_EQ(kill(id, 0), 0);  // still running
  EXPECT_TRUE(Soon([id] { return kill(id, 0) != 0; }));
}

TEST_F(Processes, OnlyWebAddressesReachTheBrowser) {
  const LogCapture log;
  const std::string opener = folder_ + "/xdg-open", opened = folder_ + "/opened";
  ASSERT_TRUE(ReplaceFile(opener, "#!/bin/sh\ncd '" + folder_ + "' && printf '%s|' \"$@\" >new && mv new opened\n"));
  std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
  const std::string path = getenv("PATH");
  setenv("PATH", (folder_ + ":" + path).c_str(), 1);
  for (const char* other :
       {"", "file:///etc/passwd", "--help", "javascript:1", "httpx://a", "http://a b", "http://a\n"})
    EXPECT_FALSE(OpenWebAddress(other)) << other;
  EXPECT_TRUE(OpenWebAddress("HTTPS://example.org/?a=1&b=$(id);'c"));
  EXPECT_TRUE(Soon([&] { return std::filesystem::exists(opened); }));
  EXPECT_EQ(ReadFile(opened), "HTTPS://example.org/?a=1&b=$(id);'c|");
  setenv("PATH", path.c_str(), 1);
}

}  // namespace
}  // namespace engine
