#include "online/database/FailedLogins.h"

#include "engine/object/App.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

static double Now() { return engine::App::Current().time.realTime; }

// A digest, so that a long name takes no more memory than any other.
static std::string KeyOf(const std::string& account, const std::string& address) {
  return DigestOf(account + '\0' + address);
}

bool FailedLogins::MayTry(const std::string& account, const std::string& address) {
  const std::string key = KeyOf(account, address);
  const bool wasOpened = opened_.contains(key) || opened_.contains(KeyOf(account, {}));
  return atAccount_.Of(key, Now()).HasOne(Now()) && (wasOpened || fromAddress_.Of(address, Now()).HasOne(Now()));
}
void FailedLogins::AddFailure(const std::string& account, const std::string& address) {
  atAccount_.Of(KeyOf(account, address), Now()).Owe(Now());
  fromAddress_.Of(address, Now()).Owe(Now());
}
std::string FailedLogins::AddSuccess(const std::string& account, const std::string& address) {
  const std::string opened = KeyOf(account, address);
  Remember(opened);
  return opened;
}
void FailedLogins::Remember(const std::string& opened) {
  constexpr double MONTH = 30 * 86400;
  openedSweeper_.Sweep(opened_, [](const auto& each) { return each.second < Now() - MONTH; });
  opened_[opened] = Now();
}

}  // namespace Kalvora::MMO
