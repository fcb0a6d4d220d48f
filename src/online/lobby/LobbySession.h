// The session of a client in the lobby; not authenticated until logged in. The central server has one for each
// connection. Tasks that answer a request hold it as well, and check after each wait whether the client is still
// connected.
#pragma once

#include "engine/net/Messages.h"
#include "engine/net/ThroughputLimiter.h"
#include "engine/task/Task.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

struct LobbySession {
  CentralUserPeerInfo user;  // the account, once logged in
  std::string address;       // the same for all players behind one router
  bool isHere = true;
  engine::OwnedReader extra;  // the extra data of the current request
  // The name of the character that this player deleted last, reserved until the player disconnects: the player may be
  // about to create it anew, and friends write letters to it.
  std::string leftName;

  engine::Task<> lastRequest;  // the next one waits for it: see SessionLock
  int waitingRequests = 0;
  engine::ThroughputLimiter requests{2, 20};  // per second, and burst: faster than any player clicks

  bool HasLoggedIn() const { return !user.userId.empty(); }
  bool HasManyWaiting() const {  // more than a client ever sends at once
    constexpr int MANY = 10, MANY_OF_STRANGER = 4;
    return waitingRequests >= (HasLoggedIn() ? MANY : MANY_OF_STRANGER);
  }
};

// Serialises a session's requests, so that none sees another half done. The task that answers one makes its lock when
// the request arrives, and drops it with the response: then the next one's turn has come.
class SessionLock {
 public:
  explicit SessionLock(LobbySession& session)
      : session_(session), before_(std::exchange(session.lastRequest, done_.Result())) {
    ++session_.waitingRequests;
  }
  ~SessionLock() {
    --session_.waitingRequests;
    done_.Set();
  }
  SessionLock(const SessionLock&) = delete;
  bool HasCome() const { return before_.IsDone(); }

 private:
  LobbySession& session_;
  engine::Completion<void> done_;
  engine::Task<> before_;
};

}  // namespace Kalvora::MMO
