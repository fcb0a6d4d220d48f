// A player in the lobby: a stranger until logged in. The central server keeps one for each connection. Tasks that
// answer a session hold it as well, and look after each wait whether the session is still here.
#pragma once

#include "engine/net/Messages.h"
#include "engine/net/ThroughputLimiter.h"
#include "engine/task/Task.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

struct LobbySession {
  CentralUserPeerInfo user;  // the account that the session has logged in to
  std::string address;       // the same for all who share a house
  bool isHere = true;
  engine::OwnedReader extra;  // what came behind the request that is being answered
  // The name of the character that this player deleted last. He may be about to make it anew: until he leaves, no other
  // player gets the name, with the letters that friends write to it.
  std::string leftName;

  engine::Task<> lastRequest;  // the next one waits for it: see SessionLock
  int waitingRequests = 0;
  engine::ThroughputLimiter requests{2, 20};  // a second, and at once: no player clicks quicker

  bool HasLoggedIn() const { return !user.userId.empty(); }
  bool HasManyWaiting() const {  // more than a player's program ever sends at once
    constexpr int MANY = 10, MANY_OF_STRANGER = 4;
    return waitingRequests >= (HasLoggedIn() ? MANY : MANY_OF_STRANGER);
  }
};

// A session's requests are answered one after the other, so that none meets another half done. The task that answers
// one makes its turn when the request arrives, and drops it with the answer: then the next one's turn has come.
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
