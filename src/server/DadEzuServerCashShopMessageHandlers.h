// The cash shop of a game without servers: its players' accounts are in the host's memory.
#pragma once

#include "server/BaseServerCashShopMessageHandlers.h"

namespace Kalvora {

class DadEzuServerCashShopMessageHandlers
    : public Described<DadEzuServerCashShopMessageHandlers, BaseServerCashShopMessageHandlers> {
 protected:
  engine::Task<bool> Sell(Ref<Player> player, const CashShopItem& offer, int32_t amount,
                          CashShopItemCurrencyType currency, int32_t price, UITextKeys& refusal) override;
};

}  // namespace Kalvora
