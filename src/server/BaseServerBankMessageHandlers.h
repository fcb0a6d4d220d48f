// Bank requests: players move gold between the character and the account's or the guild's bank. Any member may use the
// guild's.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

struct RequestGoldMessage;
struct ResponseMessage;

class BaseServerBankMessageHandlers : public Described<BaseServerBankMessageHandlers, PlayerRequests> {
 public:
  void RegisterRequests(engine::NetworkLink& server) override;

 protected:
  enum class Purse : uint8_t { Character, User, Guild };
  // Out of one and into the other, in one piece; a full purse loses what is too much. False when there isn't that much,
  // as `refusal` says already, or for another reason.
  virtual engine::Task<bool> MoveGold(Ref<Player> player, Purse from, Purse to, int32_t amount,
                                      UITextKeys& refusal) = 0;

 private:
  template <Purse FROM, Purse TO>
  engine::Task<bool> Move(Ref<Player> player, const RequestGoldMessage& asked, ResponseMessage& answer);
};

}  // namespace Kalvora
