// What an item gives whoever wears it, and what it takes to wear it.
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

void UICharacterItem::ShowBonuses() {}

}  // namespace Kalvora
