// An entry for something that a character has: an item, a skill, a buff. It knows that character, and the position in
// its list.
#pragma once

#include "character/CharacterRef.h"
#include "ui/character/PlayingCharacter.h"
#include "ui/framework/UISelectionEntry.h"

namespace Kalvora {

template <class T>
class UIDataForCharacter : public Described<UIDataForCharacter<T>, UISelectionEntry<T>> {
 public:
  // All at once, so that it draws itself with the right character.
  virtual void Setup(T data, const CharacterRef& character, int32_t indexOfData) {
    SetCharacter(character);
    SetIndexOfData(indexOfData);
    this->SetData(std::move(data));
  }
  void ShowSameAs(const UISelectionEntry<T>& other) override {
    const auto& entry = static_cast<const UIDataForCharacter&>(other);
    Setup(entry.Data(), entry.character_, entry.indexOfData_);
  }

  // The character that was set, else the one that this program's player plays.
  CharacterRef Character() const { return character_ ? character_ : CharacterRef(PlayingCharacter()); }
  void SetCharacter(const CharacterRef& character) { character_ = character; }
  int32_t IndexOfData() const { return indexOfData_; }  // -1: the character doesn't have it
  void SetIndexOfData(int32_t index) { indexOfData_ = index; }
  bool IsOwningCharacter() const {  // the player's own
    const IPlayerCharacterData* player = PlayingCharacter();
    return player && Character() == player;
  }

 private:
  CharacterRef character_;
  int32_t indexOfData_ = 0;
};

}  // namespace Kalvora
