#include "character/CharacterRelatesDataExtension.h"

namespace Kalvora {

bool NotEmptySlot(const CharacterItemPtr& item) { return !IsEmpty(item) && item->GetItem() && item->amount > 0; }

}  // namespace Kalvora
