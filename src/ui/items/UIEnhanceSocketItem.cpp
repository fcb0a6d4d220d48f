#include "ui/items/UIEnhanceSocketItem.h"

#include "character/BaseGameplayRule.h"
#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/messages/InventoryMessages.h"
#include "ui/items/RequiredGoldWidgets.h"
#include "ui/items/UICharacterItems.h"

namespace Kalvora {

static const engine::Register<UIEnhanceSocketItem> registered;

void UIEnhanceSocketItem::Describe(ClassBuilder<UIEnhanceSocketItem>& dialog) {
  using Self = UIEnhanceSocketItem;
  dialog
      .Fields<&Self::formatKeyRemoveRequireGold, &Self::formatKeyRemoveRequireGoldNotEnough,
              &Self::uiSocketEnhancerItems, &Self::uiAppliedSocketEnhancerItems, &Self::uiTextRemoveRequireGold,
              &Self::uiTextRemoval, &Self::uiTextFreeSockets, &Self::buttonEnhance, &Self::buttonRemove>()
      .Methods<&Self::OnClickEnhanceSocket, &Self::OnClickRemoveEnhancer>();
}

// ---------------------------------------------------------------- its sockets

uint8_t UIEnhanceSocketItem::MaxSocket() const {
  const IPlayerCharacterData* player = PlayingCharacter();
  return player && EquipmentItem()
             ? GameInstance::Singleton()->gameplayRule->GetItemMaxSocket(*player, *CharacterItem())
             : uint8_t{0};
}
// An item lists its sockets once it has had something in them, the free ones as well.
int32_t UIEnhanceSocketItem::FilledSockets() const {
  const CharacterItemPtr item = CharacterItem();
  return item ? static_cast<int32_t>(item->sockets.size() - std::ranges::count(item->sockets, 0)) : 0;
}
bool UIEnhanceSocketItem::CanEnhance() const { return FilledSockets() < MaxSocket(); }

static const UICharacterItem* SelectedIn(UICharacterItems* list) {
  return list ? list->CacheSelectionManager().SelectedUI() : nullptr;
}
int32_t UIEnhanceSocketItem::SelectedEnhancerId() const {
  const UICharacterItem* selected = SelectedIn(uiSocketEnhancerItems);
  return selected && selected->SocketEnhancerItem() ? selected->CharacterItem()->dataId : 0;
}
int32_t UIEnhanceSocketItem::SelectedSocketIndex() const {
  const UICharacterItem* selected = SelectedIn(uiAppliedSocketEnhancerItems);
  return selected ? selected->IndexOfData() : -1;
}

// ---------------------------------------------------------------- what it shows

void UIEnhanceSocketItem::OnUpdateCharacterItems() {
  for (UICharacterItems* list :
       {uiAppliedSocketEnhancerItems.Get(), static_cast<UICharacterItems*>(uiSocketEnhancerItems.Get())}) {
    if (!list) continue;
    list->filterCategories.clear();
    list->ShowOnly({ItemType::SocketEnhancer});
  }
  const IEquipmentItem* equipment = EquipmentItem();
  if (uiAppliedSocketEnhancerItems) {
    std::vector<CharacterItemPtr> applied;
    if (equipment)
      for (const int32_t enhancerId : CharacterItem()->sockets) {
        applied.push_back(enhancerId == 0 ? CharacterItem::CreateEmptySlot() : CharacterItem::Create(enhancerId));
        applied.back()->id = engine::Str(applied.size(), " ", enhancerId);  // the same each time: it may be selected
      }
    uiAppliedSocketEnhancerItems->inventoryType = InventoryType::Unknow;
    uiAppliedSocketEnhancerItems->UpdateData(PlayingCharacter(), applied);
  }
  WriteText(uiTextFreeSockets, engine::Format(LanguageManager::GetText("UI_LABEL_AMOUNT_OF"), FilledSockets(),
                                              static_cast<int32_t>(MaxSocket())));
  const bool isReturned = GameInstance::Singleton()->enhancerRemoval.returnEnhancerItem;
  WriteText(uiTextRemoval,
            LanguageManager::GetText(isReturned ? "UI_LABEL_YOU_GET_IT_BACK" : "UI_LABEL_IT_WILL_BE_LOST"));
}

void UIEnhanceSocketItem::ShowButtons() {
  const EnhancerRemoval& removal = GameInstance::Singleton()->enhancerRemoval;
  const IPlayerCharacterData* player = PlayingCharacter();
  const bool isSocketSelected = SelectedSocketIndex() >= 0;
  UITextKeys refusal = UITextKeys::NONE;
  const bool isGemSelected = SelectedEnhancerId() != 0;
  if (CharacterItem() && !EquipmentItem()) Refuse(UITextKeys::UI_ERROR_ITEM_NOT_EQUIPMENT);
  else Refuse(isGemSelected && !CanEnhance() ? UITextKeys::UI_ERROR_NO_EMPTY_SOCKET : UITextKeys::NONE);
  if (buttonEnhance) buttonEnhance->SetInteractable(!IsBusy() && isGemSelected && CanEnhance());
  if (buttonRemove)
    buttonRemove->SetInteractable(!IsBusy() && isSocketSelected && player && removal.CanRemove(*player, refusal));
  WriteRequiredGold(uiTextRemoveRequireGold, formatKeyRemoveRequireGold, formatKeyRemoveRequireGoldNotEnough,
                    isSocketSelected ? std::optional<int64_t>(removal.requireGold) : std::nullopt);
  ShowWhen(isSocketSelected, uiTextRemoveRequireGold);
  ShowWhen(isSocketSelected, uiTextRemoval);
}

// ---------------------------------------------------------------- what the player does

void UIEnhanceSocketItem::OnClickEnhanceSocket() {
  const int32_t enhancerId = SelectedEnhancerId();
  if (Amount() == 0 || enhancerId == 0) return;
  Ask(GameInstance::ClientInventoryHandlers()->RequestEnhanceSocketItem,
      RequestEnhanceSocketItemMessage{InventoryType(), static_cast<int16_t>(IndexOfData()), enhancerId, -1},
      "UI_LABEL_IN_PLACE");
  uiSocketEnhancerItems->CacheSelectionManager().DeselectSelectedUI();  // one more of them is another choice
}
void UIEnhanceSocketItem::OnClickRemoveEnhancer() {
  const int32_t socketIndex = SelectedSocketIndex();
  if (Amount() > 0 && socketIndex >= 0)
    Ask(GameInstance::ClientInventoryHandlers()->RequestRemoveEnhancerFromItem,
        RequestRemoveEnhancerFromItemMessage{InventoryType(), static_cast<int16_t>(IndexOfData()),
                                             static_cast<int16_t>(socketIndex)},
        "UI_LABEL_TAKEN_OUT");
}

}  // namespace Kalvora
