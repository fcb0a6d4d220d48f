// Passwords are hashed slowly, beside the frame loop. Who tries many at one account has to wait longer and longer.
#include <cmath>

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
double DatabaseService::WaitForGuess(const std::string& account) {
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

engine::Task<> DatabaseService::ValidateUserLogin(engine::RequestHandlerData /*data*/, ValidateUserLoginReq asked,
                                                  engine::RequestResult<ValidateUserLoginResp> result) {
  constexpr double TOO_LONG = 20;
  const std::string account = DatabaseStore::KeyOf(asked.Username);
  const double wait = WaitForGuess(account);
  if (wait > TOO_LONG) co_return result(AckCode::Error);
  if (wait > 0) co_await engine::Delay(static_cast<int64_t>(wait * 1000), engine::Clock::Real);

  const auto login = std::make_shared<DatabaseStore::StoredLogin>();
  const Result found =
      co_await Do("ValidateUserLogin", [this, login, name = asked.Username] { *login = store_->FindLogin(name); });
  if (found != Result::Kept) co_return result(CodeOf(found));
  const bool fits = co_await engine::Aside(
      [password = asked.Password, hash = login->password] { return PasswordHashing::PasswordVerify(password, hash); });
  if (!fits || login->userId.empty()) co_return result(AckCode::Success);
  guesses_.erase(account);
  result(AckCode::Success, {login->userId});
}

engine::Task<> DatabaseService::CreateUserLogin(engine::RequestHandlerData /*data*/, CreateUserLoginReq asked,
                                                engine::RequestResult<engine::EmptyMessage> result) {
  const std::string hash =
      co_await engine::Aside([password = asked.Password] { return PasswordHashing::PasswordHash(password); });
  result(CodeOf(co_await Do("CreateUserLogin", [this, asked, hash] { store_->CreateUserLogin(asked, hash); })));
}

}  // namespace Kalvora::MMO
