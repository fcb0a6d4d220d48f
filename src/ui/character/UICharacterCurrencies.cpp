#include "ui/character/UICharacterCurrencies.h"

#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterCurrencies, UICharacterCurrencySelectionManager> registered;

void UICharacterCurrencies::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onCurrenciesOperation);
}

void UICharacterCurrencies::UpdateData(IPlayerCharacterData* character) {
  if (character) UpdateData(character, character->Currencies().Items());
  else UpdateData(nullptr, {});
}

void UICharacterCurrencies::UpdateData(IPlayerCharacterData* character,
                                       const std::vector<CharacterCurrencyPtr>& currencies) {
  SetCharacter(character);
  static const std::vector<CharacterCurrencyPtr> NONE;
  GenerateList(character ? currencies : NONE,
               [&](int index, const CharacterCurrencyPtr& currency, UICharacterCurrency& entry) {
                 entry.Setup(UICharacterCurrencyData(currency), Character(), index);
               });
}

}  // namespace Kalvora
