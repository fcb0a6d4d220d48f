// Requests about the game's cash shop.
#pragma once

#include "core/localisation/UITextKeys.h"
#include "net/messages/Responses.h"

namespace Kalvora {

enum class CashShopItemCurrencyType : uint8_t;

struct ResponseCashShopInfoMessage : ResponseMessage, InSteps {
  int32_t cash = 0;                      // what the account has
  std::vector<int32_t> cashShopItemIds;  // what is on sale, by data id
  void WireSteps(auto&& fields) {
    fields(Packed(message));
    if (message == UITextKeys::NONE) fields(cash, PackedList(cashShopItemIds));
  }
};

struct RequestCashShopBuyMessage {
  int32_t dataId = 0;
  CashShopItemCurrencyType currencyType{};
  int32_t amount = 0;
  auto WireFields() { return std::tie(dataId, currencyType, amount); }
};
struct ResponseCashShopBuyMessage : ResponseMessage, InSteps {
  int32_t dataId = 0;
  void WireSteps(auto&& fields) {
    fields(Packed(message));
    if (message == UITextKeys::NONE) fields(dataId);
  }
};

}  // namespace Kalvora
