#include "core/GenericUtils.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "inventory/ItemStacks.h"
#include "online/database/DatabaseStore.h"
#include "online/database/StoredRecords.h"

namespace Kalvora::MMO {

static int64_t Now() { return engine::App::Current().time.UnixSeconds(); }

// The column hasItems sorts the letters: 0 for no attachment, otherwise higher for more. Items count more than any
// gold, and gold by its digits: otherwise an attacker could bury a friend's gift under thousands of letters with one
// coin each.
static int64_t WorthOf(const Mail& mail) {
  constexpr int64_t THINGS = 100;
  if (!mail.HaveItemsToClaim()) return 0;
  const bool isGoldAlone = mail.cash == 0 && mail.currencies.empty() && mail.items.empty();
  return isGoldAlone ? std::ssize(engine::Str(mail.gold)) : THINGS;
}

// Empty when the account has no such mail, or has deleted it.
Mail DatabaseStore::FindMail(const std::string& mailId, const std::string& userId) {
  RowsReader row = Run("SELECT * FROM mails WHERE id = ? AND receiverId = ?", {mailId, userId});
  Mail mail;
  if (!row.Read()) return mail;
  mail.id = mailId;
  mail.eventId = row.GetString("eventId");
  mail.senderId = row.GetString("senderId");
  mail.senderName = row.GetString("senderName");
  mail.receiverId = userId;
  mail.title = row.GetString("title");
  mail.content = row.GetString("content");
  mail.gold = row.GetInt32("gold");
  mail.cash = row.GetInt32("cash");
  if (!Unpack(row.GetBlob("currencies"), mail.currencies) || !Unpack(row.GetBlob("items"), mail.items))
    throw DatabaseError(engine::Str("what mail ", mailId, " holds is damaged"));
  mail.sentTimestamp = row.GetInt64("sentTimestamp");
  mail.readTimestamp = row.GetInt64("readTimestamp");
  mail.claimTimestamp = row.GetInt64("claimTimestamp");
  mail.isRead = mail.readTimestamp != 0;
  mail.isClaim = mail.claimTimestamp != 0;
  return mail;
}

// ---------------------------------------------------------------- the mail box

// Lists the letters of an account; new ones are unread, or still have an attachment. When there are too many to show,
// those with attachments go first, so that spam can't bury them, then the latest. The index mailsByItems has that
// order: otherwise MariaDB would scan all letters each time.
MailListResp DatabaseStore::MailList(const MailListReq& asked) {
  MailListResp answer;
  RowsReader rows =
      Run("SELECT * FROM (SELECT id, senderName, title, readTimestamp, claimTimestamp, sentTimestamp FROM mails WHERE "
          "receiverId = ? AND (? = 0 OR readTimestamp = 0 OR hasItems > 0) "
          "ORDER BY hasItems DESC, sentTimestamp DESC, id DESC LIMIT 200) AS shown "
          "ORDER BY sentTimestamp DESC, id",
          {asked.UserId, asked.OnlyNewMails});
  while (rows.Read())
    answer.List.push_back({.id = rows.GetString("id"),
                           .senderName = rows.GetString("senderName"),
                           .title = rows.GetString("title"),
                           .isRead = rows.GetInt64("readTimestamp") != 0,
                           .isClaim = rows.GetInt64("claimTimestamp") != 0,
                           .sentTimestamp = rows.GetInt64("sentTimestamp")});
  return answer;
}
GetMailNotificationCountResp DatabaseStore::GetMailNotificationCount(const GetMailNotificationCountReq& asked) {
  return {static_cast<int32_t>(MailList({asked.UserId, true}).List.size())};
}

GetMailResp DatabaseStore::GetMail(const GetMailReq& asked) {
  GetMailResp answer{FindMail(asked.MailId, asked.UserId)};
  if (answer.Mail.id.empty()) throw StoreRefusal("there is no such mail");
  return answer;
}

// ---------------------------------------------------------------- one mail

SendMailResp DatabaseStore::SendMail(const SendMailReq& asked) {
  const Mail& mail = asked.Mail;
  if (!Run("SELECT id FROM users WHERE id = ?", {asked.ReceiverId}).HasRows())
    return {.Error = UITextKeys::UI_ERROR_MAIL_SEND_NO_RECEIVER};
  if (mail.gold < 0 || mail.cash < 0) return {.Error = UITextKeys::UI_ERROR_MAIL_SEND_NOT_ALLOWED};
  // Refuses the letter while too many of this sender are unread or not emptied in that box: no player can fill
  // another's.
  constexpr int64_t MAX_OF_ONE_PLAYER = 20;
  const bool isPlayers = Run("SELECT id FROM users WHERE id = ?", {mail.senderId}).HasRows();
  if (isPlayers && Find("letter",
                        "SELECT COUNT(*) FROM mails WHERE receiverId = ? AND senderId = ? AND "
                        "(hasItems > 0 OR (readTimestamp = 0 AND claimTimestamp = 0))",
                        {asked.ReceiverId, mail.senderId})
                           .GetInt64(0) >= MAX_OF_ONE_PLAYER)
    return {.Error = UITextKeys::UI_ERROR_ANOTHER_CHARACTER_WILL_OVERWHELMING};
  // Deletes letters without attachments beyond the length of the list. Read and unread ones are counted apart, and of
  // the unread ones those of the busiest senders go first. Of thousands only the oldest are examined.
  for (const bool isRead : {false, true}) {
    RowsReader old = Run(
        "SELECT id FROM (SELECT id, senderId, readTimestamp, sentTimestamp FROM mails WHERE receiverId = ? AND "
        "hasItems = 0 ORDER BY sentTimestamp LIMIT 500) AS oldest WHERE (readTimestamp != 0) = ? "
        "ORDER BY CASE WHEN readTimestamp = 0 THEN COUNT(*) OVER (PARTITION BY senderId) END, sentTimestamp DESC, id "
        "LIMIT 10 OFFSET 199",
        {asked.ReceiverId, isRead});
    while (old.Read()) Run("DELETE FROM mails WHERE id = ?", {old.GetString(0)});
  }
  Run("INSERT INTO mails (id, receiverId, eventId, senderId, senderName, title, content, gold, cash, currencies, "
      "items, hasItems, sentTimestamp) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
      {GenericUtils::GetUniqueId(), asked.ReceiverId, mail.eventId, mail.senderId, mail.senderName, mail.title,
       mail.content, mail.gold, mail.cash, Pack(mail.currencies), Pack(mail.items), WorthOf(mail), Now()});
  return {};
}

// Mails the content of a building to its builder's account. Each letter has a few items, since a character needs room
// for all of them to take one.
void DatabaseStore::SendBack(const ReturnedItems& returned) {
  constexpr size_t IN_ONE_LETTER = 5;
  RowsReader owner =
      Run("SELECT userId FROM characters WHERE id = ? UNION SELECT userId FROM formerCharacters WHERE id = ?",
          {returned.CharacterId, returned.CharacterId});
  if (!owner.Read()) return;
  Mail letter;
  letter.senderName = returned.BuildingTitle;
  letter.title = "What was in it";
  for (size_t i = 0; i < returned.Items.size(); ++i) {
    letter.items.push_back(returned.Items[i]);
    if (letter.items.size() < IN_ONE_LETTER && i + 1 < returned.Items.size()) continue;
    SendMail({owner.GetString(0), letter});
    letter.items.clear();
  }
}

UpdateReadMailStateResp DatabaseStore::UpdateReadMailState(const UpdateReadMailStateReq& asked) {
  if (FindMail(asked.MailId, asked.UserId).id.empty()) return {.Error = UITextKeys::UI_ERROR_MAIL_READ_NOT_ALLOWED};
  Run("UPDATE mails SET readTimestamp = ? WHERE id = ? AND readTimestamp = 0", {Now(), asked.MailId});
  return {.Mail = FindMail(asked.MailId, asked.UserId)};
}

UpdateClaimMailItemsStateResp DatabaseStore::UpdateClaimMailItemsState(const UpdateClaimMailItemsStateReq& asked) {
  const Mail mail = FindMail(asked.MailId, asked.UserId);
  if (mail.id.empty()) return {.Error = UITextKeys::UI_ERROR_MAIL_CLAIM_NOT_ALLOWED};
  if (mail.isClaim) return {.Error = UITextKeys::UI_ERROR_MAIL_CLAIM_ALREADY_CLAIMED};
  if (given_) {
    const PlayerCharacterData* character = Sent(given_->CharacterId);
    if (character && CharacterDataExtension::IncreasingItemsWillOverwhelming(*character, mail.items))
      return {.Error = UITextKeys::UI_ERROR_MAIL_CLAIM_WILL_OVERWHELMING};
    given_->Gold = GenericUtils::Increase(given_->Gold, mail.gold);
    given_->Items.insert(given_->Items.end(), mail.items.begin(), mail.items.end());
    given_->Currencies.insert(given_->Currencies.end(), mail.currencies.begin(), mail.currencies.end());
  }
  if (mail.cash != 0) ChangeCash({asked.UserId, mail.cash});
  Run("UPDATE mails SET claimTimestamp = ?, hasItems = 0 WHERE id = ?", {Now(), asked.MailId});
  return {.Mail = FindMail(asked.MailId, asked.UserId)};
}

UpdateDeleteMailStateResp DatabaseStore::UpdateDeleteMailState(const UpdateDeleteMailStateReq& asked) {
  if (FindMail(asked.MailId, asked.UserId).id.empty()) return {.Error = UITextKeys::UI_ERROR_MAIL_DELETE_NOT_ALLOWED};
  Run("DELETE FROM mails WHERE id = ?", {asked.MailId});
  return {};
}

}  // namespace Kalvora::MMO
