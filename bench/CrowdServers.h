// The database service and the central server that a map server needs, in a process of their own, and the players'
// accounts.
#pragma once

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>

#include "core/LogGUI.h"
#include "engine/base/Files.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "online/database/DatabaseStore.h"
#include "online/database/SQLiteDatabase.h"
#include "online/host/MMOServerInstance.h"

class CrowdServers {
 public:
  explicit CrowdServers(const std::filesystem::path& data) : data_(data) {
    const int port = 21300 + getpid() % 100 * 5;
    engine::Json config;
    config.Set("clusterSecret", "the cluster's secret");
    config.Set("databaseFile", "world");
    config.Set("machineAddress", "127.0.0.1");
    config.Set("centralPort", port);
    config.Set("clusterPort", port + 1);
    config.Set("databaseManagerPort", port + 2);
    config.Set("mapPort", port + 3);
    config.Set("mapMaxConnections", 5000);
    engine::ReplaceFile(Config(), config.Write());
    int ends[2];
    if (pipe(ends) != 0) std::abort();
    process_ = fork();
    close(ends[process_ == 0 ? 1 : 0]);
    if (process_ == 0) Serve(ends[0]);
    toProcess_ = ends[1];
  }
  ~CrowdServers() {
    close(toProcess_);
    waitpid(process_, nullptr, 0);
  }
  CrowdServers(const CrowdServers&) = delete;

  // Turns the current App into one of the servers; it starts during its first frames.
  void Load(const std::vector<std::string>& arguments) const {
    using Kalvora::MMO::MMOServerInstance;
    MMOServerInstance::StartedWith() = {{}, Config().string(), arguments};
    engine::App::Current().scenes.LoadNow("Servers");
    engine::Destroy(*MMOServerInstance::Singleton()->CacheLogGUI());  // nobody reads their log
  }

  // The account and the character of a player.
  struct Visitor {
    std::string userId, accessToken, characterId;
  };
  std::vector<Visitor> Register(const std::vector<std::shared_ptr<Kalvora::PlayerCharacterData>>& characters) const {
    using namespace Kalvora::MMO;
    engine::GameObject& object = engine::CreateObject("Accounts");
    auto& tables = object.AddComponent<SQLiteDatabase>();
    tables.dbPath = data_ / "world";
    tables.Open();
    DatabaseStore store(tables);
    std::vector<Visitor> visitors;
    tables.Begin();
    for (const auto& character : characters) {
      store.CreateUserLogin({character->Id(), "password", {}}, "no hash");
      const Visitor visitor{store.FindLogin(character->Id()).userId, "token of " + character->Id(), character->Id()};
      store.UpdateAccessToken({visitor.userId, visitor.accessToken});
      store.CreateCharacter({visitor.userId, character});
      visitors.push_back(visitor);
    }
    tables.Commit();
    engine::Destroy(object);
    return visitors;
  }

 private:
  std::filesystem::path Config() const { return data_ / "server.json"; }

  [[noreturn]] void Serve(int fromHost) const {
    engine::App app({.assets = "assets", .data = data_});
    Load({"-startDatabaseServer", "-startCentralServer"});
    constexpr int FRAME_MS = 33;
    pollfd host{.fd = fromHost, .events = POLLIN};
    while (poll(&host, 1, FRAME_MS) == 0) app.Step(FRAME_MS / 1000.0);
    _exit(0);  // the host's process has ended
  }

  std::filesystem::path data_;
  pid_t process_ = 0;
  int toProcess_ = -1;
};
