// The game's windows, as seen by views of items. GameInstance has the implementation.
#pragma once

#include "core/Names.h"

namespace Kalvora {

enum class InventoryType : uint8_t;
enum class StorageType : uint8_t;

class IItemUIVisibilityManager {
 public:
  virtual ~IItemUIVisibilityManager() = default;
  // What is open decides what a click on an item means.
  virtual bool IsShopDialogVisible() = 0;
  virtual bool IsRefineItemDialogVisible() = 0;
  virtual bool IsDismantleItemDialogVisible() = 0;
  virtual bool IsRepairItemDialogVisible() = 0;
  virtual bool IsEnhanceSocketItemDialogVisible() = 0;
  virtual bool IsStorageDialogVisible() = 0;

  virtual void ShowRefineItemDialog(InventoryType inventoryType, int32_t indexOfData) = 0;
  virtual void ShowDismantleItemDialog(InventoryType inventoryType, int32_t indexOfData) = 0;
  virtual void ShowRepairItemDialog(InventoryType inventoryType, int32_t indexOfData) = 0;
  virtual void ShowEnhanceSocketItemDialog(InventoryType inventoryType, int32_t indexOfData) = 0;
  virtual void ShowStorageDialog(StorageType storageType, const std::string& storageOwnerId, uint32_t objectId,
                                 int16_t weightLimit, int16_t slotLimit) = 0;
  virtual void HideStorageDialog() = 0;
};

// The same for what lies in a container in the world.
class IItemsContainerUIVisibilityManager {
 public:
  virtual ~IItemsContainerUIVisibilityManager() = default;
  virtual bool IsItemsContainerDialogVisible() = 0;
  virtual void ShowItemsContainerDialog(class ItemsContainerEntity& itemsContainerEntity) = 0;
  virtual void HideItemsContainerDialog() = 0;
  virtual class ItemsContainerEntity* ItemsContainerEntity() = 0;  // the one whose window is open, or none
};

}  // namespace Kalvora
