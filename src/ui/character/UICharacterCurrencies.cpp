#include "ui/character/UICharacterCurrencies.h"

#include "world/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterCurrencies, UICharacterCurrencySelectionManager> registered;

void UICharacterCurrencies::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onCurrenciesOperation);
}

void UICharacterCurrencies::UpdateData(IPlayerCharacterData* character) {
  UpdateData(character, character ? character->Currencies().Items() : std::vector<CharacterCurrencyPtr>());
}

void UICharacterCurrencies::UpdateData(IPlayerCharacterData* character,
                                       const std::vector<CharacterCurrencyPtr>& currencies) {
  SetCharacter(character);
  GenerateList(currencies, [&](int index, const CharacterCurrencyPtr& currency, UICharacterCurrency& entry) {
    entry.Setup(UICharacterCurrencyData(currency), Character(), index);
  });
}

}  // namespace Kalvora
