#include "server/BaseServerCashShopMessageHandlers.h"

#include "core/GameInstance.h"
#include "core/GenericUtils.h"
#include "core/localisation/Refusal.h"
#include "gamedata/CashShop.h"
#include "inventory/ItemStacks.h"
#include "inventory/PlayerProgress.h"
#include "net/GameNetworkingConsts.h"
#include "net/messages/CashShopMessages.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

using engine::Task;
using Player = BasePlayerCharacterEntity;

Task<bool> BaseServerCashShopMessageHandlers::ShowOffers(Ref<Player> player, const engine::EmptyMessage&,
                                                         ResponseCashShopInfoMessage& answer) {
  if (!co_await ReadPurse(player)) {
    answer.message = UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE;
    co_return false;
  }
  answer.cash = player ? player->UserCash() : 0;
  for (const auto& [dataId, offer] : GameInstance::CashShopItems()) answer.cashShopItemIds.push_back(dataId);
  co_return true;
}

void BaseServerCashShopMessageHandlers::RegisterRequests(engine::NetworkLink& server) {
  Answer(server, GameNetworkingConsts::CASH_SHOP_INFO, &BaseServerCashShopMessageHandlers::ShowOffers);
  Answer(server, GameNetworkingConsts::CASH_SHOP_BUY, &BaseServerCashShopMessageHandlers::Buy);
}

// ---------------------------------------------------------------- buying

static bool HasRoom(const Player& player, const CashShopItem& offer, int32_t amount) {
  std::vector<ItemAmount> items;
  for (int32_t i = 0; i < amount; ++i) items.insert(items.end(), offer.receiveItems.begin(), offer.receiveItems.end());
  return !CharacterDataExtension::IncreasingItemsWillOverwhelming(player, items);
}

Task<bool> BaseServerCashShopMessageHandlers::Buy(Ref<Player> player, const RequestCashShopBuyMessage& asked,
                                                  ResponseCashShopBuyMessage& answer) {
  const Refusal refuse(answer.message);
  answer.dataId = asked.dataId;
  const CashShopItem* offer = GameInstance::CashShopItems().Get(asked.dataId);
  if (!offer) co_return refuse(UITextKeys::UI_ERROR_ITEM_NOT_FOUND);
  const std::optional<int32_t> price = offer->PriceIn(asked.currencyType);
  if (!price || asked.amount < 1 || asked.amount > MAX_AMOUNT) co_return refuse(UITextKeys::UI_ERROR_INVALID_DATA);
  const bool isCash = asked.currencyType == CashShopItemCurrencyType::CASH;
  const UITextKeys tooPoor = isCash ? UITextKeys::UI_ERROR_NOT_ENOUGH_CASH : UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;
  const int64_t sum = int64_t{*price} * asked.amount;
  if (!co_await ReadPurse(player)) co_return refuse(UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  if (!player) co_return false;
  if (sum > (isCash ? player->UserCash() : player->UserGold())) co_return refuse(tooPoor);
  if (!HasRoom(*player, *offer, asked.amount)) co_return refuse(UITextKeys::UI_ERROR_WILL_OVERWHELMING);
  UITextKeys refusal = tooPoor;
  co_return co_await Sell(player, *offer, asked.amount, asked.currencyType, static_cast<int32_t>(sum), refusal) ||
      refuse(refusal);
}

BaseServerCashShopMessageHandlers::Goods BaseServerCashShopMessageHandlers::GoodsOf(const CashShopItem& offer,
                                                                                    int32_t amount) {
  const auto all = [&](int32_t each) { return engine::SaturateTo<int32_t>(int64_t{each} * amount); };
  Goods goods{.gold = all(offer.receiveGold)};
  for (const CurrencyAmount& each : offer.receiveCurrencies)
    if (each.currency) goods.currencies.push_back(CharacterCurrency::Create(*each.currency, all(each.amount)));
  for (int32_t i = 0; i < amount; ++i)
    for (const ItemAmount& each : offer.receiveItems)
      if (each.item && each.amount > 0) goods.items.push_back(CharacterItem::Create(*each.item, 1, each.amount));
  return goods;
}

}  // namespace Kalvora
