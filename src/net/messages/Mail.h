// A letter to an account, with its attachments. Letters and databases have these as texts:
//
//   currencies   3:50;8:2;                                   data id, amount
//   items        17:3:2:95.50:40:0.00:0:-123:5|9|;           data id, amount, level, durability, exp, lock seconds,
//                                                            expiry, random seed, sockets
#pragma once

#include "core/Names.h"

namespace Kalvora {

class Mail {
 public:
  std::string id;
  std::string eventId;  // of the event that sent it
  std::string senderId, senderName;
  std::string receiverId;  // an account
  std::string title, content;
  int32_t gold = 0, cash = 0;
  std::vector<CharacterCurrencyPtr> currencies;
  std::vector<CharacterItemPtr> items;
  bool isRead = false, isClaim = false, isDelete = false;
  int64_t readTimestamp = 0, claimTimestamp = 0, deleteTimestamp = 0, sentTimestamp = 0;  // Unix seconds

  bool HaveItemsToClaim() const { return gold != 0 || cash != 0 || !currencies.empty() || !items.empty(); }

  // Reading replaces what is attached; what is damaged leaves it as it is and answers false.
  std::string WriteCurrencies() const;
  bool ReadCurrencies(std::string_view text);
  std::string WriteItems() const;
  bool ReadItems(std::string_view text);  // each item with a new id

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

// Its line in the mail box.
struct MailListEntry {
  std::string id;
  std::string senderName;
  std::string title;
  bool isRead = false, isClaim = false;
  int64_t sentTimestamp = 0;

  void Serialize(ByteWriter& writer) const;
  void Deserialize(ByteReader& reader);
};

}  // namespace Kalvora
