// One currency of a character: what it is and how much there is of it.
#pragma once

#include "character/CharacterRecords.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/GameDataWidgets.h"

namespace Kalvora {

struct UICharacterCurrencyData {
  CharacterCurrencyPtr characterCurrency;
  double targetAmount = 0;  // what is shown; a float has no room for every amount

  UICharacterCurrencyData() = default;
  UICharacterCurrencyData(CharacterCurrencyPtr record, double targetAmount);
  explicit UICharacterCurrencyData(CharacterCurrencyPtr record);  // with its own amount
  UICharacterCurrencyData(const class Currency& currency, int32_t targetAmount);
};

class UICharacterCurrency : public Described<UICharacterCurrency, UIDataForCharacter<UICharacterCurrencyData>>,
                            public GameDataWidgets {
 public:
  static void Describe(ClassBuilder<UICharacterCurrency>& entry);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextAmount;

  const CharacterCurrencyPtr& CharacterCurrency() const { return Data().characterCurrency; }
  double Amount() const { return Data().targetAmount; }
  class Currency* Currency() const;  // none for one that isn't registered

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
