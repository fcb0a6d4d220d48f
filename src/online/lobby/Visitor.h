// Somebody in the lobby: a stranger, until he has logged in. The central server keeps one for each connection, and
// whoever answers him holds it: he may be gone after each wait.
#pragma once

#include <optional>

#include "engine/net/Allowance.h"
#include "engine/net/Messages.h"
#include "engine/task/Task.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

struct Visitor {
  CentralUserPeerInfo user;  // whom he has logged in as
  std::string address;       // where he comes from; who shares a house has the same
  bool isHere = true;
  engine::OwnedReader extra;  // what came behind the request that is being answered
  std::string mark;           // goes back behind the answer: see HandleRequestUserLogin
  // The hero whom he has deleted last was called so, as others read and see it. He may be about to make him anew:
  // while he is here, nobody else's program snatches the name, and the letters that friends write to it.
  std::optional<std::pair<std::string, std::string>> leftName;

  engine::Task<> lastRequest;  // the next one waits for it: see VisitorsTurn
  int waitingRequests = 0;
  engine::Allowance requests{2, 20};  // the database has others to serve as well

  bool HasLoggedIn() const { return !user.userId.empty(); }
  bool HasManyWaiting() const {  // no player asks for so much at once
    constexpr int MANY = 10, MANY_OF_STRANGER = 4;
    return waitingRequests >= (HasLoggedIn() ? MANY : MANY_OF_STRANGER);
  }
};

// What a visitor asks for is done one after the other: nothing he does meets itself half done. Whoever answers a
// request holds its turn from when it comes in; the next one's has come when he lets go.
class VisitorsTurn {
 public:
  explicit VisitorsTurn(Visitor& visitor)
      : visitor_(visitor), before_(std::exchange(visitor.lastRequest, done_.Result())) {
    ++visitor_.waitingRequests;
  }
  ~VisitorsTurn() {
    --visitor_.waitingRequests;
    done_.Set();
  }
  VisitorsTurn(const VisitorsTurn&) = delete;
  bool HasCome() const { return before_.IsDone(); }

 private:
  Visitor& visitor_;
  engine::Completion<void> done_;
  engine::Task<> before_;
};

}  // namespace Kalvora::MMO
