#include "gamedata/NpcDialog.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void NpcDialog::GoToNextDialog(BasePlayerCharacterEntity& character, uint8_t menuIndex) { Unbuilt(); }

}  // namespace Kalvora
