// Leader election: which database service keeps everything, when several use one database. A row of it names the
// leader.
//
//   id        drawn by the service when it starts; empty after a clean end
//   machine   where it runs
//   number    raised each second, and in each transaction
//
// The others keep nothing, and watch. While the number rises, the service in charge lives. When it has stood still for
// some seconds, another one takes over. Nobody compares clocks.
#pragma once

#include "online/database/BaseDatabase.h"

namespace Kalvora::MMO {

class LeaderElection {
 public:
  static constexpr const char* TABLE =
      "CREATE TABLE IF NOT EXISTS inCharge (place INTEGER NOT NULL PRIMARY KEY, id VARCHAR(150) NOT NULL, "
      "machine VARCHAR(255) NOT NULL, number BIGINT NOT NULL)";
  explicit LeaderElection(BaseDatabase& database);
  // Outside of transactions, again and again until this service is in charge. Throws when another one lives.
  bool Take();
  // In each transaction, first of all. False when another service has taken over: nothing of it may be kept.
  bool Raise();
  void Leave();  // a clean end: the next one needs not watch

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
  bool lives_ = false;  // the service in charge: its number has risen while this one watched
};

}  // namespace Kalvora::MMO
