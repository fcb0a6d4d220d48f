#include "server/DadEzuServerCashShopMessageHandlers.h"

#include "gamedata/CashShop.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerCashShopMessageHandlers> registered;

engine::Task<bool> DadEzuServerCashShopMessageHandlers::Sell(Ref<Player> player, const CashShopItem& offer,
                                                             int32_t amount, CashShopItemCurrencyType currency,
                                                             int32_t price) {
  if (currency == CashShopItemCurrencyType::CASH) player->SetUserCash(player->UserCash() - price);
  else player->SetUserGold(player->UserGold() - price);
  Give(*player, offer, amount);
  co_return true;
}

}  // namespace Kalvora
