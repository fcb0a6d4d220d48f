// The banks of a game without servers: all purses are in the host's memory.
#pragma once

#include "server/BaseServerBankMessageHandlers.h"

namespace Kalvora {

class DadEzuServerBankMessageHandlers
    : public Described<DadEzuServerBankMessageHandlers, BaseServerBankMessageHandlers> {
 protected:
  engine::Task<bool> MoveGold(Ref<Player> player, Purse from, Purse to, int32_t amount, UITextKeys& refusal) override;
};

}  // namespace Kalvora
