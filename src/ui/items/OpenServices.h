// While a window to refine, repair or dismantle is open, a click on an item puts it there.
#pragma once

namespace Kalvora {

class UICharacterItem;

bool HandToOpenService(UICharacterItem& entry);  // false: no such window is open, or it can't take this item

}  // namespace Kalvora
