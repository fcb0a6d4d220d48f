// The figures of characters that a panel lists, standing somewhere in the scene: all are made at once, one is seen.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class CharacterPreviews {
 public:
  // Dressed as that character is, and out of sight; none when its figure can't be made.
  static BaseCharacterModel* Add(const ICharacterData& character, const Ref<GameObject>& container);
  static void ShowOnly(BaseCharacterModel* model, const Ref<GameObject>& container);
  static void Clear(const Ref<GameObject>& container);
};

}  // namespace Kalvora
