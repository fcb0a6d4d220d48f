// A workbench that needs time: all players near it may queue orders, and it makes one item after the other.
#pragma once

#include "gamedata/ItemCraft.h"
#include "inventory/ICraftingQueueSource.h"
#include "world/buildings/BuildingEntity.h"

namespace Kalvora {

class QueuedWorkbenchEntity : public Described<QueuedWorkbenchEntity, BuildingEntity>,
                              public virtual ICraftingQueueSource {
 public:
  static void Describe(ClassBuilder<QueuedWorkbenchEntity>& building);

  // ---- set by the designer
  std::vector<ItemCraftFormula*> itemCraftFormulas;
  int32_t maxQueueSize = 5;
  float craftingDistance = 5;  // how near one must stay; 0 or less: anywhere

  bool Activatable() const override { return true; }
  const std::vector<ItemCraftFormula*>& ItemCraftFormulas() const { return itemCraftFormulas; }
  // Those that make something, by their ids.
  const OrderedMap<int32_t, ItemCraftFormula*>& CacheItemCraftFormulas() const;
  void PrepareRelatesData() override;

  // ---- ICraftingQueueSource
  SyncListCraftingQueueItem& QueueItems() override { return queueItems; }
  int32_t MaxQueueSize() const override { return maxQueueSize; }
  float CraftingDistance() const override { return craftingDistance; }
  bool CanCraft() const override { return !IsDead(); }
  float TimeCounter() const override { return timeCounter_; }
  void SetTimeCounter(float seconds) override { timeCounter_ = seconds; }
  int32_t SourceId() const override { return EntityId(); }
  uint32_t ObjectId() const override { return BuildingEntity::ObjectId(); }
  Vector3 SourcePosition() const override { return transform->Position(); }

  virtual void OnQueueItemsOperation(engine::ListOperation /*operation*/, int /*index*/) { JoinFrames(); }
  SyncListCraftingQueueItem queueItems{*this, &QueuedWorkbenchEntity::OnQueueItemsOperation};

 protected:
  bool NeedsFrames() const override {
    return (IsServer() && (!queueItems.Empty() || timeCounter_ > 0)) || BuildingEntity::NeedsFrames();
  }
  void EntityUpdate() override;

 private:
  float timeCounter_ = 0;
  mutable std::optional<OrderedMap<int32_t, ItemCraftFormula*>> cacheItemCraftFormulas_;
};

}  // namespace Kalvora
