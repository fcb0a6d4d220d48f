// What a character owns of each currency, gold apart: the player's own, kept up to date, or whatever it is given.
#pragma once

#include "ui/character/UICharacterCurrency.h"
#include "ui/character/UIListForCharacter.h"

namespace Kalvora {

class UICharacterCurrencySelectionManager
    : public Described<UICharacterCurrencySelectionManager, UISelectionManagerOf<UICharacterCurrency>> {};

class UICharacterCurrencies
    : public Described<UICharacterCurrencies,
                       UIListForCharacter<UICharacterCurrency, UICharacterCurrencySelectionManager>> {
 public:
  void UpdateData(IPlayerCharacterData* character);
  virtual void UpdateData(IPlayerCharacterData* character, const std::vector<CharacterCurrencyPtr>& currencies);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override { UpdateData(&character); }
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
};

}  // namespace Kalvora
