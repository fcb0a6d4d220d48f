#include "server/DadEzuServerCashShopMessageHandlers.h"

#include "core/GenericUtils.h"
#include "gamedata/CashShop.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<DadEzuServerCashShopMessageHandlers> registered;

engine::Task<bool> DadEzuServerCashShopMessageHandlers::Sell(Ref<Player> player, const CashShopItem& offer,
                                                             int32_t amount, CashShopItemCurrencyType currency,
                                                             int32_t price, UITextKeys&) {
  if (currency == CashShopItemCurrencyType::CASH) player->SetUserCash(player->UserCash() - price);
  else player->SetUserGold(player->UserGold() - price);
  const Goods goods = GoodsOf(offer, amount);
  player->SetGold(GenericUtils::Increase(player->Gold(), goods.gold));
  PlayerCharacterDataExtension::IncreaseCurrencies(*player, goods.currencies);
  CharacterDataExtension::IncreaseItems(*player, goods.items);
  CharacterDataExtension::FillEmptySlots(*player);
  co_return true;
}

}  // namespace Kalvora
