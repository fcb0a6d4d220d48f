// The cash shop of the online game: the database has the cash and gold of accounts.
#pragma once

#include "server/BaseServerCashShopMessageHandlers.h"

namespace Kalvora::MMO {

class MMOServerCashShopMessageHandlers
    : public Described<MMOServerCashShopMessageHandlers, BaseServerCashShopMessageHandlers> {
 protected:
  engine::Task<bool> ReadPurse(Ref<Player> player) override;
  engine::Task<bool> Sell(Ref<Player> player, const CashShopItem& offer, int32_t amount,
                          CashShopItemCurrencyType currency, int32_t price, UITextKeys& refusal) override;
};

}  // namespace Kalvora::MMO
