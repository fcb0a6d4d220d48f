// The buffs that a character has now. The owner of the list passes the character, and does so again whenever its buffs
// change.
#pragma once

#include "ui/character/UICharacterBuff.h"
#include "ui/framework/UIListWindow.h"

namespace Kalvora {

class UICharacterBuffSelectionManager
    : public Described<UICharacterBuffSelectionManager, UISelectionManagerOf<UICharacterBuff>> {};

class UICharacterBuffs
    : public Described<UICharacterBuffs, UIListWindow<UICharacterBuff, UICharacterBuffSelectionManager>> {
 public:
  virtual CharacterRef Character() const { return character_; }
  virtual void SetCharacter(const CharacterRef& character) { character_ = character; }
  virtual void UpdateData(const CharacterRef& character);  // the dead have none

 private:
  CharacterRef character_;
};

}  // namespace Kalvora
