#include "online/map/MMOServerMailMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/Refusal.h"
#include "engine/base/Text.h"
#include "entities/PlayerRateLimits.h"
#include "net/GameNetworkingConsts.h"
#include "online/map/MMOServerMailHandlers.h"
#include "online/map/MapPersistence.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;
using Types = DatabaseRequestTypes;
using Self = MMOServerMailMessageHandlers;

static const engine::Register<MMOServerMailMessageHandlers, MMOServerMailHandlers> registered;

Task<bool> MMOServerMailHandlers::SendMail(Mail mail) {
  MapPersistence& persistence = *gameObject->GetComponent<MapPersistence>();
  const std::string receiverId = mail.receiverId;
  co_return (co_await persistence.Ask({}, Types::RequestSendMail, {receiverId, std::move(mail)})).code ==
      AckCode::Success;
}

void Self::RegisterRequests(engine::NetworkLink& server) {
  using Consts = GameNetworkingConsts;
  Answer(server, Consts::MAIL_LIST, &Self::List);
  Answer(server, Consts::MAIL_NOTIFICATION, &Self::Count, PlayerMay::Look);
  Answer(server, Consts::READ_MAIL, &Self::Read);
  Answer(server, Consts::CLAIM_MAIL_ITEMS, &Self::Claim);
  Answer(server, Consts::CLAIM_ALL_MAILS_ITEMS, &Self::ClaimAll);
  Answer(server, Consts::DELETE_MAIL, &Self::Delete);
  Answer(server, Consts::DELETE_ALL_MAILS, &Self::DeleteAll);
  Answer(server, Consts::SEND_MAIL, &Self::Send);
}

MapPersistence& Self::Persistence() const { return *gameObject->GetComponent<MapPersistence>(); }

// The reason of a refusal; NONE: done.
template <class Answered>
static UITextKeys ReasonIn(const Answered& answer) {
  if (answer.response.Error != UITextKeys::NONE) return answer.response.Error;
  return answer.code == AckCode::Success ? UITextKeys::NONE : UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
}

// ---------------------------------------------------------------- reading

// Serialises each player's requests for lists: otherwise a hundred could be read in one frame.
Task<engine::Answer<MailListResp>> Self::ListOf(Ref<Player> player, bool onlyNewMails) {
  if (!player) co_return engine::Answer<MailListResp>{.code = AckCode::Error};
  co_return co_await Persistence().Ask(player, Types::RequestMailList, {player->UserId(), onlyNewMails});
}
Self::Done Self::List(Ref<Player> player, const RequestMailListMessage& asked, ResponseMailListMessage& answer) {
  answer.onlyNewMails = asked.onlyNewMails;
  if (!Persistence().IsReady()) co_return false;
  const auto found = co_await ListOf(player, asked.onlyNewMails);
  answer.mails = found.response.List;
  co_return found.code == AckCode::Success;
}

Self::Done Self::Count(Ref<Player> player, const engine::EmptyMessage&, ResponseMailNotificationMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Persistence().IsReady()) co_return false;
  const auto found = co_await Persistence().Ask(player, Types::RequestGetMailNotificationCount, {player->UserId()});
  if (found.code != AckCode::Success) co_return false;
  answer.message = UITextKeys::NONE;
  answer.notificationCount = found.response.NotificationCount;
  co_return true;
}

Self::Done Self::Read(Ref<Player> player, const RequestReadMailMessage& asked, ResponseReadMailMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Persistence().IsReady()) co_return false;
  const auto found =
      co_await Persistence().Ask(player, Types::RequestUpdateReadMailState, {asked.id, player->UserId()});
  answer.message = ReasonIn(found);
  answer.mail = found.response.Mail;
  answer.mail.senderId.clear();  // accounts are hidden from other players
  co_return answer.message == UITextKeys::NONE;
}

// ---------------------------------------------------------------- attachments

Task<UITextKeys> Self::ClaimMailItems(std::string mailId, Ref<Player> player) {
  if (!Persistence().IsReady()) co_return UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  const std::string userId = player->UserId();
  const auto answer = co_await Persistence().Ask(player, Types::RequestUpdateClaimMailItemsState, {mailId, userId},
                                                 {.CharacterId = player->Id()});
  if (answer.code == AckCode::Success && answer.response.Mail.cash != 0) {
    const auto cash = co_await Persistence().database->GetCashAsync({userId});
    if (player && cash.code == AckCode::Success) player->SetUserCash(cash.response.Cash);
  }
  co_return ReasonIn(answer);
}
Self::Done Self::Claim(Ref<Player> player, const RequestClaimMailItemsMessage& asked, ResponseMessage& answer) {
  answer.message = co_await ClaimMailItems(asked.id, player);
  co_return answer.message == UITextKeys::NONE;
}

// Takes the attachments of all letters, as many as the player can carry.
Self::Done Self::ClaimAll(Ref<Player> player, const engine::EmptyMessage&, ResponseMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Persistence().IsReady()) co_return false;
  const auto mails = co_await ListOf(player, false);
  if (mails.code != AckCode::Success) co_return false;
  answer.message = UITextKeys::NONE;
  for (const MailListEntry& mail : mails.response.List) {
    if (!player) co_return false;
    const UITextKeys refusal = mail.isClaim ? UITextKeys::NONE : co_await ClaimMailItems(mail.id, player);
    if (refusal != UITextKeys::NONE) answer.message = refusal;
    if (refusal == UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE) break;
  }
  co_return answer.message == UITextKeys::NONE;
}

// ---------------------------------------------------------------- deleting letters

Task<UITextKeys> Self::DeleteMail(std::string mailId, std::string userId) {
  if (!Persistence().IsReady()) co_return UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  co_return ReasonIn(co_await Persistence().database->UpdateDeleteMailStateAsync({mailId, userId}));
}
Self::Done Self::Delete(Ref<Player> player, const RequestDeleteMailMessage& asked, ResponseMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Persistence().IsReady()) co_return false;
  const auto gone =
      co_await Persistence().Ask(player, Types::RequestUpdateDeleteMailState, {asked.id, player->UserId()});
  answer.message = ReasonIn(gone);
  co_return answer.message == UITextKeys::NONE;
}

// Deletes all letters but unread ones and those with attachments. Each is checked: more may arrive meanwhile, and no
// list shows all of them.
Self::Done Self::DeleteAll(Ref<Player> player, const engine::EmptyMessage&, ResponseMessage& answer) {
  answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
  if (!Persistence().IsReady()) co_return false;
  const std::string userId = player->UserId();
  const auto all = co_await ListOf(player, false);
  if (all.code != AckCode::Success) co_return false;
  for (const MailListEntry& entry : all.response.List) {
    if (!entry.isRead) continue;
    if (!entry.isClaim) {
      const auto found = co_await Persistence().Ask(player, Types::RequestGetMail, {entry.id, userId});
      if (found.code != AckCode::Success || found.response.Mail.HaveItemsToClaim()) continue;
    }
    const UITextKeys refusal = co_await DeleteMail(entry.id, userId);
    if (refusal != UITextKeys::NONE) co_return answer.message = refusal, false;
  }
  answer.message = UITextKeys::NONE;
  co_return true;
}

// ---------------------------------------------------------------- writing a letter

Self::Done Self::Send(Ref<Player> player, const RequestSendMailMessage& asked, ResponseMessage& answer) {
  constexpr size_t MAX_TITLE = 160, MAX_CONTENT = 4000;  // letters
  const Refusal refuse(answer.message);
  if (asked.gold < 0 || engine::Utf16Length(asked.title) > MAX_TITLE ||
      engine::Utf16Length(asked.content) > MAX_CONTENT || !TryAcquire(*player, Limit::Mail))
    co_return refuse(UITextKeys::UI_ERROR_MAIL_SEND_NOT_ALLOWED);
  if (!Persistence().IsReady()) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  const auto receiver =
      co_await Persistence().Ask(player, Types::RequestGetUserIdByCharacterName, {asked.receiverName});
  if (receiver.code != AckCode::Success) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  // Refuses names of deleted characters, and names that are only confusable with the receiver's.
  if (receiver.response.UserId.empty() || asked.receiverName.starts_with(FORMER) ||
      asked.receiverName.starts_with(SEEN))
    co_return refuse(UITextKeys::UI_ERROR_MAIL_SEND_NO_RECEIVER);

  if (!co_await Persistence().Turn(player))
    co_return refuse(Persistence().ErrorOrUnavailable(UITextKeys::UI_ERROR_NOT_LOGGED_IN));
  if (player->Gold() < asked.gold) co_return refuse(UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD);
  player->SetGold(player->Gold() - asked.gold);
  Mail mail;
  mail.senderId = player->UserId();
  mail.senderName = player->CharacterName();
  mail.receiverId = receiver.response.UserId;
  mail.title = GenericUtils::OneLine(asked.title);  // one of several entries in a list
  mail.content = asked.content;
  mail.gold = asked.gold;
  answer.message = ReasonIn(co_await Persistence().Ask(player, Types::RequestSendMail, {mail.receiverId, mail}));
  if (answer.message == UITextKeys::NONE) co_return true;
  if (player) player->SetGold(GenericUtils::Increase(player->Gold(), asked.gold));
  co_return false;
}

}  // namespace Kalvora::MMO
