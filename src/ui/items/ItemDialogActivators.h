// Objects that are there exactly while a window for items is open: "RefineItemUIActivator": { "activateObjects": [...]
// } Without any windows they stay as they are.
#pragma once

#include "core/Names.h"
#include "engine/object/GameObject.h"

namespace Kalvora {

class BaseItemDialogActivator : public Described<BaseItemDialogActivator, Component> {
 public:
  static void Describe(ClassBuilder<BaseItemDialogActivator>& activator);
  std::vector<Ref<GameObject>> activateObjects;

  void LateUpdate() override;

 protected:
  virtual bool IsOpen(IItemUIVisibilityManager& windows) const = 0;
};

class RefineItemUIActivator : public Described<RefineItemUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};
class DismantleItemUIActivator : public Described<DismantleItemUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};
class RepairItemUIActivator : public Described<RepairItemUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};
class EnhanceSocketItemUIActivator : public Described<EnhanceSocketItemUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};
class StorageUIActivator : public Described<StorageUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};
class ShopUIActivator : public Described<ShopUIActivator, BaseItemDialogActivator> {
  bool IsOpen(IItemUIVisibilityManager& windows) const override;
};

}  // namespace Kalvora
