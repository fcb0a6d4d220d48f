#include "ui/items/EquipPlaceHolderActivatorForUICharacterItem.h"

#include "ui/items/UICharacterItem.h"

namespace Kalvora {

using Self = EquipPlaceHolderActivatorForUICharacterItem;
static const engine::Register<Self> registered;

void Self::Describe(ClassBuilder<Self>& activator) {
  activator.Fields<&Self::activateWhileEquippedObjects, &Self::activateWhileUnEquippedObjects>();
}

void Self::Start() {
  auto* ui = gameObject->GetComponent<UICharacterItem>();
  if (!ui) return;
  ui->onSetEquippedData.Add(this, &Self::OnSetEquippedData);
  ui->onSetUnEquippedData.Add(this, &Self::OnSetUnEquippedData);
  ui->onSetUnEquippableData.Add(this, &Self::OnSetUnEquippedData);
  ui->ForceUpdate();
}

void Self::Show(bool isEquipped) {
  ShowWhen(isEquipped, activateWhileEquippedObjects);
  ShowWhen(!isEquipped, activateWhileUnEquippedObjects);
}

}  // namespace Kalvora
