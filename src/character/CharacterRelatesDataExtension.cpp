/*
 * Tells usable slots from free ones; a record without game data can be neither of the two.
 */
#include "character/CharacterRelatesDataExtension.h"

namespace Kalvora {

bool NotEmptySlot(const CharacterItemPtr& item) { return !IsEmpty(item) && item->GetItem() && item->amount > 0; }
bool IsFreeSlot(const CharacterItemPtr& item) { return IsEmpty(item) || item->dataId == 0 || item->amount <= 0; }

}  // namespace Kalvora
