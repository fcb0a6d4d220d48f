// A character that is looked at for a while: by a window that shows it, by an entry of a list. It may be a record or
// stand in the world. A record is kept alive; of an entity it reads none from the moment that is destroyed.
//
//   CharacterRef character = GameInstance::PlayingCharacter();
//   if (character) level = character->Level();
//   if (IPlayerCharacterData* player = character.Player()) gold = player->Gold();
#pragma once

#include "character/IPlayerCharacterData.h"
#include "engine/object/Object.h"

namespace Kalvora {

class CharacterRef {
 public:
  CharacterRef() = default;
  CharacterRef(
      ICharacterData* character);  // NOLINT: whoever has a character has this. Records are made by make_shared.
  CharacterRef(std::nullptr_t) {}  // NOLINT

  ICharacterData* Get() const { return record_ || entity_ ? character_ : nullptr; }
  IPlayerCharacterData* Player() const { return Get() ? player_ : nullptr; }  // none for monsters and the like
  ICharacterData* operator->() const {
    assert(Get() && "the character is gone: test it before using it");
    return character_;
  }
  ICharacterData& operator*() const { return *operator->(); }
  explicit operator bool() const { return Get() != nullptr; }
  bool operator==(const CharacterRef& other) const { return Get() == other.Get(); }  // the very same, not its like
  bool operator==(const ICharacterData* other) const { return Get() == other; }

 private:
  ICharacterData* character_ = nullptr;
  IPlayerCharacterData* player_ = nullptr;
  std::shared_ptr<const void> record_;
  Ref<const engine::Object> entity_;
};

}  // namespace Kalvora
