// An empty set of gameplay windows, for tests of their base class.
#pragma once

#include "ui/framework/BaseUISceneGameplay.h"

class GameplayWindows : public engine::Described<GameplayWindows, Kalvora::BaseUISceneGameplay> {
 public:
  using Where = Kalvora::InventoryType;
  bool IsShopDialogVisible() override { return false; }
  bool IsRefineItemDialogVisible() override { return false; }
  bool IsDismantleItemDialogVisible() override { return false; }
  bool IsRepairItemDialogVisible() override { return false; }
  bool IsEnhanceSocketItemDialogVisible() override { return false; }
  bool IsStorageDialogVisible() override { return false; }
  bool IsItemsContainerDialogVisible() override { return false; }
  bool IsDealingDialogVisibleWithDealingState() override { return false; }
  void ShowRefineItemDialog(Where, int32_t) override {}
  void ShowDismantleItemDialog(Where, int32_t) override {}
  void ShowRepairItemDialog(Where, int32_t) override {}
  void ShowEnhanceSocketItemDialog(Where, int32_t) override {}
  void ShowStorageDialog(Kalvora::StorageType, const std::string&, uint32_t, int16_t, int16_t) override {}
  void HideStorageDialog() override {}
  void ShowItemsContainerDialog(class Kalvora::ItemsContainerEntity&) override {}
  void HideItemsContainerDialog() override {}
  class Kalvora::ItemsContainerEntity* ItemsContainerEntity() override { return nullptr; }
  void OnControllerSetup(Kalvora::BasePlayerCharacterEntity&) override {}
  void OnControllerDesetup(Kalvora::BasePlayerCharacterEntity&) override {}
  void SetTargetEntity(Kalvora::BaseGameEntity*) override {}
  void SetActivePlayerCharacter(Kalvora::BasePlayerCharacterEntity*) override {}
  void ShowNpcDialog(int32_t) override {}
  void HideNpcDialog() override {}
  void ShowQuestRewardItemSelection(int32_t) override {}
  void HideQuestRewardItemSelection() override {}
  void ShowConstructBuildingDialog(Kalvora::BuildingEntity*) override {}
  void HideConstructBuildingDialog() override {}
  void ShowCurrentBuildingDialog(Kalvora::BuildingEntity*) override {}
  void HideCurrentBuildingDialog() override {}
  void ShowWorkbenchDialog(Kalvora::WorkbenchEntity&) override {}
  void ShowCraftingQueueItemsDialog(Kalvora::ICraftingQueueSource&) override {}
};
