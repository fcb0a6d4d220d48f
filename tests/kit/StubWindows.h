// Stands in for all other windows of the game while a test looks at one. The test says which of them are open; `shown`
// lists what was to be opened and closed.
#pragma once

#include "engine/base/Text.h"
#include "engine/object/GameObject.h"
#include "inventory/ItemStacks.h"
#include "tests/ui/framework/GameplayWindows.h"
#include "world/objects/ItemsContainerEntity.h"

class StubWindows : public Kalvora::Described<StubWindows, GameplayWindows> {
 public:
  bool isShopOpen = false, isRefineOpen = false, isDismantleOpen = false, isRepairOpen = false;
  bool isEnhanceSocketOpen = false, isStorageOpen = false, isDealing = false;
  Kalvora::Ref<class Kalvora::ItemsContainerEntity> openContainer;
  std::string shown;  // "Refine 0 3; "

  bool IsShopDialogVisible() override { return isShopOpen; }
  bool IsRefineItemDialogVisible() override { return isRefineOpen; }
  bool IsDismantleItemDialogVisible() override { return isDismantleOpen; }
  bool IsRepairItemDialogVisible() override { return isRepairOpen; }
  bool IsEnhanceSocketItemDialogVisible() override { return isEnhanceSocketOpen; }
  bool IsStorageDialogVisible() override { return isStorageOpen; }
  bool IsDealingDialogVisibleWithDealingState() override { return isDealing; }
  bool IsItemsContainerDialogVisible() override { return openContainer != nullptr; }
  class Kalvora::ItemsContainerEntity* ItemsContainerEntity() override { return openContainer; }

  void ShowRefineItemDialog(Where type, int32_t index) override { Show("Refine", type, index); }
  void ShowDismantleItemDialog(Where type, int32_t index) override { Show("Dismantle", type, index); }
  void ShowRepairItemDialog(Where type, int32_t index) override { Show("Repair", type, index); }
  void ShowEnhanceSocketItemDialog(Where type, int32_t index) override { Show("EnhanceSocket", type, index); }
  void ShowStorageDialog(Kalvora::StorageType type, const std::string& owner, uint32_t, int16_t, int16_t) override {
    shown += engine::Str("Storage ", static_cast<int>(type), " ", owner, "; ");
  }
  void HideStorageDialog() override { shown += "no Storage; "; }
  void ShowItemsContainerDialog(class Kalvora::ItemsContainerEntity& container) override { openContainer = &container; }
  void HideItemsContainerDialog() override { openContainer = nullptr; }

  void ShowNpcDialog(int32_t dataId) override { shown += engine::Str("NpcDialog ", dataId, "; "); }
  void HideNpcDialog() override { shown += "no NpcDialog; "; }
  void ShowQuestRewardItemSelection(int32_t dataId) override { shown += engine::Str("QuestReward ", dataId, "; "); }
  void HideQuestRewardItemSelection() override { shown += "no QuestReward; "; }
  void ShowConstructBuildingDialog(Kalvora::BuildingEntity*) override { shown += "ConstructBuilding; "; }
  void HideConstructBuildingDialog() override { shown += "no ConstructBuilding; "; }
  void ShowCurrentBuildingDialog(Kalvora::BuildingEntity*) override { shown += "CurrentBuilding; "; }
  void HideCurrentBuildingDialog() override { shown += "no CurrentBuilding; "; }
  void ShowWorkbenchDialog(Kalvora::WorkbenchEntity&) override { shown += "Workbench; "; }
  void ShowCraftingQueueItemsDialog(Kalvora::ICraftingQueueSource&) override { shown += "CraftingQueue; "; }

 private:
  void Show(std::string_view dialog, Where type, int32_t index) {
    shown += engine::Str(dialog, " ", static_cast<int>(type), " ", index, "; ");
  }
};
