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
  bool keepsPlace = false;    // since he has logged in once, also when he logs out
  engine::OwnedReader extra;  // what came behind the request that is being answered
  std::string mark;           // goes back behind the answer: see HandleRequestUserLogin
  // The hero whom he has deleted last was called so, as others read and see it. He may be about to make him anew:
  // while he is here, nobody else's program snatches the name, and the letters that friends write to it.
  std::optional<std::pair<std::string, std::string>> leftName;

  engine::Task<> lastRequest;  // what he asks for is done one after the other: nothing he does meets itself half done
  int waitingRequests = 0;
  engine::Allowance requests{2, 20};  // the database has others to serve as well

  bool HasLoggedIn() const { return !user.userId.empty(); }
};

}  // namespace Kalvora::MMO
