#include "ui/items/UICashShopItem.h"

#include <algorithm>

#include "core/GameDataHelpers.h"
#include "gamedata/Attributes.h"
#include "gamedata/BaseItem.h"
#include "gamedata/CashShop.h"
#include "ui/character/UIAmountLists.h"
#include "ui/items/UICashShop.h"

namespace Kalvora {

static const engine::Register<UICashShopItem, UICashShopSelectionManager> registered;

void UICashShopItem::Describe(ClassBuilder<UICashShopItem>& entry) {
  DescribeGameData(entry);
  entry
      .Fields<&UICashShopItem::formatKeySellPriceCash, &UICashShopItem::formatKeySellPriceGold,
              &UICashShopItem::formatKeyReceiveGold, &UICashShopItem::formayKeySingleItemAmount,
              &UICashShopItem::uiCashShop, &UICashShopItem::rawImageExternalIcon, &UICashShopItem::uiTextSellPriceCash,
              &UICashShopItem::uiTextSellPriceGold, &UICashShopItem::uiTextRecieveGold,
              &UICashShopItem::uiTextSingleItemAmount, &UICashShopItem::uiReceiveCurrencies,
              &UICashShopItem::uiReceiveItems, &UICashShopItem::inputAmount, &UICashShopItem::cashObjects,
              &UICashShopItem::goldObjects>()
      .Methods<&UICashShopItem::OnClickBuy, &UICashShopItem::OnClickBuyWithGold>();
}

// ---------------------------------------------------------------- what it is

static const BaseItem* FirstItem(const CashShopItem* offer) {
  return offer && !offer->receiveItems.empty() ? offer->receiveItems.front().item : nullptr;
}
static const Currency* FirstCurrency(const CashShopItem* offer) {
  return offer && !offer->receiveCurrencies.empty() ? offer->receiveCurrencies.front().currency : nullptr;
}

// An offer without words of its own is what it gives.
static std::string WordsOfContent(const CashShopItem* offer, Marked (*wordsOf)(const BaseGameData*)) {
  if (const BaseItem* item = FirstItem(offer)) return wordsOf(item);
  if (const Currency* currency = FirstCurrency(offer))
    return FormatText(UILocaleKeySetting(UIFormatKeys::UI_FORMAT_CURRENCY_AMOUNT), TitleOf(currency),
                      offer->receiveCurrencies.front().amount);
  if (offer && offer->receiveGold > 0)
    return FormatText(UILocaleKeySetting(UIFormatKeys::UI_FORMAT_GOLD), FormatNumber(offer->receiveGold, "N0"));
  return LanguageManager::GetUnknowTitle();
}
static engine::Sprite* IconOf(const CashShopItem* offer) {
  if (offer && offer->icon) return offer->icon;
  if (const BaseItem* item = FirstItem(offer); item && item->icon) return item->icon;
  const Currency* currency = FirstCurrency(offer);
  return currency ? currency->icon : nullptr;
}

void UICashShopItem::UpdateData() {
  const CashShopItem* offer = Data();
  const bool hasTitle = offer && !offer->Title().empty(), hasDescription = offer && !offer->Description().empty();
  WriteText(uiTextTitle, formatKeyTitle, Marked{hasTitle ? offer->Title() : WordsOfContent(offer, &TitleOf)});
  WriteText(uiTextDescription, formatKeyDescription,
            Marked{hasDescription ? offer->Description() : WordsOfContent(offer, &DescriptionOf)});
  ShowIcon(imageIcon, IconOf(offer));
  if (rawImageExternalIcon) {  // what comes late for another offer, the picture itself passes over
    rawImageExternalIcon->SetAddress(offer ? offer->externalIconUrl : "");
    ShowWhen(offer && !offer->externalIconUrl.empty(), rawImageExternalIcon);
  }

  ShowPrices();
  const int32_t gold = offer ? offer->receiveGold : 0;
  if (uiTextRecieveGold) uiTextRecieveGold->SetGameObjectActive(gold > 0);
  WriteText(uiTextRecieveGold, formatKeyReceiveGold, FormatNumber(gold, "N0"));
  const bool isSingleItem = offer && offer->receiveItems.size() == 1;
  if (uiTextSingleItemAmount) uiTextSingleItemAmount->SetGameObjectActive(isSingleItem);
  if (isSingleItem)
    WriteText(uiTextSingleItemAmount, formayKeySingleItemAmount,
              FormatNumber(offer->receiveItems.front().amount, "N0"));

  CurrencyMap currencies;
  ItemMap items;
  if (offer) GameDataHelpers::CombineCurrencies(currencies, offer->receiveCurrencies);
  if (offer) GameDataHelpers::CombineItems(items, offer->receiveItems);
  if (uiReceiveCurrencies) uiReceiveCurrencies->SetData(currencies);
  if (uiReceiveItems) uiReceiveItems->SetData(items);
  ShowWhen(offer && offer->sellPriceCash > 0, cashObjects);
  ShowWhen(offer && offer->sellPriceGold > 0, goldObjects);
}

// ---------------------------------------------------------------- how many, and what they cost

int32_t UICashShopItem::BuyAmount() const {
  const auto typed = inputAmount ? engine::ParseNumber<int32_t>(inputAmount->GetText()) : std::nullopt;
  return typed.value_or(1);
}

void UICashShopItem::ShowPrices() {
  const auto show = [&](const Ref<TextWrapper>& text, const UILocaleKeySetting& format, int32_t price) {
    if (!text) return;
    text->SetGameObjectActive(price > 0);
    WriteText(text, format, FormatNumber(int64_t{price} * BuyAmount(), "N0"));
  };
  const CashShopItem* offer = Data();
  show(uiTextSellPriceCash, formatKeySellPriceCash, offer ? offer->sellPriceCash : 0);
  show(uiTextSellPriceGold, formatKeySellPriceGold, offer ? offer->sellPriceGold : 0);
}

void UICashShopItem::OnEnable() {
  Described::OnEnable();
  if (!inputAmount) return;
  inputAmount->SetContentType(engine::InputContent::IntegerNumber);
  inputAmount->OnValueChanged().RemoveAll();
  inputAmount->SetText("1");
  inputAmount->OnValueChanged().Add(this, &UICashShopItem::ValidateAmount);
  ShowPrices();
}

void UICashShopItem::ShowSameAs(const UISelectionEntry<CashShopItem*>& other) {
  if (inputAmount && other.Data() != Data()) inputAmount->SetText("1");  // so many of another one were meant
  SetData(other.Data());
}
void UICashShopItem::ValidateAmount(const std::string& text) {
  constexpr int32_t MAX_AMOUNT = 99;  // at once
  const auto typed = engine::ParseNumber<int64_t>(text);
  if (!typed) return;
  const int64_t allowed = std::clamp<int64_t>(*typed, 1, MAX_AMOUNT);
  if (allowed != *typed) return inputAmount->SetText(engine::Str(allowed));  // and comes here again
  ShowPrices();
}

void UICashShopItem::OnClickBuy() {
  if (uiCashShop && Data()) uiCashShop->Buy(Data()->DataId(), CashShopItemCurrencyType::CASH, BuyAmount());
}
void UICashShopItem::OnClickBuyWithGold() {
  if (uiCashShop && Data()) uiCashShop->Buy(Data()->DataId(), CashShopItemCurrencyType::GOLD, BuyAmount());
}

}  // namespace Kalvora
