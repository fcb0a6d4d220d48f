// Requests of players about their account's mail box, which is in the database.
#pragma once

#include "net/messages/MailMessages.h"
#include "server/PlayerRequests.h"

namespace Kalvora::MMO {

class DatabaseNetworkManager;
class MapPersistence;
struct MailListResp;

class MMOServerMailMessageHandlers : public Described<MMOServerMailMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

  // NONE: done; otherwise the reason of the refusal.
  engine::Task<UITextKeys> ClaimMailItems(std::string mailId, Ref<Player> player);
  engine::Task<UITextKeys> DeleteMail(std::string mailId, std::string userId);

 private:
  using Done = engine::Task<bool>;
  engine::Task<engine::Answer<MailListResp>> ListOf(Ref<Player> player, bool onlyNewMails);
  Done List(Ref<Player> player, const RequestMailListMessage& asked, ResponseMailListMessage& answer);
  Done Count(Ref<Player> player, const engine::EmptyMessage& asked, ResponseMailNotificationMessage& answer);
  Done Read(Ref<Player> player, const RequestReadMailMessage& asked, ResponseReadMailMessage& answer);
  Done Claim(Ref<Player> player, const RequestClaimMailItemsMessage& asked, ResponseMessage& answer);
  Done ClaimAll(Ref<Player> player, const engine::EmptyMessage& asked, ResponseMessage& answer);
  Done Delete(Ref<Player> player, const RequestDeleteMailMessage& asked, ResponseMessage& answer);
  Done DeleteAll(Ref<Player> player, const engine::EmptyMessage& asked, ResponseMessage& answer);
  Done Send(Ref<Player> player, const RequestSendMailMessage& asked, ResponseMessage& answer);

  MapPersistence& Persistence() const;
};

}  // namespace Kalvora::MMO
