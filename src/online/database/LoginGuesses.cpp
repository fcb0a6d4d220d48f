#include "online/database/LoginGuesses.h"

#include <cmath>

#include "engine/object/App.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

using engine::Task;

// Seconds. A common password is one of a few thousand: ten machines don't get so many looked at in a month. Where its
// owner has been, he may be the next to try: there it takes no longer than he would wait. Whoever asks gives up sooner.
static constexpr double FORGOTTEN_AFTER = 4 * 3600, LONGEST_PAUSE = FORGOTTEN_AFTER, LONGEST_PAUSE_AT_HIS = 600,
                        PATIENCE = 20;

static double Now() { return engine::App::Current().time.realTime; }

std::string LoginGuesses::KeyOf(const std::string& account, const std::string& address) {
  return DigestOf(account + '\0' + address);
}

void LoginGuesses::ForgetOld(double now) {
  triesSweeper_.Sweep(tries_,
                      [&](const auto& each) { return now - each.second.next > FORGOTTEN_AFTER * each.second.count; });
  constexpr double ALL_HAVE_MORE = 900;  // seconds: as many tries as in the beginning
  strangersSweeper_.Sweep(strangers_, [&](const auto& each) {
    return each.second->waiting.empty() && now - each.second->last > ALL_HAVE_MORE;
  });
}

Task<bool> LoginGuesses::Turn(std::string account, std::string address, bool isKnownThere) {
  constexpr int FREE = 5;
  const double now = Now(), until = now + PATIENCE;
  ForgetOld(now);
  Tries& tries = tries_.try_emplace(KeyOf(account, address), Tries{.next = now}).first->second;
  // One after the other: if all were at once, whoever rests for a while would begin anew.
  if (const int forgotten = static_cast<int>((now - tries.next) / FORGOTTEN_AFTER); forgotten > 0)
    tries = {std::max(0, tries.count - forgotten), now};
  const double turn = std::max(now, tries.next);
  if (turn > until) co_return false;
  const int before = tries.count++, beyond = tries.count - FREE;
  const double longest = isKnownThere ? LONGEST_PAUSE_AT_HIS : LONGEST_PAUSE;
  tries.next = turn + (beyond > 0 ? std::min(longest, std::exp2(beyond - 1)) : 0);
  if (turn > now) co_await engine::Delay(static_cast<int64_t>((turn - now) * 1000), engine::Clock::Real);
  if (isKnownThere) co_return true;

  std::shared_ptr<Strangers>& place = strangers_[KeyOf(account, {})];
  if (!place) place = std::make_shared<Strangers>();
  const std::shared_ptr<Strangers> strangers = place;
  struct Waiting {
    Waiting(std::shared_ptr<Strangers> all, int tries) : all(std::move(all)), own(this->all->waiting.insert(tries)) {}
    ~Waiting() { all->waiting.erase(own); }
    std::shared_ptr<Strangers> all;
    std::multiset<int>::iterator own;
  };
  const Waiting waiting(strangers, before);
  while (!strangers->tries.HasLeft(Now()) || *strangers->waiting.begin() < before) {
    if (Now() > until) co_return false;
    co_await engine::NextFrame();
  }
  strangers->tries.Take(1);
  strangers->last = Now();
  co_return true;
}

void LoginGuesses::WasRight(const std::string& account, const std::string& address) {
  tries_.erase(KeyOf(account, address));
}

}  // namespace Kalvora::MMO
