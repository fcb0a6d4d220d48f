/*
 * Shows a faction through the shared game data widgets, which describe their own fields and fill
 * themselves.
 */
#include "ui/character/UIFaction.h"

#include "gamedata/Attributes.h"

namespace Kalvora {

static const engine::Register<UIFaction, UIFactionSelectionManager> registered;

void UIFaction::Describe(ClassBuilder<UIFaction>& entry) { DescribeGameData(entry); }

void UIFaction::UpdateData() { ShowGameData(Data()); }

}  // namespace Kalvora
