#include "ui/items/UICashShop.h"

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/CashShop.h"
#include "net/client/ClientHandlers.h"
#include "net/client/GameNetworkingReponseUtils.h"
#include "net/messages/CashShopMessages.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/ListFilters.h"

namespace Kalvora {

static const engine::Register<UICashShop, UIUserCurrencies> registered;

void UICashShop::Describe(ClassBuilder<UICashShop>& shop) {
  shop.Fields<&UICashShop::formatKeyCash, &UICashShop::filterCategories, &UICashShop::uiTextCash>()
      .Methods<&UICashShop::Refresh>();
}

// ---------------------------------------------------------------- what the server is asked

void UICashShop::OnEnable() {
  CacheSelectionManager().selectionMode = UISelectionMode::SelectSingle;
  UIListWindow::OnEnable();
  Refresh();
}

void UICashShop::Refresh() {
  GameInstance::ClientCashShopHandlers()->RequestCashShopInfo({this, &UICashShop::ResponseInfo});
}

void UICashShop::Buy(int32_t dataId, CashShopItemCurrencyType currencyType, int32_t amount) {
  if (std::exchange(isBuying_, true)) return;
  GameInstance::ClientCashShopHandlers()->RequestCashShopBuy(
      {.dataId = dataId, .currencyType = currencyType, .amount = amount}, {this, &UICashShop::ResponseBuy});
}

void UICashShop::ResponseInfo(const engine::ResponseHandlerData& /*requestHandler*/, engine::AckCode responseCode,
                              const ResponseCashShopInfoMessage& response) {
  if (GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(responseCode, response.message)) return;
  WriteText(uiTextCash, formatKeyCash, FormatNumber(response.cash, "N0"));
  loadedList_.clear();
  for (const int32_t id : response.cashShopItemIds)
    if (CashShopItem* offer = GameInstance::CashShopItems().Get(id)) loadedList_.push_back(offer);
  GenerateList();
}

void UICashShop::ResponseBuy(const engine::ResponseHandlerData& /*requestHandler*/, engine::AckCode responseCode,
                             const ResponseCashShopBuyMessage& response) {
  isBuying_ = false;
  const bool isBankTooPoor = response.message == UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD;  // it pays, not a full purse
  if (GameNetworkingReponseUtils::ShowUnhandledResponseMessageDialog(
          responseCode, isBankTooPoor ? UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD_TO_WITHDRAW : response.message))
    return;
  UISceneGlobal::ShowMessageDialog(LanguageManager::GetText(UITextKeys::UI_LABEL_SUCCESS),
                                   LanguageManager::GetText(UITextKeys::UI_CASH_SHOP_ITEM_BOUGHT));
  Refresh();
}

// ---------------------------------------------------------------- the list

void UICashShop::GenerateList() {
  UIListWindow::GenerateList(loadedList_, [&](int, CashShopItem* offer, UICashShopItem& entry) {
    if (!AllowsCategoryOf(*offer, filterCategories)) return false;
    entry.uiCashShop = this;
    entry.SetData(offer);
    return true;
  });
}

void UICashShop::OnSelect(UICashShopItem& entry) {
  if (uiDialog) uiDialog->uiCashShop = this;
  UIListWindow::OnSelect(entry);
}

// ---------------------------------------------------------------- the account

void UIUserCurrencies::Describe(ClassBuilder<UIUserCurrencies>& view) {
  view.Fields<&UIUserCurrencies::formatKeyUserGold, &UIUserCurrencies::formatKeyTotalGold,
              &UIUserCurrencies::formatKeyUserCash, &UIUserCurrencies::uiTextUserGold,
              &UIUserCurrencies::uiTextTotalGold, &UIUserCurrencies::uiTextUserCash>();
}

void UIUserCurrencies::Update() {
  const IPlayerCharacterData* player = PlayingCharacter();
  const int64_t userGold = player ? player->UserGold() : 0, gold = player ? player->Gold() : 0;
  WriteText(uiTextUserGold, formatKeyUserGold, FormatNumber(userGold, "N0"));
  WriteText(uiTextTotalGold, formatKeyTotalGold, FormatNumber(userGold + gold, "N0"));
  WriteText(uiTextUserCash, formatKeyUserCash, FormatNumber(player ? player->UserCash() : 0, "N0"));
}

}  // namespace Kalvora
