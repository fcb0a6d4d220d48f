// Requests about the mail box. Ids are those of mails.
#pragma once

#include "core/localisation/UITextKeys.h"
#include "net/messages/Mail.h"
#include "net/messages/Responses.h"

namespace Kalvora {

struct RequestMailListMessage {
  bool onlyNewMails = false;
  auto WireFields() { return std::tie(onlyNewMails); }
};
struct ResponseMailListMessage {
  bool onlyNewMails = false;
  std::vector<MailListEntry> mails;
  auto WireFields() { return std::tie(onlyNewMails, mails); }
};
struct ResponseMailNotificationMessage : ResponseMessage, InSteps {
  int32_t notificationCount = 0;
  void WireSteps(auto&& fields) {
    fields(Packed(message));
    if (message == UITextKeys::NONE) fields(notificationCount);
  }
};

struct RequestReadMailMessage {
  std::string id;
  auto WireFields() { return std::tie(id); }
};
struct ResponseReadMailMessage : ResponseMessage, InSteps {
  Mail mail;
  void WireSteps(auto&& fields) {
    fields(Packed(message));
    if (message == UITextKeys::NONE) fields(mail);
  }
};

struct RequestClaimMailItemsMessage {
  std::string id;
  auto WireFields() { return std::tie(id); }
};
struct ResponseClaimMailItemsMessage : ResponseMessage {};
struct ResponseClaimAllMailsItemsMessage : ResponseMessage {};

struct RequestDeleteMailMessage {
  std::string id;
  auto WireFields() { return std::tie(id); }
};
struct ResponseDeleteMailMessage : ResponseMessage {};
struct ResponseDeleteAllMailsMessage : ResponseMessage {};

struct RequestSendMailMessage {
  std::string receiverName, title, content;
  int32_t gold = 0;
  auto WireFields() { return std::tie(receiverName, title, content, gold); }
};
struct ResponseSendMailMessage : ResponseMessage {};

}  // namespace Kalvora
