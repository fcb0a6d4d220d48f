#include "inventory/ICraftingQueueSource.h"

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/ItemCraft.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora::CraftingQueueSourceExtension {

bool IsInCraftDistance(const ICraftingQueueSource& source, const Vector3& crafterPosition) {
  return source.CraftingDistance() <= 0 ||
         Distance(source.SourcePosition(), crafterPosition) <= source.CraftingDistance();
}

// ---------------------------------------------------------------- making

static void Advance(ICraftingQueueSource& source, const ItemCraftFormula& formula, BasePlayerCharacterEntity& crafter) {
  constexpr float STEP = 1;  // second: each one is sent to all players that see the queue
  source.SetTimeCounter(source.TimeCounter() + engine::App::Current().time.unscaledDeltaTime);
  if (source.TimeCounter() < STEP) return;

  SyncListCraftingQueueItem& queue = source.QueueItems();
  CraftingQueueItem order = queue[0];
  order.craftRemainsDuration -= source.TimeCounter();
  source.SetTimeCounter(0);
  if (order.craftRemainsDuration > 0) return queue.Set(0, order);

  formula.itemCraft.CraftItem(crafter);
  if (order.amount < 2) return queue.RemoveAt(0);
  --order.amount;
  order.craftRemainsDuration = formula.craftDuration;
  queue.Set(0, order);
}

void UpdateQueue(ICraftingQueueSource& source) {
  SyncListCraftingQueueItem& queue = source.QueueItems();
  if (!source.CanCraft()) {
    if (!queue.Empty()) queue.Clear();
    return;
  }
  if (queue.Empty()) return source.SetTimeCounter(0);

  const ItemCraftFormula* formula = GameInstance::ItemCraftFormulas().Get(queue[0].dataId);
  auto* crafter = engine::Cast<BasePlayerCharacterEntity>(BaseGameEntity::FindByObjectId(queue[0].crafterId));
  if (!formula || !crafter) return queue.RemoveAt(0);
  if (!IsInCraftDistance(source, crafter->transform->Position())) {
    engine::LogError("CraftingQueue", "WTF");
    while (!queue.Empty() && queue[0].crafterId == crafter->ObjectId()) queue.RemoveAt(0);
    return crafter->SendGameMessage(UITextKeys::UI_ERROR_WORK_HAS_STOPPED);
  }
  UITextKeys gameMessage = UITextKeys::NONE;
  if (formula->itemCraft.CanCraft(*crafter, gameMessage)) return Advance(source, *formula, *crafter);
  source.SetTimeCounter(0);
  queue.RemoveAt(0);
  crafter->SendGameMessage(gameMessage);
}

// ---------------------------------------------------------------- ordering

void AppendCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t dataId, int16_t amount) {
  const ItemCraftFormula* formula = GameInstance::ItemCraftFormulas().Get(dataId);
  if (!source.CanCraft() || !formula || source.QueueItems().Count() >= source.MaxQueueSize()) return;
  if (!formula->sourceIds.contains(source.SourceId())) return;  // made elsewhere only
  source.QueueItems().Add(
      {.crafterId = crafterId, .dataId = dataId, .amount = amount, .craftRemainsDuration = formula->craftDuration});
}

static bool IsOrderOf(ICraftingQueueSource& source, uint32_t crafterId, int32_t index) {
  return source.CanCraft() && source.QueueItems().HasIndex(index) && source.QueueItems()[index].crafterId == crafterId;
}

void ChangeCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t index, int16_t amount) {
  if (amount <= 0) return CancelCraftingQueueItem(source, crafterId, index);
  if (!IsOrderOf(source, crafterId, index)) return;
  CraftingQueueItem order = source.QueueItems()[index];
  order.amount = amount;
  source.QueueItems().Set(index, order);
}

void CancelCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t index) {
  if (IsOrderOf(source, crafterId, index)) source.QueueItems().RemoveAt(index);
}

}  // namespace Kalvora::CraftingQueueSourceExtension
