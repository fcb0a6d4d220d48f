#include "ui/items/ItemDialogActivators.h"

#include "core/GameInstance.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/IItemUIVisibilityManager.h"

namespace Kalvora {

static const engine::Register<RefineItemUIActivator, DismantleItemUIActivator, RepairItemUIActivator,
                              EnhanceSocketItemUIActivator, StorageUIActivator, ShopUIActivator>
    registered;

void BaseItemDialogActivator::Describe(ClassBuilder<BaseItemDialogActivator>& activator) {
  activator.Fields<&BaseItemDialogActivator::activateObjects>();
}
void BaseItemDialogActivator::LateUpdate() {
  if (IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager())
    ShowWhen(IsOpen(*windows), activateObjects);
}

using Windows = IItemUIVisibilityManager;
bool RefineItemUIActivator::IsOpen(Windows& windows) const { return windows.IsRefineItemDialogVisible(); }
bool DismantleItemUIActivator::IsOpen(Windows& windows) const { return windows.IsDismantleItemDialogVisible(); }
bool RepairItemUIActivator::IsOpen(Windows& windows) const { return windows.IsRepairItemDialogVisible(); }
bool EnhanceSocketItemUIActivator::IsOpen(Windows& windows) const { return windows.IsEnhanceSocketItemDialogVisible(); }
bool StorageUIActivator::IsOpen(Windows& windows) const { return windows.IsStorageDialogVisible(); }
bool ShopUIActivator::IsOpen(Windows& windows) const { return windows.IsShopDialogVisible(); }

}  // namespace Kalvora
