#include "ui/items/UIBulkItems.h"

#include "core/GameDataHelpers.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "net/messages/InventoryMessages.h"
#include "ui/character/UIAmountLists.h"
#include "ui/items/UICharacterItems.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UIBulkSellItems, UIBulkDismantleItems> registered;

void UIBulkItems::Describe(ClassBuilder<UIBulkItems>& panel) {
  using Self = UIBulkItems;
  panel.Fields<&Self::formatKeyReturnGold, &Self::uiNonEquipItems, &Self::uiTextReturnGold, &Self::uiTextChosen,
               &Self::uiTextResult, &Self::button>();
}

void UIBulkItems::OnEnable() {
  if (!uiNonEquipItems) uiNonEquipItems = engine::App::Current().scenes.Find<UINonEquipItems>(true);
  FollowsPlayingCharacter::OnEnable();
}
void UIBulkItems::OnDisable() {
  FollowsPlayingCharacter::OnDisable();
  if (uiNonEquipItems) uiNonEquipItems->CacheSelectionManager().selectionMode = UISelectionMode::SelectSingle;
}
void UIBulkItems::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onNonEquipItemsOperation);
}

// ---------------------------------------------------------------- what is chosen

std::vector<const UICharacterItem*> UIBulkItems::Chosen() const {
  std::vector<const UICharacterItem*> chosen;
  if (uiNonEquipItems)
    for (const UICharacterItem* entry : uiNonEquipItems->CacheSelectionManager().GetSelectedUIs())
      if (entry->Item() && entry->InventoryType() == InventoryType::NonEquipItems && Takes(entry->CharacterItem()))
        chosen.push_back(entry);
  return chosen;
}
std::vector<std::string> UIBulkItems::TakeChosen() {
  std::vector<std::string> ids;
  for (const UICharacterItem* entry : Chosen()) ids.push_back(entry->CharacterItem()->id);
  if (uiNonEquipItems) uiNonEquipItems->CacheSelectionManager().DeselectAll();
  return ids;
}
std::vector<int16_t> UIBulkItems::PlacesOf(const std::vector<std::string>& ids) {
  std::vector<int16_t> places;
  const IPlayerCharacterData* player = PlayingCharacter();
  for (const std::string& id : ids)
    if (const int32_t place = player ? CharacterDataExtension::IndexOfNonEquipItem(*player, id) : -1; place >= 0)
      places.push_back(static_cast<int16_t>(place));
  return places;
}

void UIBulkItems::Update() {
  if (uiNonEquipItems) uiNonEquipItems->CacheSelectionManager().selectionMode = UISelectionMode::SelectMultiple;
  const std::vector<const UICharacterItem*> chosen = Chosen();
  ShowTotals(chosen);
  if (button) button->SetInteractable(!chosen.empty() && !request_.IsOut());
}

void UIBulkItems::ShowTotals(const std::vector<const UICharacterItem*>& chosen) {
  int64_t gold = 0;
  for (const UICharacterItem* entry : chosen) gold += int64_t{GoldFor(*entry->Item())} * entry->CharacterItem()->amount;
  WriteText(uiTextReturnGold, formatKeyReturnGold, FormatNumber(gold, "N0"));
  WriteText(uiTextChosen, engine::Format(LanguageManager::GetText("UI_LABEL_CHOSEN"), chosen.size()));
}

// ---------------------------------------------------------------- selling

void UIBulkSellItems::Describe(ClassBuilder<UIBulkSellItems>& panel) {
  panel.Methods<&UIBulkSellItems::OnClickSellItems>();
}
int32_t UIBulkSellItems::GoldFor(const BaseItem& item) const { return item.sellPrice; }
void UIBulkSellItems::OnClickSellItems() {
  Ask<RequestSellItemsMessage>(GameInstance::ClientInventoryHandlers()->RequestSellItems, "UI_LABEL_SOLD");
}

// ---------------------------------------------------------------- taking apart

void UIBulkDismantleItems::Describe(ClassBuilder<UIBulkDismantleItems>& panel) {
  panel.Fields<&UIBulkDismantleItems::uiReturnItems>().Methods<&UIBulkDismantleItems::OnClickDismantleItems>();
}
// One that can't be taken apart would keep all others from it.
bool UIBulkDismantleItems::Takes(const CharacterItemPtr& item) const {
  return GameInstance::Singleton()->dismantleFilter.Filter(item);
}
int32_t UIBulkDismantleItems::GoldFor(const BaseItem& item) const { return item.dismantleReturnGold; }
void UIBulkDismantleItems::OnClickDismantleItems() {
  Ask<RequestDismantleItemsMessage>(GameInstance::ClientInventoryHandlers()->RequestDismantleItems,
                                    "UI_LABEL_TAKEN_APART");
}

void UIBulkDismantleItems::ShowTotals(const std::vector<const UICharacterItem*>& chosen) {
  UIBulkItems::ShowTotals(chosen);
  if (!uiReturnItems) return;
  ItemMap returned;
  for (const UICharacterItem* entry : chosen) {
    const CharacterItemPtr& item = entry->CharacterItem();
    GameDataHelpers::CombineItems(returned, BaseItem::GetDismantleReturnItems(item, item->amount));
  }
  uiReturnItems->displayType = UIItemAmounts::DisplayType::Simple;
  if (uiReturnItems->Data() != returned) uiReturnItems->SetData(returned);
  uiReturnItems->SetVisible(!returned.Empty());
}

}  // namespace Kalvora
