// Beside a slot for equipment: one group of objects while something is worn there, another one, a silhouette for
// example, while it is empty.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class EquipPlaceHolderActivatorForUICharacterItem
    : public Described<EquipPlaceHolderActivatorForUICharacterItem, Component> {
 public:
  static void Describe(ClassBuilder<EquipPlaceHolderActivatorForUICharacterItem>& activator);
  std::vector<Ref<GameObject>> activateWhileEquippedObjects, activateWhileUnEquippedObjects;

  void Start() override;  // listens to the view from then on
  void OnSetEquippedData() { Show(true); }
  void OnSetUnEquippedData() { Show(false); }

 private:
  void Show(bool isEquipped);
};

}  // namespace Kalvora
