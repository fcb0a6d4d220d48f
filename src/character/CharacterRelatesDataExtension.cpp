#include "character/CharacterRelatesDataExtension.h"

#include "core/Unbuilt.h"

namespace Kalvora {

bool NotEmptySlot(const CharacterItemPtr& item) { return Unbuilt(); }

}  // namespace Kalvora
