// Authentication, behind the rate limits of FailedLogins.h. Passwords are hashed slowly, in the background, on half of
// the machine's cores: the other half is left to the maps.
#include "core/localisation/UITextKeys.h"
#include "engine/task/RunInBackground.h"
#include "online/database/DatabaseService.h"
#include "online/database/PasswordHashing.h"
#include "online/database/SaltedPasswords.h"

namespace Kalvora::MMO {

using engine::AckCode;

static AckCode CodeOf(SaveResult::Result result) {
  if (result == SaveResult::Result::Committed) return AckCode::Success;
  return result == SaveResult::Result::NotNow ? AckCode::Timeout : AckCode::Error;
}

// The rest of a login request is the player's address, as raw bytes: ReadText would repair them as UTF-8.
static std::string ReadAddress(engine::ByteReader& reader) {
  const std::span<const uint8_t> bytes = reader.ReadBytes(reader.Left());
  return {bytes.begin(), bytes.end()};
}

// The reason for the player follows the empty response.
template <class Answered>
static void Refuse(const engine::RequestResult<Answered>& result, UITextKeys why) {
  result(AckCode::Error, {}, [why](ByteWriter& writer) { writer.Write(why); });
}

engine::Task<> DatabaseService::ValidateUserLogin(engine::RequestHandlerData data, ValidateUserLoginReq asked,
                                                  engine::RequestResult<ValidateUserLoginResp> result) {
  const std::string account = DatabaseStore::KeyOf(asked.Username), address = ReadAddress(data.reader);
  if (!failedLogins_.MayTry(account, address)) co_return Refuse(result, UITextKeys::UI_ERROR_TOO_MANY_WRONG_LOGINS);
  auto turn = co_await hashing_.Turn(address);
  if (!turn) co_return Refuse(result, UITextKeys::UI_ERROR_MANY_LOG_IN);
  const auto login = std::make_shared<DatabaseStore::StoredLogin>();
  const Result found =
      co_await LookUp("ValidateUserLogin", [this, login, name = asked.Username] { *login = store_->FindLogin(name); });
  if (found != Result::Committed) co_return result(CodeOf(found));
  const bool fits = co_await engine::RunInBackground(
      [password = asked.Password, hash = login->password] { return PasswordHashing::PasswordVerify(password, hash); });
  if (!fits || login->userId.empty()) {
    failedLogins_.AddFailure(account, address);
    co_return result(AckCode::Success);
  }
  SaveOpened(failedLogins_.AddSuccess(account, address));
  // Tokens name the account by its id. They can't be guessed, so they aren't tied to an address: many players reach the
  // lobby and the maps from different ones.
  SaveOpened(failedLogins_.AddSuccess(login->userId, {}));
  result(AckCode::Success, {login->userId});

  if (!IsMd5(login->password)) co_return;
  const std::string newHash =
      co_await engine::RunInBackground([password = asked.Password] { return PasswordHashing::PasswordHash(password); });
  co_await Do("ValidateUserLogin", [this, login, newHash] { store_->ReplacePassword(*login, newHash); });
}

void DatabaseService::SaveOpened(const std::string& opened) {
  Do("SaveOpened", [this, opened] { store_->SaveOpened(opened); }).Forget();
}

engine::Task<> DatabaseService::CreateUserLogin(engine::RequestHandlerData data, CreateUserLoginReq asked,
                                                engine::RequestResult<engine::EmptyMessage> result) {
  const std::string address = ReadAddress(data.reader);
  auto turn = co_await hashing_.Turn(address);
  if (!turn) co_return Refuse(result, UITextKeys::UI_ERROR_MANY_LOG_IN);
  const std::string hash =
      co_await engine::RunInBackground([password = asked.Password] { return PasswordHashing::PasswordHash(password); });
  turn.reset();
  const Result made = co_await Do("CreateUserLogin", [this, asked, hash] { store_->CreateUserLogin(asked, hash); });
  if (made == Result::Committed) SaveOpened(failedLogins_.AddSuccess(DatabaseStore::KeyOf(asked.Username), address));
  result(CodeOf(made));
}

// A map server sends the proof of a token, and before the address the challenge that it answers.
engine::Task<> DatabaseService::ValidateAccessToken(engine::RequestHandlerData data, ValidateAccessTokenReq asked,
                                                    engine::RequestResult<ValidateAccessTokenResp> result) {
  const std::string challenge = data.reader.ReadText();
  const std::string address = ReadAddress(data.reader);
  if (!failedLogins_.MayTry(asked.UserId, address)) co_return result(AckCode::Error);
  const auto answer = std::make_shared<ValidateAccessTokenResp>();
  const Result found = co_await LookUp("ValidateAccessToken", [this, answer, asked, challenge] {
    *answer = store_->ValidateAccessToken(asked, challenge);
  });
  if (found == Result::Committed && answer->IsPass) failedLogins_.AddSuccess(asked.UserId, {});
  if (found == Result::Committed && !answer->IsPass) failedLogins_.AddFailure(asked.UserId, address);
  result(CodeOf(found), *answer);
}

}  // namespace Kalvora::MMO
