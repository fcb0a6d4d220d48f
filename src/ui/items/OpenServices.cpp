#include "ui/items/OpenServices.h"

#include "core/GameInstance.h"
#include "inventory/ItemStacks.h"
#include "ui/framework/IItemUIVisibilityManager.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

bool HandToOpenService(UICharacterItem& entry) {
  const GameInstance& game = *GameInstance::Singleton();
  IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager();
  if (!windows || !entry.IsOwningCharacter() || entry.InventoryType() > InventoryType::EquipWeaponLeft) return false;
  const bool isInBag = entry.InventoryType() == InventoryType::NonEquipItems;
  const bool isGear = entry.EquipmentItem() != nullptr;
  if (isGear && !game.canRefineItemByPlayer && windows->IsRefineItemDialogVisible()) entry.OnClickSetRefineItem();
  else if (isGear && !game.canRepairItemByPlayer && windows->IsRepairItemDialogVisible()) entry.OnClickSetRepairItem();
  else if (isInBag && !game.canDismantleItemByPlayer && windows->IsDismantleItemDialogVisible() &&
           game.dismantleFilter.Filter(entry.CharacterItem()))
    entry.OnClickSetDismantleItem();
  else return false;
  return true;
}

}  // namespace Kalvora
