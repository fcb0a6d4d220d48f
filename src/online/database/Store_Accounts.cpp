#include "core/GenericUtils.h"
#include "engine/object/App.h"
#include "online/database/AccessTokens.h"
#include "online/database/DatabaseStore.h"
#include "online/database/PasswordHashing.h"

namespace Kalvora::MMO {

// ---------------------------------------------------------------- logging in
// Tokens aren't stored, only their verification keys.

DatabaseStore::StoredLogin DatabaseStore::FindLogin(const std::string& username) {
  RowsReader rows = Run("SELECT id, password FROM users WHERE usernameKey = ?", {KeyOf(username)});
  return rows.Read() ? StoredLogin{rows.GetString("id"), rows.GetString("password")} : StoredLogin();
}
void DatabaseStore::ReplacePassword(const StoredLogin& login, const std::string& passwordHash) {
  Run("UPDATE users SET password = ? WHERE id = ? AND password = ?", {passwordHash, login.userId, login.password});
}

DatabaseStore::EmptyMessage DatabaseStore::CreateUserLogin(const CreateUserLoginReq& asked,
                                                           const std::string& passwordHash) {
  const std::string name(engine::Trim(asked.Username));
  if (name.empty() || asked.Password.empty()) throw StoreRefusal("an account needs a name and a password");
  // Command-line tools truncate a text at a zero byte (docs/hosting.md, MariaDB), and the rest may be another account's
  // name.
  if ((name + asked.Email).contains('\0')) throw StoreRefusal("an account's name and address are texts");
  if (!asked.Email.empty() && !Email::IsValid(asked.Email)) throw StoreRefusal("this is no e-mail address");
  const SqlValue emailKey = asked.Email.empty() ? SqlValue() : KeyOf(asked.Email);
  if (!asked.Email.empty() && FindEmail({asked.Email}).FoundAmount == 0)
    Run("UPDATE users SET emailKey = NULL WHERE emailKey = ?", {emailKey});  // of an unverified account
  Run("INSERT INTO users (id, username, usernameKey, password, email, emailKey, accessToken) "
      "VALUES (?, ?, ?, ?, ?, ?, '')",
      {GenericUtils::GetUniqueId(), name, KeyOf(name), passwordHash, asked.Email, emailKey});
  return {};
}

void DatabaseStore::SaveOpened(const std::string& opened) {
  Run("REPLACE INTO openings (opened, lastDay) VALUES (?, ?)", {opened, Today()});
}
std::vector<std::string> DatabaseStore::ReadOpened() {
  std::vector<std::string> all;
  for (RowsReader rows = Run("SELECT opened FROM openings"); rows.Read();) all.push_back(rows.GetString(0));
  return all;
}

ValidateAccessTokenResp DatabaseStore::ValidateAccessToken(const ValidateAccessTokenReq& asked,
                                                           const std::string& challenge) {
  RowsReader rows = Run("SELECT accessToken FROM users WHERE id = ?", {asked.UserId});
  return {rows.Read() && FitsKeyOfToken(rows.GetString(0), asked.AccessToken, challenge)};
}

DatabaseStore::EmptyMessage DatabaseStore::UpdateAccessToken(const UpdateAccessTokenReq& asked) {
  const std::string key = asked.AccessToken.empty() ? "" : KeyOfToken(asked.AccessToken);
  Change("account that isn't banned", "UPDATE users SET accessToken = ? WHERE id = ? AND unbanTime <= ?",
         {key, asked.UserId, engine::App::Current().time.UnixSeconds()});
  return {};
}

// ---------------------------------------------------------------- gold and cash

GoldResp DatabaseStore::GetGold(const GetGoldReq& asked) {
  return {Find("account", "SELECT gold FROM users WHERE id = ?", {asked.UserId}).GetInt32(0)};
}
GoldResp DatabaseStore::ChangeGold(const ChangeGoldReq& asked) {
  Change("account with so much gold, or room for it",
         "UPDATE users SET gold = gold + ? WHERE id = ? AND gold + ? BETWEEN 0 AND 2147483647",
         {asked.ChangeAmount, asked.UserId, asked.ChangeAmount});
  return GetGold({asked.UserId});
}

CashResp DatabaseStore::GetCash(const GetCashReq& asked) {
  return {Find("account", "SELECT cash FROM users WHERE id = ?", {asked.UserId}).GetInt32(0)};
}
CashResp DatabaseStore::ChangeCash(const ChangeCashReq& asked) {
  Change("account with so much cash, or room for it",
         "UPDATE users SET cash = cash + ? WHERE id = ? AND cash + ? BETWEEN 0 AND 2147483647",
         {asked.ChangeAmount, asked.UserId, asked.ChangeAmount});
  return GetCash({asked.UserId});
}

// ---------------------------------------------------------------- other fields of an account

GetUserLevelResp DatabaseStore::GetUserLevel(const GetUserLevelReq& asked) {
  return {Find("account", "SELECT userLevel FROM users WHERE id = ?", {asked.UserId}).GetByte(0)};
}
FindUsernameResp DatabaseStore::FindUsername(const FindUsernameReq& asked) {
  return {Find("account", "SELECT COUNT(*) FROM users WHERE usernameKey = ?", {KeyOf(asked.Username)}).GetInt64(0)};
}
// An e-mail address is taken when a verified account has it; any account counts only where the host verifies none. So
// typing another player's address doesn't block it.
FindEmailResp DatabaseStore::FindEmail(const FindEmailReq& asked) {
  return {Find("account",
               "SELECT COUNT(*) FROM users WHERE emailKey = ? AND (isEmailVerified = 1 OR NOT EXISTS "
               "(SELECT id FROM users WHERE isEmailVerified = 1))",
               {KeyOf(asked.Email)})
              .GetInt64(0)};
}
ValidateEmailVerificationResp DatabaseStore::ValidateEmailVerification(const ValidateEmailVerificationReq& asked) {
  return {Find("account", "SELECT isEmailVerified FROM users WHERE id = ?", {asked.UserId}).GetBoolean(0)};
}
GetUserUnbanTimeResp DatabaseStore::GetUserUnbanTime(const GetUserUnbanTimeReq& asked) {
  return {Find("account", "SELECT unbanTime FROM users WHERE id = ?", {asked.UserId}).GetInt64(0)};
}
DatabaseStore::EmptyMessage DatabaseStore::SetUserUnbanTimeByCharacterName(
    const SetUserUnbanTimeByCharacterNameReq& asked) {
  const std::string userId = GetUserIdByCharacterName({asked.CharacterName}).UserId;
  Change("character", "UPDATE users SET unbanTime = ? WHERE id = ?", {asked.UnbanTime, userId});
  if (asked.UnbanTime > engine::App::Current().time.UnixSeconds())  // map servers would still let the player in with it
    Run("UPDATE users SET accessToken = '' WHERE id = ?", {userId});
  return {};
}

}  // namespace Kalvora::MMO
