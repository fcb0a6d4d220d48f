// The creatures that the player's character has called: pets first, and those of one skill as one entry.
#pragma once

#include "ui/character/UIListForCharacter.h"
#include "ui/items/UICharacterSummon.h"

namespace Kalvora {

class UICharacterSummons
    : public Described<UICharacterSummons, UIListForCharacter<UICharacterSummon, UICharacterSummonSelectionManager>> {
 public:
  virtual void UpdateData(const CharacterRef& character);

 protected:
  void ShowPlayingCharacter(IPlayerCharacterData& character) override;
  void RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) override;
  void ForgetSelection() override;
};

}  // namespace Kalvora
