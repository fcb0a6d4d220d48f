// A player's own crafting queue: one order after the other.
#pragma once

#include "engine/object/Transform.h"
#include "entities/EntityComponent.h"
#include "inventory/ICraftingQueueSource.h"

namespace Kalvora {

class PlayerCharacterCraftingComponent
    : public Described<PlayerCharacterCraftingComponent, BaseNetworkedGameEntityComponent<BasePlayerCharacterEntity>>,
      public ICraftingQueueSource {
 public:
  static void Describe(ClassBuilder<PlayerCharacterCraftingComponent>& crafting);
  int32_t maxQueueSize = 5;  // set by the designer

  SyncListCraftingQueueItem& QueueItems() override { return queueItems; }
  int32_t MaxQueueSize() const override { return maxQueueSize; }
  float CraftingDistance() const override { return 0; }
  bool CanCraft() const override;
  float TimeCounter() const override { return timeCounter_; }
  void SetTimeCounter(float seconds) override { timeCounter_ = seconds; }
  int32_t SourceId() const override { return 0; }  // the game's own formulas
  uint32_t ObjectId() const override { return NetworkBehaviour::ObjectId(); }
  Vector3 SourcePosition() const override { return transform->Position(); }

  SyncListCraftingQueueItem queueItems{*this, {.ownerOnly = true}};

  void EntityUpdate() override;

 private:
  float timeCounter_ = 0;
};

}  // namespace Kalvora
