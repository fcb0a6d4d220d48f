// Counts wrong passwords and tokens, so that nobody finds the right one by trying. Right ones cost nothing, and what is
// tried at an account from one address keeps nobody out of it at another. Names without an account count like all
// others.
#pragma once

#include "engine/net/KeyedRateLimiter.h"

namespace Kalvora::MMO {

class FailedLogins {
 public:
  // account: a name or an id, as it was given. False: there were too many wrong ones, this isn't to be looked at.
  bool MayTry(const std::string& account, const std::string& address);
  void WasWrong(const std::string& account, const std::string& address);
  // Without an address: wherever it is opened from next. The answer is for Remember, after the next start.
  std::string WasRight(const std::string& account, const std::string& address);
  void Remember(const std::string& opened);

 private:
  // A common password is one of a few thousand. Six tries a day are 200 in a month, and 2,000 from ten machines. Thirty
  // at once are more than a player has patience for who has forgotten the password.
  engine::KeyedRateLimiter<std::string> atAccount_{{30, 1.0 / (4 * 3600)}};
  // Against an attacker who tries the same password at many accounts. A school of two hundred may come at once and all
  // mistype, and three hundred times in a day.
  engine::KeyedRateLimiter<std::string> fromAddress_{{200, 1.0 / 300}};
  // When an account was last opened from an address, or from any. There its player comes in also when a neighbour has
  // used up what the address had.
  std::unordered_map<std::string, double> opened_;
  engine::Sweeper openedSweeper_{1000};
};

}  // namespace Kalvora::MMO
