// One order of a queue.
#include "core/GameInstance.h"
#include "ui/items/UICraftingQueueItems.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void UICraftingQueueItem::Describe(ClassBuilder<UICraftingQueueItem>& entry) {
  using Self = UICraftingQueueItem;
  entry
      .Fields<&Self::formatKeyAmount, &Self::formatKeyCraftDuration, &Self::formatKeyCraftRemainsDuration,
              &Self::uiTextAmount, &Self::uiTextDuration, &Self::uiTextRemainsDuration, &Self::imageDurationGage,
              &Self::uiItemCraft, &Self::inputAmount, &Self::ownOrderObjects, &Self::othersOrderObjects>()
      .Methods<&Self::OnClickChange, &Self::OnClickCancel>();
}

// ---------------------------------------------------------------- what it shows

void UICraftingQueueItem::ShowOrder(uint64_t order, const CraftingQueueItem& data, int32_t indexOfData) {
  if (std::exchange(order_, order) != order) {
    remains_.Stop();  // that was another one's
    if (inputAmount) inputAmount->SetText(engine::Str(data.amount));
  }
  Setup(data, PlayingCharacter(), indexOfData);
}
void UICraftingQueueItem::ShowSameAs(const UISelectionEntry<CraftingQueueItem>& other) {
  const auto& entry = static_cast<const UICraftingQueueItem&>(other);
  ShowOrder(entry.order_, entry.Data(), entry.IndexOfData());
}

static const ItemCraftFormula* FormulaOf(const CraftingQueueItem& order) {
  return GameInstance::ItemCraftFormulas().Get(order.dataId);
}

void UICraftingQueueItem::UpdateData() {
  remains_.Take(Data().craftRemainsDuration);
  const ItemCraftFormula* formula = FormulaOf(Data());
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const bool isOwn = Data().crafterId == (player ? player->ObjectId() : 0);
  ShowWhen(isOwn, ownOrderObjects);
  ShowWhen(!isOwn, othersOrderObjects);
  if (!uiItemCraft) return;
  if (formula) uiItemCraft->SetData(formula->itemCraft);
  uiItemCraft->SetVisible(formula != nullptr);
}
void UICraftingQueueItem::UpdateUI() { remains_.CatchUp(Data().craftRemainsDuration); }

void UICraftingQueueItem::Update() {
  UIDataForCharacter::Update();
  remains_.Count();
  if (IndexOfData() > 0) remains_.Stop();  // only the first is at work

  const ItemCraftFormula* formula = FormulaOf(Data());
  const float duration = formula ? formula->craftDuration : 0, remains = remains_.Seconds();
  WriteText(uiTextAmount, formatKeyAmount, FormatNumber(Data().amount, "N0"));
  WriteText(uiTextDuration, formatKeyCraftDuration, FormatNumber(duration, "N0"));
  ShowWhen(remains > 0, uiTextRemainsDuration);
  WriteText(uiTextRemainsDuration, formatKeyCraftRemainsDuration, FormatNumber(remains, "N0"));
  const float left = duration > 0 ? std::min(remains / duration, 1.0f) : 0;
  if (imageDurationGage) imageDurationGage->SetFill(left);
  ShowWhen(left > 0, imageDurationGage);
}

void UICraftingQueueItem::OnDisable() {
  UIDataForCharacter::OnDisable();
  remains_.Stop();
}

// ---------------------------------------------------------------- what the player does

// The server knows orders by their places alone: a second click on one that is on its way out would hit the next.
bool UICraftingQueueItem::IsCancelled() const {
  constexpr double MAX_WAIT = 3;  // seconds: it is silent when it refuses
  return cancelledOrder_ == order_ && engine::App::Current().time.unscaledTime < cancelledAt_ + MAX_WAIT;
}

template <class Call>
void UICraftingQueueItem::Ask(Call&& call) {
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const ICraftingQueueSource* source = craftingQueueManager ? craftingQueueManager->Source() : nullptr;
  if (player && source && !IsCancelled()) UICraftingQueueItems::MindDistance(call(*player, source->ObjectId()));
}

void UICraftingQueueItem::OnClickChange() {
  const int16_t amount = ReadAmount(inputAmount);
  if (amount <= 0) return OnClickCancel();
  Ask([&](BasePlayerCharacterEntity& player, uint32_t source) {
    return player.CallServerChangeCraftingQueueItem(source, IndexOfData(), amount);
  });
}
void UICraftingQueueItem::OnClickCancel() {
  Ask([&](BasePlayerCharacterEntity& player, uint32_t source) {
    if (!player.CallServerCancelCraftingQueueItem(source, IndexOfData())) return false;
    cancelledOrder_ = order_;
    cancelledAt_ = engine::App::Current().time.unscaledTime;
    return true;
  });
}

}  // namespace Kalvora
