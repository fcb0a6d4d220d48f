#include "ui/hud/UIDiscoveryEntry.h"

#include "ui/character/UICharacterList.h"
#include "ui/framework/FillWidgets.h"

namespace Kalvora {

static const engine::Register<UIDiscoveryEntry, UIDiscoveryList, UIDiscoveryEntrySelectionManager> registered;

void UIDiscoveryEntry::Describe(ClassBuilder<UIDiscoveryEntry>& entry) {
  entry.Fields<&UIDiscoveryEntry::formatKeyName, &UIDiscoveryEntry::formatKeyLevel, &UIDiscoveryEntry::uiTextName,
               &UIDiscoveryEntry::uiTextLevel, &UIDiscoveryEntry::list>();
}
void UIDiscoveryList::Describe(ClassBuilder<UIDiscoveryList>& panel) {
  panel.Fields<&UIDiscoveryList::uiCharacterList>();
}

void UIDiscoveryEntry::UpdateData() {
  WriteText(uiTextName, formatKeyName, Data().characterName);
  WriteText(uiTextLevel, formatKeyLevel, FormatNumber(Data().level, "N0"));
}

}  // namespace Kalvora
