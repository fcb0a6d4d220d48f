// What the player does with an item.
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "inventory/ItemStacks.h"
#include "net/client/ClientHandlers.h"
#include "net/client/ClientInventoryHandlersExtensions.h"
#include "net/messages/InventoryMessages.h"
#include "net/messages/StorageMessages.h"
#include "ui/framework/BaseUISceneGameplay.h"
#include "ui/framework/IItemUIVisibilityManager.h"
#include "ui/framework/UISceneGlobal.h"
#include "ui/items/OneRequest.h"
#include "ui/items/OpenServices.h"
#include "ui/items/UIBaseOwningCharacterItem.h"
#include "ui/items/UICharacterHotkeys.h"
#include "ui/items/UICharacterItem.h"
#include "world/objects/ItemsContainerEntity.h"
#include "world/player/AskWhenFree.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora {

using enum InventoryType;

static int16_t Short(int32_t value) { return static_cast<int16_t>(value); }

// ---------------------------------------------------------------- the item that was clicked

static StorageId OpenStorage() { return {GameInstance::OpenedStorageType(), GameInstance::OpenedStorageOwnerId()}; }

bool UICharacterItem::Click(std::initializer_list<enum InventoryType> from) {
  if (!IsOwningCharacter() || !Item() || std::ranges::find(from, InventoryType()) == from.end()) return false;
  clicked_ = {CharacterItem()->id, InventoryType(), OpenStorage()};
  return true;
}

// Where there is no choice, nothing is asked.
void UICharacterItem::AskAmount(UITextKeys title, UITextKeys description, std::function<void(int32_t)> onConfirm,
                                int32_t lowest) {
  const int32_t amount = CharacterItem()->amount;
  if (amount == lowest) return onConfirm(amount);
  UISceneGlobal::ShowInputDialog(LanguageManager::GetText(title), LanguageManager::GetText(description),
                                 {.onConfirmInteger = {this, std::move(onConfirm)},
                                  .minAmount = lowest,
                                  .maxAmount = amount,
                                  .defaultAmount = amount});
}

static const ItemsContainerEntity* OpenContainer() {
  IItemsContainerUIVisibilityManager* windows = GameInstance::ItemsContainerUIVisibilityManager();
  return windows ? windows->ItemsContainerEntity() : nullptr;
}
static const CharacterItemPtr* FindIn(const std::vector<CharacterItemPtr>& items, const std::string& id) {
  const auto found = std::ranges::find_if(items, [&](const CharacterItemPtr& item) { return item && item->id == id; });
  return found == items.end() ? nullptr : &*found;
}

// Where it lies now, and how many of it can be meant; none when it has gone. Nothing is selected any more then.
std::optional<UICharacterItem::Place> UICharacterItem::TakeClicked(int32_t amount) {
  const auto place = [&](int32_t index, const CharacterItemPtr& item) {
    return Place{Short(index), Short(std::clamp<int32_t>(amount, 1, item->amount)), EquipSlotIndex()};
  };
  std::optional<Place> found;
  if (clicked_.inventoryType == StorageItems) {
    // Only its own list knows what lies in a storage.
    const auto* list = dynamic_cast<UICharacterItemSelectionManager*>(selectionManager.Get());
    for (int i = 0; list && clicked_.storage == OpenStorage() && i < list->Count() && !found; ++i) {
      const UICharacterItem* entry = list->Get(i);
      if (entry && entry->Item() && entry->CharacterItem()->id == clicked_.id)
        found = place(entry->IndexOfData(), entry->CharacterItem());
    }
  } else if (clicked_.inventoryType == ItemsContainer) {
    if (const ItemsContainerEntity* container = OpenContainer()) {
      const std::vector<CharacterItemPtr>& items = container->items.Items();
      if (const CharacterItemPtr* item = FindIn(items, clicked_.id))
        found = place(static_cast<int32_t>(item - items.data()), *item);
    }
  } else if (const ICharacterData* player = PlayingCharacter()) {
    CharacterDataExtension::FoundItem item;
    if (CharacterDataExtension::FindItemById(*player, clicked_.id, item) &&
        item.inventoryType == clicked_.inventoryType) {
      found = place(std::max(item.itemIndex, 0), item.characterItem);
      if (item.itemIndex < 0) found->equipSlotIndex = item.equipWeaponSet;
    }
  }
  ClearSelection();
  return found;
}

void UICharacterItem::ClearSelection() {
  if (selectionManager) selectionManager->DeselectSelectedUI();
}

// A slip of the finger must not sell anything: in a shop, the item is only explained, with the button that sells it.
void UICharacterItem::OnRightClick() {
  IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager();
  BaseUISceneGameplay* screen = BaseUISceneGameplay::Singleton();
  if (InventoryType() == StorageItems) OnClickMoveFromStorage();
  else if (windows && windows->IsStorageDialogVisible()) OnClickMoveToStorage();
  else if (windows && windows->IsShopDialogVisible()) OnClickSelect();
  else if (screen && screen->IsDealingDialogVisibleWithDealingState()) OnClickSetDealingItem();
  else OnClickUse();
}

// The same, but where a service is open each click has handed the thing to that; and where many are chosen, to that.
void UICharacterItem::OnDoubleClick() {
  const bool areManyChosen = selectionManager && selectionManager->selectionMode == UISelectionMode::SelectMultiple;
  if (!areManyChosen && !HandToOpenService(*this)) OnRightClick();
}

// ---------------------------------------------------------------- wearing and using

void UICharacterItem::OnClickEquip() {
  if (!Click({NonEquipItems})) return;
  if (const std::optional<Place> item = TakeClicked(1))
    ClientInventoryHandlersExtensions::RequestEquipItem(*GameInstance::ClientInventoryHandlers(), *PlayingCharacter(),
                                                        item->index);
}

void UICharacterItem::OnClickUnEquip() {
  if (!Click({EquipItems, EquipWeaponRight, EquipWeaponLeft})) {
    if (IsOwningCharacter() && InventoryType() != NonEquipItems) ClearSelection();
  } else if (const std::optional<Place> item = TakeClicked(1)) {
    ClientInventoryHandlersExtensions::RequestUnEquipItem(
        *GameInstance::ClientInventoryHandlers(), clicked_.inventoryType, item->index, item->equipSlotIndex, -1);
  }
}

void UICharacterItem::OnClickUse() {
  if (!IsOwningCharacter() || !Item()) return;
  const std::string id = CharacterItem()->id;
  ClearSelection();
  UICharacterHotkeys::SetupAndUseOtherHotkey(HotkeyType::Item, id);
}

// ---------------------------------------------------------------- giving away

void UICharacterItem::OnClickDrop() {
  if (!PlayingCharacterEntity() || !Click({NonEquipItems})) return;
  const auto drop = [this](int32_t amount) { OnDropAmountConfirmed(amount); };
  using enum UITextKeys;
  switch (GameInstance::Singleton()->playerDropItemMode) {
    case PlayerDropItemMode::DropOnGround:
      return AskAmount(UI_DROP_ITEM, UI_DROP_ITEM_DESCRIPTION, drop);
    case PlayerDropItemMode::DestroyItem:
      if (CharacterItem()->amount > 1) return AskAmount(UI_DESTROY_ITEM, UI_DESTROY_ITEM_DESCRIPTION, drop);
      return UISceneGlobal::ShowMessageDialog(
          LanguageManager::GetText(UI_DESTROY_ITEM), LanguageManager::GetText(UI_DESTROY_ITEM_DESCRIPTION),
          {.showButtonOkay = false, .showButtonYes = true, .showButtonNo = true, .onClickYes = {this, [drop] {
                                                                                                  drop(1);
                                                                                                }}});
  }
}
void UICharacterItem::OnDropAmountConfirmed(int32_t amount) {
  const std::optional<Place> item = TakeClicked(amount);
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (item && player) player->CallServerDropItem(item->index, item->amount);
}

void UICharacterItem::OnClickSell() {
  if (Click({NonEquipItems}))
    AskAmount(UITextKeys::UI_SELL_ITEM, UITextKeys::UI_SELL_ITEM_DESCRIPTION,
              [this](int32_t amount) { OnSellItemAmountConfirmed(amount); });
}
void UICharacterItem::OnSellItemAmountConfirmed(int32_t amount) {
  if (const std::optional<Place> item = TakeClicked(amount))
    AskWhenFree(GameInstance::ClientInventoryHandlers()->RequestSellItem, {item->index, item->amount}, {});
}

// What lies on the table already can also be taken back, by a 0.
void UICharacterItem::OnClickSetDealingItem() {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!player || !Click({NonEquipItems})) return;
  const bool isOffered = std::ranges::any_of(player->Dealing().DealingItems(), [&](const DealingCharacterItem& offer) {
    return offer.characterItem->id == clicked_.id;
  });
  AskAmount(
      UITextKeys::UI_OFFER_ITEM, UITextKeys::UI_OFFER_ITEM_DESCRIPTION,
      [this](int32_t amount) { OnSetDealingItemAmountConfirmed(amount); }, isOffered ? 0 : 1);
}
void UICharacterItem::OnSetDealingItemAmountConfirmed(int32_t amount) {
  const std::optional<Place> item = TakeClicked(amount);
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (item && player) player->Dealing().CallServerSetDealingItem(item->index, amount > 0 ? item->amount : int16_t{0});
}

// ---------------------------------------------------------------- storages and containers

// A stack changes places with what lies there, were it nothing. A part of one goes wherever there is room, or all of it
// would be moved.
static int16_t PlaceForPart(int32_t part, int32_t stack, int16_t index) { return part < stack ? int16_t{-1} : index; }

void UICharacterItem::OnClickMoveToStorage(int16_t storageItemIndex) {
  if (Click({NonEquipItems, EquipItems, EquipWeaponRight, EquipWeaponLeft}))
    AskAmount(UITextKeys::UI_MOVE_ITEM_TO_STORAGE, UITextKeys::UI_MOVE_ITEM_TO_STORAGE_DESCRIPTION,
              [this, storageItemIndex, stack = CharacterItem()->amount](int32_t amount) {
                OnClickMoveToStorageConfirmed(PlaceForPart(amount, stack, storageItemIndex), amount);
              });
}
void UICharacterItem::OnClickMoveToStorageConfirmed(int16_t storageItemIndex, int32_t amount) {
  const std::optional<Place> item = TakeClicked(amount);
  if (item && clicked_.storage == OpenStorage())
    GameInstance::ClientStorageHandlers()->RequestMoveItemToStorage(
        {.storageType = clicked_.storage.storageType,
         .storageOwnerId = clicked_.storage.storageOwnerId,
         .inventoryItemIndex = item->index,
         .inventoryItemAmount = item->amount,
         .storageItemIndex = storageItemIndex,
         .inventoryType = clicked_.inventoryType,
         .equipSlotIndexOrWeaponSet = item->equipSlotIndex});
}

void UICharacterItem::OnClickMoveFromStorage() {
  if (const CharacterRef character = Character())
    OnClickMoveFromStorage(NonEquipItems, character->EquipWeaponSet(), -1);
}
void UICharacterItem::OnClickMoveFromStorage(enum InventoryType inventoryType, uint8_t equipSlotIndex,
                                             int16_t inventoryItemIndex) {
  if (Click({StorageItems}))
    AskAmount(UITextKeys::UI_MOVE_ITEM_FROM_STORAGE, UITextKeys::UI_MOVE_ITEM_FROM_STORAGE_DESCRIPTION,
              [=, this, stack = CharacterItem()->amount](int32_t amount) {
                OnClickMoveFromStorageConfirmed(inventoryType, equipSlotIndex,
                                                PlaceForPart(amount, stack, inventoryItemIndex), amount);
              });
}
void UICharacterItem::OnClickMoveFromStorageConfirmed(enum InventoryType inventoryType, uint8_t equipSlotIndex,
                                                      int16_t inventoryItemIndex, int32_t amount) {
  if (const std::optional<Place> item = TakeClicked(amount))
    GameInstance::ClientStorageHandlers()->RequestMoveItemFromStorage(
        {.storageType = clicked_.storage.storageType,
         .storageOwnerId = clicked_.storage.storageOwnerId,
         .storageItemIndex = item->index,
         .storageItemAmount = item->amount,
         .inventoryItemIndex = inventoryItemIndex,
         .inventoryType = inventoryType,
         .equipSlotIndexOrWeaponSet = equipSlotIndex});
}

void UICharacterItem::OnClickPickUpFromContainer() {
  if (Click({ItemsContainer}))
    AskAmount(UITextKeys::UI_MOVE_ITEM_FROM_ITEMS_CONTAINER, UITextKeys::UI_MOVE_ITEM_FROM_ITEMS_CONTAINER_DESCRIPTION,
              [this](int32_t amount) { OnClickPickUpFromContainerConfirmed(amount); });
}
void UICharacterItem::OnClickPickUpFromContainerConfirmed(int32_t amount) {
  const ItemsContainerEntity* container = OpenContainer();
  const std::optional<Place> item = TakeClicked(amount);
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (item && player) player->CallServerPickupItemFromContainer(container->ObjectId(), item->index, item->amount);
}

// ---------------------------------------------------------------- services

// Whether services can take the thing: it is carried, worn or in the player's hands. A request for a weapon names only
// a hand, and the server takes what that holds now: for a weapon of another set it would refine the wrong one.
bool UICharacterItem::IsInReach() const {
  if (InventoryType() == NonEquipItems || InventoryType() == EquipItems) return true;
  const EquipWeaponsPtr hands = PlayingCharacter()->EquipWeapons();
  const CharacterItemPtr held = InventoryType() == EquipWeaponRight  ? hands->rightHand
                                : InventoryType() == EquipWeaponLeft ? hands->leftHand
                                                                     : nullptr;
  return held && held->id == CharacterItem()->id;
}
bool UICharacterItem::IsInReachOrRefused() const {
  if (IsInReach()) return true;
  ClientGenericActions::ClientReceiveGameMessage(
      InventoryType() == EquipWeaponRight || InventoryType() == EquipWeaponLeft ? UITextKeys::UI_ERROR_NOT_IN_HANDS
                                                                                : UITextKeys::UI_ERROR_NOT_CARRIED);
  return false;
}

// When refining breaks it, the next thing takes its place: a second click would hit that.
template <class Sender, class Asked>
void UICharacterItem::AskOnce(const Sender& request, const Asked& asked) {
  if (!request_) request_ = std::make_shared<OneRequest>();
  if (request_->IsOut()) return;
  const auto send = [&](const Asked& now, auto answered) {
    AskWhenFree(request, now, answered,
                UIBaseOwningCharacterItem::Finding<Asked>(CharacterItem()->id, InventoryType()));
  };
  request_->Send(*this, send, asked, [](bool, UITextKeys) {});
}

void UICharacterItem::OnClickRefineItem() {
  if (GameInstance::Singleton()->canRefineItemByPlayer && IsOwningCharacter() && EquipmentItem() &&
      IsInReachOrRefused())
    AskOnce(GameInstance::ClientInventoryHandlers()->RequestRefineItem,
            RequestRefineItemMessage{InventoryType(), Short(IndexOfData())});
}
void UICharacterItem::OnClickRepairItem() {
  if (GameInstance::Singleton()->canRepairItemByPlayer && IsOwningCharacter() && EquipmentItem() &&
      IsInReachOrRefused())
    AskOnce(GameInstance::ClientInventoryHandlers()->RequestRepairItem,
            RequestRepairItemMessage{InventoryType(), Short(IndexOfData())});
}

void UICharacterItem::OnClickDismantleItem() {
  const GameInstance& game = *GameInstance::Singleton();
  if (game.canDismantleItemByPlayer && game.dismantleFilter.Filter(CharacterItem()) && Click({NonEquipItems}))
    AskAmount(UITextKeys::UI_DISMANTLE_ITEM, UITextKeys::UI_DISMANTLE_ITEM_DESCRIPTION,
              [this](int32_t amount) { OnDismantleItemAmountConfirmed(amount); });
}
void UICharacterItem::OnDismantleItemAmountConfirmed(int32_t amount) {
  if (const std::optional<Place> item = TakeClicked(amount))
    AskWhenFree(GameInstance::ClientInventoryHandlers()->RequestDismantleItem, {item->index, item->amount}, {},
                UIBaseOwningCharacterItem::Finding<RequestDismantleItemMessage>(clicked_.id, clicked_.inventoryType));
}

void UICharacterItem::ShowService(void (IItemUIVisibilityManager::*show)(enum InventoryType, int32_t)) {
  if (IItemUIVisibilityManager* windows = GameInstance::ItemUIVisibilityManager())
    (windows->*show)(InventoryType(), IndexOfData());
  ClearSelection();
}
void UICharacterItem::OnClickSetRefineItem() {
  if (IsOwningCharacter() && EquipmentItem() && IsInReachOrRefused())
    ShowService(&IItemUIVisibilityManager::ShowRefineItemDialog);
}
void UICharacterItem::OnClickSetDismantleItem() {
  if (IsOwningCharacter() && InventoryType() == NonEquipItems &&
      GameInstance::Singleton()->dismantleFilter.Filter(CharacterItem()))
    ShowService(&IItemUIVisibilityManager::ShowDismantleItemDialog);
}
void UICharacterItem::OnClickSetRepairItem() {
  if (IsOwningCharacter() && EquipmentItem() && IsInReachOrRefused())
    ShowService(&IItemUIVisibilityManager::ShowRepairItemDialog);
}
void UICharacterItem::OnClickSetEnhanceSocketItem() {
  if (IsOwningCharacter() && EquipmentItem() && IsInReachOrRefused())
    ShowService(&IItemUIVisibilityManager::ShowEnhanceSocketItemDialog);
}

}  // namespace Kalvora
