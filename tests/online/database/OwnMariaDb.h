// A MariaDB server for tests, in a temporary folder. Starting it takes a second: use Shared() unless the test must end
// it.
#pragma once

#include <thread>

#include "engine/base/Process.h"
#include "online/database/MySQLDatabase.h"
#include "tests/kit/TestApp.h"

class OwnMariaDb {
 public:
  static constexpr const char* PROGRAM = "/usr/sbin/mariadbd";
  static bool IsHere() { return std::filesystem::exists(PROGRAM); }
  static OwnMariaDb& Shared() {
    static OwnMariaDb server;
    return server;
  }

  OwnMariaDb() {
    // If the port is taken, the server ends by itself, and another port is tried.
    while (!process_ || !process_->IsRunning()) {
      port = static_cast<int32_t>(20000 + engine::SecureBits() % 10000);
      const std::string folder = folder_.path.string();
      process_ = engine::Process::Start(
          "setpriv", {"--pdeathsig", "KILL", PROGRAM,  // ends it with this program, even after a crash
                      "--no-defaults", "--user=root", "--skip-grant-tables", "--bind-address=127.0.0.1",
                      engine::Str("--port=", port), "--datadir=" + folder, "--socket=" + folder + "/socket",
                      "--pid-file=" + folder + "/pid", "--log-error=" + folder + "/log.err", "--max-connections=20",
                      "--table-open-cache=100", "--innodb-buffer-pool-size=16M", "--innodb-log-file-size=4M",
                      "--innodb-flush-method=nosync"});
      while (process_->IsRunning() && !Answers()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
  }
  ~OwnMariaDb() { Kill(); }
  void Kill() {
    process_->Kill();
    while (process_->IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }

  std::string Address() const { return engine::Str("127.0.0.1:", port); }
  int32_t port = 0;

 private:
  bool Answers() const {
    Kalvora::MMO::MySQLDatabase database;
    database.address = Address();
    try {
      database.Open();
      return true;
    } catch (const Kalvora::MMO::DatabaseError&) {
      return false;
    }
  }

  TestFolder folder_;
  std::optional<engine::Process> process_;
};
