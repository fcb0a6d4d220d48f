#include "character/BaseGameplayRule.h"

#include "character/CharacterItem.h"
#include "gamedata/IItem.h"

namespace Kalvora {

uint8_t BaseGameplayRule::GetItemMaxSocket(const IPlayerCharacterData&, const CharacterItem& item) {
  return item.GetEquipmentItem() ? item.GetEquipmentItem()->MaxSocket() : uint8_t{0};
}

}  // namespace Kalvora
