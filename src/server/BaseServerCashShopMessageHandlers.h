// Cash shop requests: players list the offers, and buy them for cash or for the account's gold.
#pragma once

#include "server/PlayerRequests.h"

namespace Kalvora {

class CashShopItem;
enum class CashShopItemCurrencyType : uint8_t;
struct RequestCashShopBuyMessage;
struct ResponseCashShopBuyMessage;
struct ResponseCashShopInfoMessage;

class BaseServerCashShopMessageHandlers : public Described<BaseServerCashShopMessageHandlers, PlayerRequests> {
 public:
  static constexpr int32_t MAX_AMOUNT = 99;  // of one offer at once
  void RegisterRequests(engine::NetworkLink& server) override;

 protected:
  // So many of an offer for that price, in one piece. False when the account hasn't that much, as `refusal` says
  // already, or for another reason.
  virtual engine::Task<bool> Sell(Ref<Player> player, const CashShopItem& offer, int32_t amount,
                                  CashShopItemCurrencyType currency, int32_t price, UITextKeys& refusal) = 0;
  // The items of a purchase of that amount.
  struct Goods {
    int32_t gold = 0;
    std::vector<CharacterCurrencyPtr> currencies;
    std::vector<CharacterItemPtr> items;
  };
  static Goods GoodsOf(const CashShopItem& offer, int32_t amount);
  // Refreshes the account's balance, where other servers may change it. False when that fails.
  virtual engine::Task<bool> ReadPurse(Ref<Player> /*player*/) { co_return true; }

 private:
  engine::Task<bool> ShowOffers(Ref<Player> player, const engine::EmptyMessage& asked,
                                ResponseCashShopInfoMessage& answer);
  engine::Task<bool> Buy(Ref<Player> player, const RequestCashShopBuyMessage& asked,
                         ResponseCashShopBuyMessage& answer);
};

}  // namespace Kalvora
