// Passwords are hashed slowly, beside the frame loop. Who tries many at one account has to wait longer and longer.
#include <cmath>
#include <thread>

#include "engine/object/App.h"
#include "engine/task/Aside.h"
#include "online/database/DatabaseService.h"
#include "online/database/PasswordHashing.h"

namespace Kalvora::MMO {

using engine::AckCode;

static AckCode CodeOf(KeptAnswer::Result result) {
  if (result == KeptAnswer::Result::Kept) return AckCode::Success;
  return result == KeptAnswer::Result::NotNow ? AckCode::Timeout : AckCode::Error;
}

// Seconds until the next guess at this account has its turn. Names that nobody has are treated alike.
double DatabaseService::WaitForGuess(size_t account) {
  constexpr double FORGOTTEN_AFTER = 900, LONGEST_PAUSE = 10;
  constexpr size_t FEW = 10'000;
  constexpr int FREE = 5;
  const double now = engine::App::Current().time.realTime;
  const auto isOld = [&](const Guesses& guesses) { return now - guesses.next > FORGOTTEN_AFTER; };
  if (guesses_.size() >= forgetGuessesAt_) {
    std::erase_if(guesses_, [&](const auto& entry) { return isOld(entry.second); });
    forgetGuessesAt_ = std::max(FEW, 2 * guesses_.size());
  }
  Guesses& guesses = guesses_.try_emplace(account, Guesses{.next = now}).first->second;
  if (isOld(guesses)) guesses = {};
  const double turn = std::max(now, guesses.next);
  if (turn - now > 2 * LONGEST_PAUSE) return turn - now;  // it has none
  const int beyond = ++guesses.count - FREE;
  guesses.next = turn + (beyond > 0 ? std::min(LONGEST_PAUSE, std::exp2(beyond - 1)) : 0);
  return turn - now;
}

// Half of the machine is left to those who play. Nothing when so many wait that whoever asks would have given up.
template <class Work>
engine::Task<std::optional<std::invoke_result_t<Work>>> DatabaseService::Hash(Work work) {
  constexpr int MOST_WAITING = 200;
  struct Place {
    explicit Place(int& count) : count(++count) {}
    ~Place() { --count; }
    int& count;
  };
  if (waitingHashes_ >= MOST_WAITING) co_return std::nullopt;
  const Place waiting(waitingHashes_);
  const int most = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  while (runningHashes_ >= most) co_await engine::NextFrame();
  const Place running(runningHashes_);
  co_return co_await engine::Aside(std::move(work));
}

engine::Task<> DatabaseService::ValidateUserLogin(engine::RequestHandlerData /*data*/, ValidateUserLoginReq asked,
                                                  engine::RequestResult<ValidateUserLoginResp> result) {
  constexpr double TOO_LONG = 20;
  const size_t account = std::hash<std::string>()(DatabaseStore::KeyOf(asked.Username));
  const double wait = WaitForGuess(account);
  if (wait > TOO_LONG) co_return result(AckCode::Error);
  if (wait > 0) co_await engine::Delay(static_cast<int64_t>(wait * 1000), engine::Clock::Real);

  const auto login = std::make_shared<DatabaseStore::StoredLogin>();
  const Result found =
      co_await Do("ValidateUserLogin", [this, login, name = asked.Username] { *login = store_->FindLogin(name); });
  if (found != Result::Kept) co_return result(CodeOf(found));
  const auto fits = co_await Hash(
      [password = asked.Password, hash = login->password] { return PasswordHashing::PasswordVerify(password, hash); });
  if (!fits) co_return result(AckCode::Timeout);
  if (!*fits || login->userId.empty()) co_return result(AckCode::Success);
  guesses_.erase(account);
  result(AckCode::Success, {login->userId});
}

engine::Task<> DatabaseService::CreateUserLogin(engine::RequestHandlerData /*data*/, CreateUserLoginReq asked,
                                                engine::RequestResult<engine::EmptyMessage> result) {
  const auto hash = co_await Hash([password = asked.Password] { return PasswordHashing::PasswordHash(password); });
  if (!hash) co_return result(AckCode::Timeout);
  result(CodeOf(co_await Do("CreateUserLogin", [this, asked, hash] { store_->CreateUserLogin(asked, *hash); })));
}

}  // namespace Kalvora::MMO
