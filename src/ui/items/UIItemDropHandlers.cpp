#include "ui/items/UIItemDropHandlers.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/ItemExtension.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/StorageMessages.h"
#include "ui/items/UICharacterItem.h"
#include "ui/items/UICharacterItemDragHandler.h"

namespace Kalvora {

using enum InventoryType;
using Source = UICharacterItemDragHandler::SourceLocation;

static const engine::Register<UICharacterItemDropHandler, UIEquipItemSlotDropHandler> registered;

static int16_t PlaceIn(const UICharacterItem& entry) { return static_cast<int16_t>(entry.IndexOfData()); }
static bool IsWorn(InventoryType type) {
  return type == EquipItems || type == EquipWeaponRight || type == EquipWeaponLeft;
}

// ---------------------------------------------------------------- any place

void BaseItemPlaceDropHandler::Describe(ClassBuilder<BaseItemPlaceDropHandler>& target) {
  target.Fields<&BaseItemPlaceDropHandler::uiCharacterItem>();
}

void BaseItemPlaceDropHandler::Start() {
  if (!uiCharacterItem) uiCharacterItem = gameObject->GetComponent<UICharacterItem>();
}

bool BaseItemPlaceDropHandler::Accepts(const UIDragHandler& /*drag*/) {
  if (!uiCharacterItem) engine::LogWarning(Class().name, "`uicharacterItem` is empty");
  return uiCharacterItem != nullptr;
}

void BaseItemPlaceDropHandler::EquipItem(const UICharacterItemDragHandler& draggedItemUI) {
  const UICharacterItem& item = *draggedItemUI.uiCharacterItem;
  if (!uiCharacterItem->IsSetupAsEquipSlot()) return;
  const InventoryType type = uiCharacterItem->InventoryType();
  const bool isForPlace = type == EquipItems ? item.ArmorItem() && ItemExtension::GetEquipPosition(item.ArmorItem()) ==
                                                                       uiCharacterItem->EquipPosition()
                                             : item.WeaponItem() || item.ShieldItem();
  if (!isForPlace) return ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CANNOT_EQUIP);
  ClientInventoryHandlersExtensions::RequestEquipItem(*GameInstance::ClientInventoryHandlers(), PlaceIn(item), type,
                                                      uiCharacterItem->EquipSlotIndex());
}

// ---------------------------------------------------------------- an entry of a list

void UICharacterItemDropHandler::Describe(ClassBuilder<UICharacterItemDropHandler>& target) {
  using Self = UICharacterItemDropHandler;
  target.Fields<&Self::doNotUnEquipItem, &Self::doNotSwapOrMergeItem, &Self::doNotEquipItem, &Self::doNotMoveToStorage,
                &Self::doNotMoveFromStorage, &Self::doNotSwapOrMergeStorageItem, &Self::doNotSwapOrMergeWithStorageItem,
                &Self::doNotSwapOrMergeWithInventoryItem>();
}

bool UICharacterItemDropHandler::Accepts(const UIDragHandler& drag) {
  const auto* dragged = dynamic_cast<const UICharacterItemDragHandler*>(&drag);
  return BaseItemPlaceDropHandler::Accepts(drag) && dragged && dragged->sourceLocation <= Source::StorageItems &&
         dragged->uiCharacterItem != uiCharacterItem;
}

void UICharacterItemDropHandler::Take(UIDragHandler& drag) {
  auto& dragged = static_cast<UICharacterItemDragHandler&>(drag);
  if (dragged.sourceLocation == Source::NonEquipItems) OnDropNonEquipItem(dragged);
  else if (dragged.sourceLocation == Source::EquipItems) OnDropEquipItem(dragged);
  else OnDropStorageItem(dragged);
}

void UICharacterItemDropHandler::MoveToStorage(UICharacterItemDragHandler& draggedItemUI) {
  if (!doNotMoveToStorage)
    draggedItemUI.uiCharacterItem->OnClickMoveToStorage(doNotSwapOrMergeWithStorageItem ? int16_t{-1}
                                                                                        : PlaceIn(*uiCharacterItem));
}

void UICharacterItemDropHandler::OnDropNonEquipItem(UICharacterItemDragHandler& draggedItemUI) {
  const InventoryType type = uiCharacterItem->InventoryType();
  if (type == StorageItems) MoveToStorage(draggedItemUI);
  else if (IsWorn(type) && !doNotEquipItem) EquipItem(draggedItemUI);
  else if (type == NonEquipItems && !doNotSwapOrMergeItem)
    GameInstance::ClientInventoryHandlers()->RequestSwapOrMergeItem(
        {.fromIndex = PlaceIn(*draggedItemUI.uiCharacterItem), .toIndex = PlaceIn(*uiCharacterItem)});
}

void UICharacterItemDropHandler::OnDropEquipItem(UICharacterItemDragHandler& draggedItemUI) {
  const UICharacterItem& worn = *draggedItemUI.uiCharacterItem;
  const InventoryType type = uiCharacterItem->InventoryType();
  if (type == StorageItems) MoveToStorage(draggedItemUI);
  else if (type == NonEquipItems && !doNotUnEquipItem)
    ClientInventoryHandlersExtensions::RequestUnEquipItem(*GameInstance::ClientInventoryHandlers(),
                                                          worn.InventoryType(), PlaceIn(worn), worn.EquipSlotIndex(),
                                                          PlaceIn(*uiCharacterItem));
}

void UICharacterItemDropHandler::OnDropStorageItem(UICharacterItemDragHandler& draggedItemUI) {
  UICharacterItem& stored = *draggedItemUI.uiCharacterItem;
  const InventoryType type = uiCharacterItem->InventoryType();
  if (type == StorageItems && !doNotSwapOrMergeStorageItem)
    GameInstance::ClientStorageHandlers()->RequestSwapOrMergeStorageItem(
        {.storageType = GameInstance::OpenedStorageType(),
         .storageOwnerId = GameInstance::OpenedStorageOwnerId(),
         .fromIndex = PlaceIn(stored),
         .toIndex = PlaceIn(*uiCharacterItem)});
  else if ((type == NonEquipItems || IsWorn(type)) && !doNotMoveFromStorage)
    stored.OnClickMoveFromStorage(type, uiCharacterItem->EquipSlotIndex(),
                                  doNotSwapOrMergeWithInventoryItem ? int16_t{-1} : PlaceIn(*uiCharacterItem));
}

// ---------------------------------------------------------------- a place for equipment

void UIEquipItemSlotDropHandler::Describe(ClassBuilder<UIEquipItemSlotDropHandler>& target) {
  target.Fields<&UIEquipItemSlotDropHandler::objectFits>();
}

void UIEquipItemSlotDropHandler::Take(UIDragHandler& drag) {
  const auto* dragged = dynamic_cast<const UICharacterItemDragHandler*>(&drag);
  if (!dragged) return;
  if (dragged->sourceLocation == Source::NonEquipItems) EquipItem(*dragged);
  else if (dragged->sourceLocation == Source::StorageItems)
    dragged->uiCharacterItem->OnClickMoveFromStorage(uiCharacterItem->InventoryType(),
                                                     uiCharacterItem->EquipSlotIndex(), PlaceIn(*uiCharacterItem));
}

void UIEquipItemSlotDropHandler::OnEnable() {
  if (objectFits) UIDragHandler::OnDragging().Add(this, &UIEquipItemSlotDropHandler::ShowWhetherItFits);
}
void UIEquipItemSlotDropHandler::OnDisable() {
  UIDragHandler::OnDragging().Remove(this, &UIEquipItemSlotDropHandler::ShowWhetherItFits);
  ShowWhetherItFits(nullptr);
}

void UIEquipItemSlotDropHandler::ShowWhetherItFits(UIDragHandler* drag) {
  const auto* dragged = dynamic_cast<const UICharacterItemDragHandler*>(drag);
  const bool isToWear =
      dragged && (dragged->sourceLocation == Source::NonEquipItems || dragged->sourceLocation == Source::StorageItems);
  if (objectFits) objectFits->SetActive(isToWear && Fits(*dragged->uiCharacterItem));
}

bool UIEquipItemSlotDropHandler::Fits(const UICharacterItem& item) const {
  if (!uiCharacterItem) return false;
  const InventoryType place = uiCharacterItem->InventoryType();
  const bool isLeftHand = place == EquipWeaponLeft;
  bool isForPlace = false;
  if (item.ArmorItem()) {
    isForPlace =
        place == EquipItems && ItemExtension::GetEquipPosition(item.ArmorItem()) == uiCharacterItem->EquipPosition();
  } else if (place != EquipItems) {
    const WeaponItemEquipType type = ItemExtension::GetEquipType(item.WeaponItem());
    isForPlace = item.ShieldItem() ? isLeftHand
                                   : type == WeaponItemEquipType::DualWieldable ||
                                         isLeftHand == (type == WeaponItemEquipType::OffHandOnly);
  }
  UITextKeys reason;
  const ICharacterData* player = PlayingCharacter();
  return isForPlace && player && ItemExtension::CanEquip(item.EquipmentItem(), *player, reason);
}

}  // namespace Kalvora
