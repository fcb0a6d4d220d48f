// Brute-force protection: limits failed logins by account and address. Successful logins aren't limited, and attempts
// from one address don't lock an account for other addresses. Unknown account names count like all others.
#pragma once

#include "engine/net/KeyedRateLimiter.h"

namespace Kalvora::MMO {

class FailedLogins {
 public:
  // account: a name or an id, as given. False: too many failed logins, don't check this one.
  bool MayTry(const std::string& account, const std::string& address);
  void AddFailure(const std::string& account, const std::string& address);
  // Without an address: from the next one that logs in. The result is for Remember, after the next start.
  std::string AddSuccess(const std::string& account, const std::string& address);
  void Remember(const std::string& opened);

 private:
  // A common password is one of a few thousand. Six tries a day are 200 in a month, and 2,000 from ten machines. A
  // player who has forgotten the password gives up before thirty tries.
  engine::KeyedRateLimiter<std::string> atAccount_{{30, 1.0 / (4 * 3600)}};
  // Against password spraying: the same password tried at many accounts. A school of two hundred may log in at once and
  // all mistype, and three hundred times in a day.
  engine::KeyedRateLimiter<std::string> fromAddress_{{200, 1.0 / 300}};
  // When an account last logged in from an address, or from any. From there its player can log in also when a neighbour
  // has used up the address's limit.
  std::unordered_map<std::string, double> opened_;
  engine::Sweeper openedSweeper_{1000};
};

}  // namespace Kalvora::MMO
