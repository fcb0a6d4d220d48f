// Leader election: which database service writes, when several use one database. A row in it names the leader.
//
//   id        drawn by the service when it starts; empty after a clean end
//   machine   where it runs
//   number    raised each second, and in each transaction
//
// The leader increments the row's heartbeat number. The others write nothing and watch it: when it hasn't changed for
// some seconds, another one takes over. No clocks are compared.
#pragma once

#include "online/database/BaseDatabase.h"

namespace Kalvora::MMO {

class LeaderElection {
 public:
  static constexpr const char* TABLE =
      "CREATE TABLE IF NOT EXISTS inCharge (place INTEGER NOT NULL PRIMARY KEY, id VARCHAR(150) NOT NULL, "
      "machine VARCHAR(255) NOT NULL, number BIGINT NOT NULL)";
  explicit LeaderElection(BaseDatabase& database);
  // Outside of transactions, again and again until this service is the leader. Throws while another one is alive.
  bool Take();
  // First in each transaction. False when another service has taken over: the transaction must be rolled back.
  bool Raise();
  void Leave();  // a clean shutdown: the next leader needn't wait

 private:
  struct Seen {
    std::string id;
    int64_t number = 0;
    bool operator==(const Seen&) const = default;
  };
  const std::string id_;
  BaseDatabase& database_;
  bool hasTable_ = false;
  std::optional<Seen> seen_;
  double lookedAt_ = 0, standsSince_ = 0;
  bool lives_ = false;  // the leader is alive: its number has risen
};

}  // namespace Kalvora::MMO
