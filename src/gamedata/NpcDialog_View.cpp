#include "gamedata/NpcDialog.h"

#include "core/Unbuilt.h"

namespace Kalvora {

void NpcDialog::RenderUI(UINpcDialog& view) { Unbuilt(); }
void NpcDialog::UnrenderUI(UINpcDialog& view) { Unbuilt(); }

}  // namespace Kalvora
