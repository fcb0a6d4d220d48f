// Where a smith waits for something to refine, repair or take apart, a click on it hands it to him.
#pragma once

namespace Kalvora {

class UICharacterItem;

bool HandToOpenService(UICharacterItem& entry);  // false: nobody waits, or he can do nothing for this one

}  // namespace Kalvora
