#include "ui/items/UIStorageItems.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Text.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientStorageActions.h"
#include "net/messages/StorageMessages.h"
#include "world/buildings/CampFireEntity.h"
#include "world/buildings/PlayerCharacterBuildingComponent.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIStorageItems, UICampfireItems> registered;

void UIStorageItems::Describe(ClassBuilder<UIStorageItems>& window) {
  window.Fields<&UIStorageItems::formatKeyWeightLimit, &UIStorageItems::formatKeySlotLimit,
                &UIStorageItems::uiTextWeightLimit, &UIStorageItems::uiTextSlotLimit>();
}

// ---------------------------------------------------------------- opened and closed

void UIStorageItems::Show(enum StorageType storageType, const std::string& storageOwnerId, BaseGameEntity* targetEntity,
                          int16_t weightLimit, int16_t slotLimit) {
  storage_ = {storageType, storageOwnerId};
  targetEntity_ = targetEntity;
  isOfBuilding_ = targetEntity != nullptr;
  weightLimit_ = weightLimit;
  slotLimit_ = slotLimit;
  doNotCloseStorageOnDisable_ = false;
  // What lies in another one could be clicked until the server has told what is in this one.
  if (std::exchange(listed_, storage_) != storage_) UpdateData(std::vector<CharacterItemPtr>());
  Show();
}

void UIStorageItems::Hide(bool doNotCloseStorageOnDisable) {
  doNotCloseStorageOnDisable_ = doNotCloseStorageOnDisable;
  UICharacterItems::Hide();
}

void UIStorageItems::OnEnable() {
  UICharacterItems::OnEnable();
  ClientStorageActions::OnNotifyStorageItemsUpdated().Add(
      this, [this](const std::vector<CharacterItemPtr>& items) { UpdateData(items); });
}

void UIStorageItems::OnDisable() {
  ClientStorageActions::OnNotifyStorageItemsUpdated().RemoveAllOf(this);
  // Closes only an open storage: windows also hide when the game begins. A failure isn't shown: a disconnected player
  // needs no message about it.
  const bool isOpen = storage_.storageType != StorageType::None;
  if (isOpen && !std::exchange(doNotCloseStorageOnDisable_, false))
    GameInstance::ClientStorageHandlers()->RequestCloseStorage(
        [](const engine::ResponseHandlerData&, engine::AckCode, const ResponseCloseStorageMessage&) {});
  doNotCloseStorageOnDisable_ = false;
  storage_ = {};
  targetEntity_ = nullptr;
  isOfBuilding_ = false;
  weightLimit_ = slotLimit_ = 0;
  UICharacterItems::OnDisable();
}

// ---------------------------------------------------------------- what is in it

void UIStorageItems::UpdateData(const std::vector<CharacterItemPtr>& characterItems) {
  inventoryType = InventoryType::StorageItems;
  UICharacterItems::UpdateData(PlayingCharacter(), characterItems);
}

void UIStorageItems::GenerateList() {
  totalWeight_ = 0;
  usedSlots_ = 0;
  for (const CharacterItemPtr& item : LoadedList()) {
    if (IsEmptySlot(item)) continue;
    totalWeight_ += item->GetItem()->weight * static_cast<float>(item->amount);
    ++usedSlots_;
  }
  CacheList().maxEntries = ClientStorageActions::MAX_ITEMS;
  UICharacterItems::GenerateList();
}

void UIStorageItems::Update() {
  UICharacterItems::Update();
  if (isOfBuilding_ && !targetEntity_) return Hide();  // the chest was destroyed
  if (weightLimit_ <= 0) WriteText(uiTextWeightLimit, LanguageManager::GetText(UITextKeys::UI_LABEL_UNLIMIT_WEIGHT));
  else
    WriteText(uiTextWeightLimit, formatKeyWeightLimit, FormatNumber(totalWeight_, "N2"),
              FormatNumber(weightLimit_, "N2"));
  if (slotLimit_ <= 0) WriteText(uiTextSlotLimit, LanguageManager::GetText(UITextKeys::UI_LABEL_UNLIMIT_SLOT));
  else WriteText(uiTextSlotLimit, formatKeySlotLimit, FormatNumber(usedSlots_, "N0"), FormatNumber(slotLimit_, "N0"));
}

// ---------------------------------------------------------------- campfires

void UICampfireItems::Describe(ClassBuilder<UICampfireItems>& window) {
  window
      .Fields<&UICampfireItems::uiTextTurnOnElapsed, &UICampfireItems::turnOnObjects,
              &UICampfireItems::turnOffObjects>()
      .Methods<&UICampfireItems::OnClickTurnOn, &UICampfireItems::OnClickTurnOff>();
}

void UICampfireItems::OnEnable() {
  UIStorageItems::OnEnable();
  campFireEntity_ = dynamic_cast<CampFireEntity*>(TargetEntity());
}

void UICampfireItems::Update() {
  UIStorageItems::Update();
  if (!campFireEntity_) return;
  const auto seconds = static_cast<int32_t>(campFireEntity_->TurnOnElapsed());
  WriteText(uiTextTurnOnElapsed,
            engine::Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60));
  ShowWhen(campFireEntity_->IsTurnOn(), turnOnObjects);
  ShowWhen(!campFireEntity_->IsTurnOn(), turnOffObjects);
}

// A blow ends first.
static void Ask(bool (PlayerCharacterBuildingComponent::*call)(uint32_t), const BaseGameEntity* fire) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (player && fire) player->wishes.Add([=, id = fire->ObjectId()] { (player->Building().*call)(id); });
}
void UICampfireItems::OnClickTurnOn() {
  Ask(&PlayerCharacterBuildingComponent::CallServerTurnOnCampFire, TargetEntity());
}
void UICampfireItems::OnClickTurnOff() {
  Ask(&PlayerCharacterBuildingComponent::CallServerTurnOffCampFire, TargetEntity());
}

}  // namespace Kalvora
