// What changes while an item is shown: the windows that are open beside it, its lock, the cooldown of its skill.
#include "character/CharacterRecords.h"
#include "core/GameInstance.h"
#include "gamedata/BaseSkill.h"
#include "inventory/ItemStacks.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/items/UICharacterItem.h"

namespace Kalvora {

void UICharacterItem::UpdateUI() {
  CatchUpWithCoolDown(UsingSkill(), Character());
  if (IsVisible() && IsOwningCharacter()) UpdateAllStates(false);
}

void UICharacterItem::Update() {
  BaseUISelectionEntry::Update();
  UpdateLockRemainsDuration(engine::App::Current().time.deltaTime);
  CountCoolDown(UsingSkill(), Level());
}

void UICharacterItem::OnDisable() {
  BaseUISelectionEntry::OnDisable();
  lockRemainsDuration_ = 0;
}

// ---------------------------------------------------------------- which windows are open

static bool IsOpen(bool (IItemUIVisibilityManager::*isDialogVisible)()) {
  IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager();
  return windows && (windows->*isDialogVisible)();
}

void UICharacterItem::TellState(bool& isOn, bool holds, bool initData, const Event<>& appear,
                                const Event<>& disappear) {
  holds = holds && IsOwningCharacter();
  if (std::exchange(isOn, holds) != holds || initData) (holds ? appear : disappear).Raise();
}

void UICharacterItem::UpdateAllStates(bool initData) {
  UpdateShopUIVisibility(initData);
  UpdateRefineItemUIVisibility(initData);
  UpdateDismantleItemUIVisibility(initData);
  UpdateRepairItemUIVisibility(initData);
  UpdateEnhanceSocketUIVisibility(initData);
  UpdateStorageUIVisibility(initData);
  UpdateDealingState(initData);
}

bool UICharacterItem::IsEquipmentToServe() const {
  return EquipmentItem() && InventoryType() != InventoryType::StorageItems;
}

void UICharacterItem::UpdateShopUIVisibility(bool initData) {
  TellState(isSellItemDialogAppeared_,
            InventoryType() == InventoryType::NonEquipItems && IsOpen(&IItemUIVisibilityManager::IsShopDialogVisible),
            initData, onNpcSellItemDialogAppear, onNpcSellItemDialogDisappear);
}
void UICharacterItem::UpdateRefineItemUIVisibility(bool initData) {
  TellState(isRefineItemDialogAppeared_,
            IsEquipmentToServe() && IsOpen(&IItemUIVisibilityManager::IsRefineItemDialogVisible), initData,
            onRefineItemDialogAppear, onRefineItemDialogDisappear);
}
void UICharacterItem::UpdateDismantleItemUIVisibility(bool initData) {
  TellState(isDismantleItemDialogAppeared_,
            InventoryType() == InventoryType::NonEquipItems &&
                IsOpen(&IItemUIVisibilityManager::IsDismantleItemDialogVisible) &&
                GameInstance::Singleton()->dismantleFilter.Filter(CharacterItem()),
            initData, onDismantleItemDialogAppear, onDismantleItemDialogDisappear);
}
void UICharacterItem::UpdateRepairItemUIVisibility(bool initData) {
  TellState(isRepairItemDialogAppeared_,
            IsEquipmentToServe() && IsOpen(&IItemUIVisibilityManager::IsRepairItemDialogVisible), initData,
            onRepairItemDialogAppear, onRepairItemDialogDisappear);
}
void UICharacterItem::UpdateEnhanceSocketUIVisibility(bool initData) {
  TellState(isEnhanceSocketItemDialogAppeared_,
            IsEquipmentToServe() && IsOpen(&IItemUIVisibilityManager::IsEnhanceSocketItemDialogVisible), initData,
            onEnhanceSocketItemDialogAppear, onEnhanceSocketItemDialogDisappear);
}
void UICharacterItem::UpdateStorageUIVisibility(bool initData) {
  TellState(
      isStorageDialogAppeared_,
      InventoryType() == InventoryType::NonEquipItems && IsOpen(&IItemUIVisibilityManager::IsStorageDialogVisible),
      initData, onStorageDialogAppear, onStorageDialogDisappear);
}
void UICharacterItem::UpdateDealingState(bool initData) {
  BaseUISceneGameplay* windows = BaseUISceneGameplay::Singleton();
  TellState(
      isDealingStateEntered_,
      InventoryType() == InventoryType::NonEquipItems && windows && windows->IsDealingDialogVisibleWithDealingState(),
      initData, onEnterDealingState, onExitDealingState);
}

// ---------------------------------------------------------------- clocks

void UICharacterItem::UpdateLockRemainsDuration(float deltaTime) {
  lockRemainsDuration_ = CharacterItem() ? std::max(0.0f, CharacterItem()->lockRemainsDuration - deltaTime) : 0;
  const bool isLock = lockRemainsDuration_ > 0;
  ShowWhen(isLock, uiTextLockRemainsDuration);
  if (isLock)
    WriteText(uiTextLockRemainsDuration, formatKeyLockRemainsDuration, FormatNumber(lockRemainsDuration_, "N0"));
  if (std::exchange(dirtyIsLock_, isLock) == isLock) return;
  ShowWhen(isLock, lockObjects);
  ShowWhen(!isLock, noLockObjects);
}

const BaseSkill* UICharacterItem::UsingSkill() const { return SkillItem() ? SkillItem()->UsingSkill() : nullptr; }

}  // namespace Kalvora
