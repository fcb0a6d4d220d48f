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
    craftRemainsDuration_ = 0;  // that was another one's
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

// The server tells the seconds; between them it counts by itself. Only a new piece brings much more than is left.
void UICraftingQueueItem::UpdateData() {
  if (Data().craftRemainsDuration > craftRemainsDuration_ + 1) craftRemainsDuration_ = Data().craftRemainsDuration;
  const ItemCraftFormula* formula = FormulaOf(Data());
  const BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const bool isOwn = Data().crafterId == (player ? player->ObjectId() : 0);
  ShowWhen(isOwn, ownOrderObjects);
  ShowWhen(!isOwn, othersOrderObjects);
  if (!uiItemCraft) return;
  if (formula) uiItemCraft->SetData(formula->itemCraft);
  uiItemCraft->SetVisible(formula != nullptr);
}
void UICraftingQueueItem::UpdateUI() {
  if (craftRemainsDuration_ <= 0) craftRemainsDuration_ = Data().craftRemainsDuration;
}

void UICraftingQueueItem::Update() {
  UIDataForCharacter::Update();
  craftRemainsDuration_ -= engine::App::Current().time.deltaTime;
  if (craftRemainsDuration_ < 0 || IndexOfData() > 0) craftRemainsDuration_ = 0;  // the others wait

  const ItemCraftFormula* formula = FormulaOf(Data());
  const float duration = formula ? formula->craftDuration : 0;
  WriteText(uiTextAmount, formatKeyAmount, FormatNumber(Data().amount, "N0"));
  WriteText(uiTextDuration, formatKeyCraftDuration, FormatNumber(duration, "N0"));
  ShowWhen(craftRemainsDuration_ > 0, uiTextRemainsDuration);
  WriteText(uiTextRemainsDuration, formatKeyCraftRemainsDuration, FormatNumber(craftRemainsDuration_, "N0"));
  const float left = duration > 0 ? std::min(craftRemainsDuration_ / duration, 1.0f) : 0;
  if (imageDurationGage) imageDurationGage->SetFill(left);
  ShowWhen(left > 0, imageDurationGage);
}

void UICraftingQueueItem::OnDisable() {
  UIDataForCharacter::OnDisable();
  craftRemainsDuration_ = 0;
}

// ---------------------------------------------------------------- what the player does

// The server knows orders by their places alone: a second click on one that is on its way out would hit the next.
bool UICraftingQueueItem::IsCancelled() const {
  constexpr double LONGEST_WAIT = 3;  // seconds: it is silent when it refuses
  return cancelledOrder_ == order_ && engine::App::Current().time.unscaledTime < cancelledAt_ + LONGEST_WAIT;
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
    cancelledOrder_ = order_;
    cancelledAt_ = engine::App::Current().time.unscaledTime;
    return player.CallServerCancelCraftingQueueItem(source, IndexOfData());
  });
}

}  // namespace Kalvora
