#include "character/BaseGameplayRule.h"

#include "core/Unbuilt.h"

namespace Kalvora {

uint8_t BaseGameplayRule::GetItemMaxSocket(const IPlayerCharacterData& character, const CharacterItem& item) {
  return Unbuilt();
}

}  // namespace Kalvora
