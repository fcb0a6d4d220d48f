// Passwords are hashed slowly, beside the frame loop. Who tries many has to wait (LoginGuesses.h).
#include <thread>

#include "engine/object/App.h"
#include "engine/task/Aside.h"
#include "online/database/DatabaseService.h"
#include "online/database/PasswordHashing.h"
#include "online/database/SaltedPasswords.h"
#include "online/database/TurnToAsk.h"

namespace Kalvora::MMO {

using engine::AckCode;

static AckCode CodeOf(KeptAnswer::Result result) {
  if (result == KeptAnswer::Result::Kept) return AckCode::Success;
  return result == KeptAnswer::Result::NotNow ? AckCode::Timeout : AckCode::Error;
}

// A function that tells whether whoever asks now still waits. It gives up a little sooner than he does: after a restart
// a crowd comes at once, and a slow machine would only work for those who have given up already.
static std::function<bool()> StillWaits() {
  constexpr double PATIENCE = 25;
  const engine::Time& time = engine::App::Current().time;
  return [&time, until = time.realTime + PATIENCE] { return time.realTime <= until; };
}

// Does the slow work on a password, a few at a time: half of the machine is left to those who play, and of the rest one
// address gets half, so that nobody who logs in again and again, or makes many accounts, keeps others waiting. Nothing
// when so many wait that whoever asks would have given up; strangers can't take the last places.
template <class Work>
engine::Task<std::optional<std::invoke_result_t<Work>>> DatabaseService::Hash(Work work, std::string address,
                                                                              bool isKnown) {
  constexpr int MOST_WAITING = 200, MOST_STRANGERS = 150;  // for each that is hashed at a time: some ten seconds
  struct Place {
    explicit Place(int& count) : count(++count) {}
    ~Place() { --count; }
    int& count;
  };
  const int most = std::max(1, static_cast<int>(std::thread::hardware_concurrency()) / 2);
  std::erase_if(hashesFrom_, [](const auto& each) { return each.second.use_count() <= 1; });
  const auto stillWaits = StillWaits();
  while (!address.empty() && hashesFrom_[address].use_count() > std::max(1, most / 2)) {
    if (!stillWaits()) co_return std::nullopt;
    co_await engine::NextFrame();
  }
  if (!hashesFrom_[address]) hashesFrom_[address] = std::make_shared<int>();
  const std::shared_ptr<int> fromThere = hashesFrom_[address];
  std::erase_if(waitingHashes_, [](const auto& each) { return each.expired(); });
  if (std::ssize(waitingHashes_) >= most * (isKnown ? MOST_WAITING : MOST_STRANGERS)) co_return std::nullopt;
  const auto turn = std::make_shared<int>();
  waitingHashes_.push_back(turn);
  const auto isNext = [&] {
    while (waitingHashes_.front().expired()) waitingHashes_.pop_front();
    return waitingHashes_.front().lock() == turn;
  };
  while (runningHashes_ >= most || !isNext()) {
    if (!stillWaits()) co_return std::nullopt;
    co_await engine::NextFrame();
  }
  waitingHashes_.pop_front();
  const Place running(runningHashes_);
  co_return co_await engine::Aside(std::move(work));
}

// Behind the record stand his program's mark and where he comes from, behind the answer the mark for the next time.
engine::Task<> DatabaseService::ValidateUserLogin(engine::RequestHandlerData data, ValidateUserLoginReq asked,
                                                  engine::RequestResult<ValidateUserLoginResp> result) {
  const std::string mark = data.reader.ReadText();
  const std::span<const uint8_t> from = data.reader.ReadBytes(data.reader.Left());
  const std::string account = DatabaseStore::KeyOf(asked.Username), address(from.begin(), from.end());
  const std::string& place = mark.empty() ? address : mark;
  const auto login = std::make_shared<DatabaseStore::StoredLogin>();
  auto turn = co_await TurnToAsk("accounts", address, StillWaits());
  if (!turn) co_return result(AckCode::Timeout);
  const Result found = co_await Do("ValidateUserLogin", [this, login, name = asked.Username, address] {
    *login = store_->FindLogin(name, address);
  });
  turn.reset();
  if (found != Result::Kept) co_return result(CodeOf(found));
  if (!mark.empty() && mark != login->mark) co_return result(AckCode::Error);
  const bool isKnown = login->isKnownThere || !mark.empty();
  if (!co_await guesses_.Turn(account, place, isKnown)) co_return result(AckCode::Error);

  const auto fits = co_await Hash(
      [password = asked.Password, hash = login->password] { return PasswordHashing::PasswordVerify(password, hash); },
      address, isKnown);
  if (!fits) co_return result(AckCode::Timeout);
  if (!*fits || login->userId.empty()) co_return result(AckCode::Success);
  guesses_.WasRight(account, place);
  result(AckCode::Success, {login->userId}, [&](ByteWriter& writer) { writer.Write(login->mark); });

  std::optional<std::string> newHash;
  if (IsMd5(login->password))  // he has just said what it was made of
    newHash =
        co_await Hash([password = asked.Password] { return PasswordHashing::PasswordHash(password); }, address, true);
  co_await Do("ValidateUserLogin", [this, login, address, newHash] {
    store_->RememberPlace(login->userId, address);
    if (newHash) store_->ReplacePassword(*login, *newHash);
  });
}

// Behind the record stands where he comes from.
engine::Task<> DatabaseService::CreateUserLogin(engine::RequestHandlerData data, CreateUserLoginReq asked,
                                                engine::RequestResult<engine::EmptyMessage> result) {
  const std::span<const uint8_t> from = data.reader.ReadBytes(data.reader.Left());
  const auto hash = co_await Hash([password = asked.Password] { return PasswordHashing::PasswordHash(password); },
                                  std::string(from.begin(), from.end()));
  if (!hash) co_return result(AckCode::Timeout);
  result(CodeOf(co_await Do("CreateUserLogin", [this, asked, hash] { store_->CreateUserLogin(asked, *hash); })));
}

// Behind the record stand the question that a map server has asked, or nothing, and where the player comes from.
engine::Task<> DatabaseService::ValidateAccessToken(engine::RequestHandlerData data, ValidateAccessTokenReq asked,
                                                    engine::RequestResult<ValidateAccessTokenResp> result) {
  const std::string question = data.reader.ReadText();
  const auto answer = std::make_shared<ValidateAccessTokenResp>();
  const Result found = co_await Do("ValidateAccessToken", [this, answer, asked, question] {
    *answer = store_->ValidateAccessToken(asked, question);
  });
  result(CodeOf(found), *answer);
}

}  // namespace Kalvora::MMO
