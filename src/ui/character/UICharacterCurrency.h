// One currency of a character: what it is and how much there is of it.
#pragma once

#include "character/CharacterRecords.h"
#include "core/localisation/LanguageManager.h"
#include "ui/character/UIDataForCharacter.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

struct UICharacterCurrencyData {
  CharacterCurrencyPtr characterCurrency;
  float targetAmount = 0;  // what is shown

  UICharacterCurrencyData() = default;
  UICharacterCurrencyData(CharacterCurrencyPtr record, float targetAmount);
  explicit UICharacterCurrencyData(CharacterCurrencyPtr record);  // with its own amount
  UICharacterCurrencyData(const class Currency& currency, int32_t targetAmount);
};

class UICharacterCurrency : public Described<UICharacterCurrency, UIDataForCharacter<UICharacterCurrencyData>> {
 public:
  static void Describe(ClassBuilder<UICharacterCurrency>& entry);
  UILocaleKeySetting formatKeyTitle = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyDescription = UIFormatKeys::UI_FORMAT_SIMPLE;
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_SIMPLE;
  Ref<TextWrapper> uiTextTitle, uiTextDescription, uiTextAmount;
  Ref<engine::Image> imageIcon;

  const CharacterCurrencyPtr& CharacterCurrency() const { return Data().characterCurrency; }
  float Amount() const { return Data().targetAmount; }
  class Currency* Currency() const;  // none for one that isn't registered

 protected:
  void UpdateData() override;
};

}  // namespace Kalvora
