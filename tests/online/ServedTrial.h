// The trial of deaths with the real programs that ./serve starts: database service, central server, map-spawn server
// and map servers. Each of them is killed while the others go on, and they must restart each other; only ./serve itself
// is started again by this class. Players connect over real sockets, in real time.
//
// The players' programs note what they own. After a death nobody may have lost more than the last seconds before it.
#pragma once

#include <chrono>

#include "engine/base/Process.h"
#include "tests/online/DeathTrial.h"

class ServedTrial : public DeathTrial {
 public:
  ServedTrial(const std::string& program, uint64_t seed);
  ~ServedTrial() override;

 private:
  struct Server {
    int id = 0;
    std::string name;  // such as "central server" or "Village"
  };
  std::vector<Server> Servers() const;  // those that run now
  void Prepare();
  void Host(const std::string& program);
  void LookAtPlayers();
  bool Open(const std::function<void(Kalvora::MMO::BaseDatabase&)>& use);  // opens the database for a moment

  void Step() override;
  bool Kill() override;
  bool AreUp() const override { return areUp_; }
  void Finish() override;
  std::string Died() const override;
  bool Look(const std::function<void(Kalvora::MMO::BaseDatabase&)>& look) override;
  void Send(const std::string& userId, const Kalvora::Mail& mail) override;

  Player& BeginProgram(const std::string& name) override;
  void EndProgram(const Player& program) override;
  void LogIn(Person& person, std::function<void(bool)> then) override;
  void SeeInGame(Person& person) override;

  // The player's items as the program showed them last, and since when.
  struct Had {
    std::string things;
    double since = 0, seenAt = 0;
    const Hero* hero = nullptr;
  };

  const std::string program_;
  TestFolder folder_;
  NetProgram<Kalvora::MMO::DatabaseNetworkManager> clerk_;  // reads the database, and sends letters
  std::optional<engine::Process> host_;
  std::vector<std::unique_ptr<Player>> players_;
  std::map<const Person*, Had> had_;
  std::map<std::string, int> killed_;
  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  double checksAt_ = 0, databaseDiedAt_ = 0;
  bool areUp_ = false;
};
