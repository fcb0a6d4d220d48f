/*
 * Turns whatever the caller has (item records, amounts by item, by data id or as a list) into one
 * vector of records, keeps it as loadedList_ and builds an entry for each record that the filters
 * let through. GenerateList can thus run again from the kept records when only a filter has
 * changed. A click on an entry is offered to HandToOpenService first and goes to the base class
 * only if that declines. A selection made by the list itself skips this offer, which
 * isSelectedAgain_ tells OnSelect.
 */
#include "ui/items/UICharacterItems.h"

#include "character/CharacterRelatesDataExtension.h"
#include "core/GameInstance.h"
#include "gamedata/BaseItem.h"
#include "inventory/ItemStacks.h"
#include "ui/items/ListFilters.h"
#include "ui/items/OpenServices.h"
#include "ui/items/UICharacterItemDragHandler.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

static const engine::Register<UICharacterItems, UINonEquipItems> registered;

void UICharacterItems::Describe(ClassBuilder<UICharacterItems>& list) {
  list.Fields<&UICharacterItems::filterCategories, &UICharacterItems::filterItemTypes,
              &UICharacterItems::doNotShowEmptySlots, &UICharacterItems::inventoryType>()
      .Methods<&UICharacterItems::ShowOnly>();
}

// ---------------------------------------------------------------- what it lists

void UICharacterItems::UpdateData(const CharacterRef& character, const std::vector<CharacterItemPtr>& characterItems) {
  // Character and records must both be in place before GenerateList, which reads them from the
  // members and takes no arguments.
  SetCharacter(character);
  loadedList_ = characterItems;
  GenerateList();
}
void UICharacterItems::UpdateData(const CharacterRef& character, const ItemMap& items) {
  std::vector<CharacterItemPtr> pieces;
  // Null items are left out, so they never look like empty slots. Amounts too big for a record are
  // capped: 40000 becomes 32767, where a plain cast would give -25536.
  for (const auto& [item, amount] : items)
    if (item) pieces.push_back(SampleOf(*item, 1, engine::SaturateTo<int16_t>(amount)));
  UpdateData(character, pieces);
}
void UICharacterItems::UpdateData(const CharacterRef& character, const OrderedMap<int32_t, int16_t>& items) {
  std::vector<CharacterItemPtr> pieces;
  // An id that the game data doesn't know adds nothing, so the list can be shorter than the map.
  for (const auto& [dataId, amount] : items)
    if (const BaseItem* item = GameInstance::Items().Get(dataId)) pieces.push_back(SampleOf(*item, 1, amount));
  UpdateData(character, pieces);
}
void UICharacterItems::UpdateData(const CharacterRef& character, const std::vector<ItemAmount>& items) {
  std::vector<CharacterItemPtr> pieces;
  for (const ItemAmount& each : items)
    if (each.item) pieces.push_back(SampleOf(*each.item, 1, each.amount));
  UpdateData(character, pieces);
}

// ---------------------------------------------------------------- the list

// Empty slots are of no category and no type. They show only where bags have slots, and all of them are asked for.
bool UICharacterItems::IsListed(const CharacterItemPtr& record) const {
  // A missing record and a record whose item isn't found are treated alike, as an empty slot.
  const BaseItem* item = record ? record->GetItem() : nullptr;
  if (!item)
    return GameInstance::Singleton()->IsLimitInventorySlot() && !doNotShowEmptySlots && filterCategories.empty() &&
           filterItemTypes.empty();
  // Both filters must agree: the right type in the wrong category is refused.
  return AllowsCategoryOf(*item, filterCategories) && Allows(filterItemTypes, item->ItemType());
}

static void SetupDrag(UICharacterItem& entry, InventoryType from) {
  auto* drag = entry.gameObject->GetComponentInChildren<UICharacterItemDragHandler>(true);
  if (!drag) return;
  using enum InventoryType;
  // There is no default case, so a new InventoryType needs its own line here, or its entries get
  // no drag set-up.
  switch (from) {
    case NonEquipItems:
      return drag->SetupForNonEquipItems(entry);
    case EquipItems:
    case EquipWeaponRight:
    case EquipWeaponLeft:
      return drag->SetupForEquipItems(entry);
    case StorageItems:
      return drag->SetupForStorageItems(entry);
    case ItemsContainer:
      return drag->SetupForItemsContainer(entry);
    case Unknow:
      return drag->SetupForUnknow(entry);
  }
}

void UICharacterItems::GenerateList() {
  static const std::vector<CharacterItemPtr> NONE;
  const CharacterRef character = Character();
  // Without a character nothing is listed, but loadedList_ is kept. Returning false from the
  // callback refuses a record; index still counts the refused ones, so it is the place in the
  // source and not in the visible list.
  UIListWindow::GenerateList(character ? loadedList_ : NONE,
                             [&](int index, const CharacterItemPtr& record, UICharacterItem& entry) {
                               if (!IsListed(record)) return false;
                               entry.Setup({record, inventoryType}, character, index);
                               SetupDrag(entry, inventoryType);
                               return true;
                             });
  // ForgetSelection left the dialog open during the rebuild. If the chosen item wasn't found
  // again, this is where it closes.
  if (!CacheSelectionManager().SelectedUI()) HideDialog();
}

void UICharacterItems::ShowOnly(const std::vector<ItemType>& types) {
  // The comparison minds the order: the same types in another order count as a change and build
  // the list anew.
  if (filterItemTypes == types) return;
  filterItemTypes = types;
  GenerateList();
}

// ---------------------------------------------------------------- what is selected

void UICharacterItems::OnEnable() {
  CacheSelectionManager().selectionMode = UISelectionMode::SelectSingle;
  UIListWindow::OnEnable();
}

void UICharacterItems::Update() {
  // Stores the present mode and compares it with the one before. After a switch from SelectSingle
  // to SelectMultiple one pass deselects everything; the next finds both equal and returns.
  const UISelectionMode mode = CacheSelectionManager().selectionMode;
  // Where one is always selected, it stays so.
  if (std::exchange(dirtySelectionMode_, mode) == mode || mode == UISelectionMode::Toggle) return;
  CacheSelectionManager().DeselectAll();
  HideDialog();
}

void UICharacterItems::ForgetSelection() { CacheSelectionManager().Clear(); }  // the dialog stays for the same item

void UICharacterItems::SelectAgain(UICharacterItem& entry) {
  // A refresh must not bring up the comparison with worn equipment again, so it is switched off
  // meanwhile and the old setting put back afterwards. Without a dialog both steps are skipped.
  const bool dontShowBefore = uiDialog && std::exchange(uiDialog->dontShowComparingEquipments, true);
  isSelectedAgain_ = true;
  UIListWindow::SelectAgain(entry);
  isSelectedAgain_ = false;
  if (uiDialog) uiDialog->dontShowComparingEquipments = dontShowBefore;
}

void UICharacterItems::OnSelect(UICharacterItem& entry) {
  // An empty slot can be clicked but doesn't stay selected.
  if (!entry.Item()) return CacheSelectionManager().DeselectSelectedUI();
  if (CacheSelectionManager().selectionMode == UISelectionMode::SelectMultiple) return;
  if (isSelectedAgain_ || !HandToOpenService(entry)) UIListWindow::OnSelect(entry);
}

void UICharacterItems::OnDeselect(UICharacterItem& /*entry*/) {
  if (CacheSelectionManager().selectionMode != UISelectionMode::SelectMultiple) HideDialog();
}

// ---------------------------------------------------------------- what the player carries

void UINonEquipItems::UpdateData(ICharacterData* character) {
  // Set before the list is built, since each entry and its drag handler are set up with it.
  inventoryType = InventoryType::NonEquipItems;
  UICharacterItems::UpdateData(character,
                               character ? character->NonEquipItems().Items() : std::vector<CharacterItemPtr>());
}
void UINonEquipItems::ShowPlayingCharacter(IPlayerCharacterData& character) { UpdateData(&character); }
void UINonEquipItems::RegisterOwningCharacterEvents(BasePlayerCharacterEntity& entity) {
  Follow(entity.onNonEquipItemsOperation);
}

}  // namespace Kalvora
