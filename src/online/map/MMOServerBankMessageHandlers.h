// The banks of the online game: the database has the gold of accounts and guilds.
#pragma once

#include "server/BaseServerBankMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerBankMessageHandlers : public Described<MMOServerBankMessageHandlers, BaseServerBankMessageHandlers> {
 protected:
  engine::Task<bool> MoveGold(Ref<Player> player, Purse from, Purse to, int32_t amount, UITextKeys& refusal) override;

 private:
  engine::Task<bool> Change(Ref<Player> player, Purse purse, int32_t amount, int32_t given);
};

}  // namespace Kalvora::MMO
