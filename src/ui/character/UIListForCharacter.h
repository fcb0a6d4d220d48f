// A list of what a character has: its items, its skills. Its entries are UIDataForCharacter.
#pragma once

#include "character/CharacterRef.h"
#include "ui/character/FollowsPlayingCharacter.h"
#include "ui/framework/UIListWindow.h"

namespace Kalvora {

template <class TUI, class TManager = UISelectionManagerOf<TUI>>
class UIListForCharacter
    : public Described<UIListForCharacter<TUI, TManager>, FollowsPlayingCharacter<UIListWindow<TUI, TManager>>> {
 public:
  virtual CharacterRef Character() const { return character_; }
  virtual void SetCharacter(const CharacterRef& character) { character_ = character; }

 private:
  CharacterRef character_;  // the owner of the entries
};

}  // namespace Kalvora
