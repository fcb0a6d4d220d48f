#include "online/database/LoginGuesses.h"

#include <cmath>

#include "engine/object/App.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

using engine::Task;

// Seconds. With a guess every ten, a common password would be found within a day; whoever asks gives up sooner than the
// longest pause ends.
static constexpr double FORGOTTEN_AFTER = 900, LONGEST_PAUSE = 600, PATIENCE = 20;

static double Now() { return engine::App::Current().time.realTime; }

std::string LoginGuesses::KeyOf(const std::string& account, const std::string& address) {
  return DigestOf(account + '\0' + address);
}

void LoginGuesses::ForgetOld(double now) {
  triesSweeper_.Sweep(tries_, [&](const auto& each) { return now - each.second.next > FORGOTTEN_AFTER; });
  strangersSweeper_.Sweep(strangers_, [&](const auto& each) {
    return each.second->waiting.empty() && now - each.second->last > FORGOTTEN_AFTER;
  });
}

Task<bool> LoginGuesses::Turn(std::string account, std::string address, bool isKnownThere) {
  constexpr int FREE = 5;
  const double now = Now(), until = now + PATIENCE;
  ForgetOld(now);
  Tries& tries = tries_.try_emplace(KeyOf(account, address), Tries{.next = now}).first->second;
  if (now - tries.next > FORGOTTEN_AFTER) tries = {};
  const double turn = std::max(now, tries.next);
  if (turn > until) co_return false;
  const int before = tries.count++, beyond = tries.count - FREE;
  tries.next = turn + (beyond > 0 ? std::min(LONGEST_PAUSE, std::exp2(beyond - 1)) : 0);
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
