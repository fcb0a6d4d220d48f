// Registration and login. Only registering reveals whether a name is taken.
#include "core/localisation/UITextKeys.h"
#include "engine/base/Signatures.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/database/PasswordHashing.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/LobbySession.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;

// The reason that the database service gives for refusing a request.
template <class Record>
static UITextKeys RefusalReason(const engine::Answer<Record>& refused, UITextKeys otherwise) {
  const auto why = refused.data.reader.template Read<UITextKeys>();
  return why == UITextKeys::NONE ? otherwise : why;
}

// ---------------------------------------------------------------- login and logout

Task<> CentralNetworkManager::HandleRequestUserLogin(LobbySession& session, const RequestUserLoginMessage& asked,
                                                     ResponseUserLoginMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (disableDefaultLogin) co_return;
  const auto found = co_await database->ValidateUserLoginAsync({asked.username, asked.password}, session.address);
  if (found.code == AckCode::Error) answer.message = RefusalReason(found, answer.message);
  if (found.code != AckCode::Success) co_return;
  answer.message = UITextKeys::UI_ERROR_INVALID_USERNAME_OR_PASSWORD;
  if (found.response.UserId.empty()) co_return;
  answer = co_await LogIn(session.user.connectionId, found.response.UserId);
}

Task<> CentralNetworkManager::HandleRequestValidateAccessToken(LobbySession& session,
                                                               const RequestValidateAccessTokenMessage& asked,
                                                               ResponseValidateAccessTokenMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_INVALID_USER_TOKEN;
  if (asked.userId.empty() || asked.accessToken.empty()) co_return;
  const auto found = co_await database->ValidateAccessTokenAsync({asked.userId, asked.accessToken}, session.address);
  if (found.code == AckCode::Timeout) answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!found.response.IsPass) co_return;
  static_cast<ResponseUserLoginMessage&>(answer) = co_await LogIn(session.user.connectionId, asked.userId);
}

Task<ResponseUserLoginMessage> CentralNetworkManager::LogIn(ConnectionId connection, std::string userId) {
  const auto refuse = [](UITextKeys why, int64_t unbanTime = 0) {
    return ResponseUserLoginMessage{{why}, {}, {}, unbanTime};
  };
  const auto found = sessions_.find(connection);
  if (found == sessions_.end()) co_return refuse(UITextKeys::UI_ERROR_NOT_LOGGED_IN);
  const std::shared_ptr<LobbySession> session = found->second;
  if (session->HasLoggedIn() && session->user.userId != userId)
    co_return refuse(UITextKeys::UI_ERROR_ALREADY_LOGGED_IN);

  const auto ban = co_await database->GetUserUnbanTimeAsync({userId});
  if (ban.code != AckCode::Success) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  if (ban.response.UnbanTime > engine::App::Current().time.UnixSeconds())
    co_return refuse(UITextKeys::UI_ERROR_USER_BANNED, ban.response.UnbanTime);
  if (requireEmailVerification) {
    const auto email = co_await database->ValidateEmailVerificationAsync({userId});
    if (email.code != AckCode::Success) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
    if (!email.response.IsPass) co_return refuse(UITextKeys::UI_ERROR_EMAIL_NOT_VERIFIED);
  }

  // Each login makes a new token, and invalidates the old one.
  const std::string token = engine::NewSecret();
  const auto saved = co_await database->UpdateAccessTokenAsync({userId, token});
  if (saved.code != AckCode::Success) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  if (!session->isHere) co_return refuse(UITextKeys::UI_ERROR_NOT_LOGGED_IN);

  DisconnectWithText(userId, "UI_ERROR_ACCOUNT_LOGGED_IN_BY_OTHER", connection);
  if (!AdmitPlayer(connection, IN_LOBBY)) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  session->user = {connection, userId, token};
  co_return ResponseUserLoginMessage{{}, userId, token, 0};
}

void CentralNetworkManager::DisconnectWithText(const std::string& userId, std::string_view textKey,
                                               ConnectionId except) {
  for (const auto& [connection, session] : sessions_) {
    if (connection == except || session->user.userId != userId) continue;
    session->user = {.connectionId = connection};
    NetworkManager::DisconnectWithText(connection, textKey);
  }
}
Task<> CentralNetworkManager::LookAtRights(std::string userId) {
  const auto ban = co_await database->GetUserUnbanTimeAsync({userId});
  if (ban.response.UnbanTime > engine::App::Current().time.UnixSeconds())
    DisconnectWithText(userId, engine::Str("UI_LABEL_BANNED_UNTIL ", ban.response.UnbanTime));
}

Task<> CentralNetworkManager::HandleRequestUserLogout(LobbySession& session, const EmptyMessage&, EmptyMessage&) {
  if (!session.HasLoggedIn()) co_return;
  const std::string userId = std::exchange(session.user, {.connectionId = session.user.connectionId}).userId;
  co_await database->UpdateAccessTokenAsync({userId, engine::NewSecret()});  // no program has this one
}

// ---------------------------------------------------------------- a new account

// An account without an address could never be verified, and never log in.
static bool RequiresEmail(const CentralNetworkManager& central) {
  return central.requireEmail || central.requireEmailVerification;
}

Task<> CentralNetworkManager::HandleRequestRegisterRules(LobbySession&, const EmptyMessage&,
                                                         ResponseRegisterRulesMessage& answer) {
  answer.requireEmail = RequiresEmail(*this);
  co_return;
}

Task<> CentralNetworkManager::HandleRequestPacketVersion(LobbySession&, const EmptyMessage&,
                                                         ResponsePacketVersionMessage& answer) {
  answer.packetVersion = packetVersion;
  co_return;
}

Task<> CentralNetworkManager::HandleRequestUserRegister(LobbySession& session, const RequestUserRegisterMessage& asked,
                                                        ResponseUserRegisterMessage& answer) {
  constexpr size_t MAX_EMAIL = 254;  // no mail can be sent to longer ones
  const std::string name(engine::Trim(asked.username));
  const auto nameLength = static_cast<int64_t>(engine::Utf16Length(name));
  const auto passwordLength = static_cast<int64_t>(engine::Utf16Length(asked.password));
  const bool hasEmail = RequiresEmail(*this) || !asked.email.empty();
  if (nameLength < minUsernameLength) answer.message = UITextKeys::UI_ERROR_USERNAME_TOO_SHORT;
  else if (nameLength > maxUsernameLength) answer.message = UITextKeys::UI_ERROR_USERNAME_TOO_LONG;
  else if (passwordLength < minPasswordLength) answer.message = UITextKeys::UI_ERROR_PASSWORD_TOO_SHORT;
  else if (hasEmail && (asked.email.size() > MAX_EMAIL || !Email::IsValid(asked.email)))
    answer.message = UITextKeys::UI_ERROR_INVALID_EMAIL;
  if (answer.message != UITextKeys::NONE) co_return;

  const double now = engine::App::Current().time.realTime;
  if (!newAccounts_.Of(session.address, now).TakeOne(now))
    co_return void(answer.message = UITextKeys::UI_ERROR_TOO_MANY_TRIES);
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  const auto sameName = co_await database->FindUsernameAsync({name});
  if (sameName.code != AckCode::Success) co_return;
  if (sameName.response.FoundAmount > 0) co_return void(answer.message = UITextKeys::UI_ERROR_USERNAME_EXISTED);
  if (hasEmail) {
    const auto sameEmail = co_await database->FindEmailAsync({asked.email});
    if (sameEmail.code != AckCode::Success) co_return;
    if (sameEmail.response.FoundAmount > 0) co_return void(answer.message = UITextKeys::UI_ERROR_EMAIL_ALREADY_IN_USE);
  }
  const auto made = co_await database->CreateUserLoginAsync({name, asked.password, asked.email}, session.address);
  if (made.code == AckCode::Success) answer.message = UITextKeys::NONE;
  if (made.code == AckCode::Error)
    answer.message = RefusalReason(made, UITextKeys::UI_ERROR_USERNAME_EXISTED);  // since it was looked up
}

}  // namespace Kalvora::MMO
