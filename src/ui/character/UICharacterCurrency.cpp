#include "ui/character/UICharacterCurrency.h"

#include "gamedata/Attributes.h"

namespace Kalvora {

static const engine::Register<UICharacterCurrency> registered;

UICharacterCurrencyData::UICharacterCurrencyData(CharacterCurrencyPtr record, double targetAmount)
    : characterCurrency(std::move(record)), targetAmount(targetAmount) {}
UICharacterCurrencyData::UICharacterCurrencyData(CharacterCurrencyPtr record)
    : characterCurrency(std::move(record)), targetAmount(characterCurrency ? characterCurrency->amount : 0) {}
UICharacterCurrencyData::UICharacterCurrencyData(const class Currency& currency, int32_t targetAmount)
    : UICharacterCurrencyData(CharacterCurrency::Create(currency, targetAmount)) {}

void UICharacterCurrency::Describe(ClassBuilder<UICharacterCurrency>& entry) {
  DescribeGameData(entry);
  entry.Fields<&UICharacterCurrency::formatKeyAmount, &UICharacterCurrency::uiTextAmount>();
}

class Currency* UICharacterCurrency::Currency() const {
  return CharacterCurrency() ? CharacterCurrency()->GetCurrency() : nullptr;
}

void UICharacterCurrency::UpdateData() {
  ShowGameData(Currency());
  WriteText(uiTextAmount, formatKeyAmount, FormatNumber(Amount(), "N0"));
}

}  // namespace Kalvora
