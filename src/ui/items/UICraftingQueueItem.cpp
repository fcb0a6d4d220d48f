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

// The server knows orders by their places alone: the next wish waits until those behind a cancelled one have moved up.
static engine::Task<Wishes::Answer> Change(Ref<UICraftingQueueItems> list, uint64_t order, int16_t amount) {
  constexpr double UNTIL_HEARD = 0.1, UNTIL_SEEN = 1;  // seconds: it is silent when it refuses
  const auto now = [] { return engine::App::Current().time.unscaledTime; };
  BasePlayerCharacterEntity* player = PlayingCharacterEntity();
  const ICraftingQueueSource* source = list ? list->Source() : nullptr;
  const int32_t place = source ? list->PlaceOf(order) : -1;
  if (!player || place < 0) co_return Wishes::Answer::Refused;
  const bool isSent = amount > 0 ? player->CallServerChangeCraftingQueueItem(source->ObjectId(), place, amount)
                                 : player->CallServerCancelCraftingQueueItem(source->ObjectId(), place);
  UICraftingQueueItems::MindDistance(isSent);
  const double until = now() + (amount > 0 ? UNTIL_HEARD : UNTIL_SEEN);
  while (isSent && list && list->PlaceOf(order) >= 0 && now() < until) co_await engine::NextFrame();
  co_return Wishes::Answer::Fulfilled;
}

// A blow ends first.
void UICraftingQueueItem::Ask(int16_t amount) const {
  const auto change = [list = craftingQueueManager, order = order_, amount](int16_t) {
    return Change(list, order, amount);
  };
  if (BasePlayerCharacterEntity* player = PlayingCharacterEntity()) player->wishes.Add({}, change, {});
}
void UICraftingQueueItem::OnClickChange() { Ask(ReadAmount(inputAmount)); }
void UICraftingQueueItem::OnClickCancel() { Ask(0); }

}  // namespace Kalvora
