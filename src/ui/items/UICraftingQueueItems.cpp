#include "ui/items/UICraftingQueueItems.h"

#include <algorithm>

#include "core/localisation/UITextKeys.h"
#include "net/client/ClientGenericActions.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/player/PlayerCharacterCraftingComponent.h"

namespace Kalvora {

static const engine::Register<UICraftingQueueItem, UICraftingQueueItemSelectionManager, UICraftingQueueItems>
    registered;

void UICraftingQueueItems::Describe(ClassBuilder<UICraftingQueueItems>& list) {
  list.Fields<&UICraftingQueueItems::uiFormulas, &UICraftingQueueItems::uiTextSource,
              &UICraftingQueueItems::uiTextQueueSize>()
      .Methods<&UICraftingQueueItems::ShowPlayerCraftingQueue>();
}

// ---------------------------------------------------------------- its source

void UICraftingQueueItems::Show(ICraftingQueueSource& source) { Open(&source); }
void UICraftingQueueItems::ShowPlayerCraftingQueue() { Open(nullptr); }

void UICraftingQueueItems::Open(ICraftingQueueSource* source) {
  Follow(source);
  if (IsActiveAndEnabled()) OnEnable();  // it shows another place by now
  UIBase::Show();
}

void UICraftingQueueItems::Follow(ICraftingQueueSource* source) {
  if (ICraftingQueueSource* last = Source())
    last->QueueItems().onOperation.Remove(this, &UICraftingQueueItems::OnCraftingQueueItemsOperation);
  source_ = source;
  sourceObject_ = dynamic_cast<engine::Object*>(source);
  orders_.clear();
  if (source) source->QueueItems().onOperation.Add(this, &UICraftingQueueItems::OnCraftingQueueItemsOperation);
}

void UICraftingQueueItems::OnEnable() {
  UIListWindow::OnEnable();
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!Source() && player) Follow(&player->Crafting());
  if (uiDialog) uiDialog->craftingQueueManager = this;
  if (uiFormulas) {
    uiFormulas->craftingQueueManager = this;
    uiFormulas->Show();
    if (uiFormulas->IsActiveAndEnabled()) uiFormulas->UpdateData();  // else it does so itself, as soon as it is
  }
  UpdateData();
}

void UICraftingQueueItems::MindDistance(bool isSent) {
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  if (!isSent && player && player->CanDoActions())
    ClientGenericActions::ClientReceiveGameMessage(UITextKeys::UI_ERROR_CHARACTER_IS_TOO_FAR);
}

void UICraftingQueueItems::Update() {
  if (source_ && !sourceObject_) Hide();
  else if (language_.HasChanged()) UpdateData();
}

void UICraftingQueueItems::OnDisable() {
  UIListWindow::OnDisable();
  Follow(nullptr);
}

// ---------------------------------------------------------------- the orders

int32_t UICraftingQueueItems::PlaceOf(uint64_t order) const {
  const auto found = std::ranges::find(orders_, order);
  return found == orders_.end() ? -1 : static_cast<int32_t>(found - orders_.begin());
}

void UICraftingQueueItems::OnCraftingQueueItemsOperation(engine::ListOperation operation, int itemIndex) {
  const auto place = orders_.begin() + std::clamp(itemIndex, 0, static_cast<int>(orders_.size()));
  switch (operation) {
    using enum engine::ListOperation;
    case Insert:
      orders_.insert(place, ++lastOrder_);
      break;
    case RemoveAt:
    case RemoveFirst:
    case RemoveLast:
      if (place != orders_.end()) orders_.erase(place);
      break;
    case Clear:
      orders_.clear();
      break;
    default:  // the new ones at the end get theirs below
      break;
  }
  UpdateData();
}

void UICraftingQueueItems::UpdateData() {
  ICraftingQueueSource* source = Source();
  const auto* workbench = engine::Cast<BaseGameEntity>(sourceObject_.Get());
  WriteText(uiTextSource, workbench ? workbench->EntityTitle() : LanguageManager::GetText("UI_LABEL_CRAFTING"));
  static const std::vector<CraftingQueueItem> NONE;
  const std::vector<CraftingQueueItem>& queue = source ? source->QueueItems().Items() : NONE;
  while (orders_.size() < queue.size()) orders_.push_back(++lastOrder_);
  GenerateList(orders_, [&](int index, uint64_t order, UICraftingQueueItem& entry) {
    if (std::cmp_greater_equal(index, queue.size())) return false;
    entry.craftingQueueManager = this;
    entry.ShowOrder(order, queue[static_cast<size_t>(index)], index);
    return true;
  });
  if (!CacheSelectionManager().SelectedUI()) HideDialog();
  WriteText(uiTextQueueSize, engine::Format(LanguageManager::GetText("UI_LABEL_AMOUNT_OF"), queue.size(),
                                            source ? source->MaxQueueSize() : 0));
}

}  // namespace Kalvora
