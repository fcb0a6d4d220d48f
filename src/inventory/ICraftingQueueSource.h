// Where players order things to be made: a workbench, or a character's own hands. One order after the other, one piece
// after the other; materials, price and room are asked for again each time, never put aside.
#pragma once

#include "character/SyncLists.h"

namespace Kalvora {

class ICraftingQueueSource {
 public:
  virtual ~ICraftingQueueSource() = default;
  virtual SyncListCraftingQueueItem& QueueItems() = 0;  // the first one is being made
  virtual int32_t MaxQueueSize() const = 0;
  virtual float CraftingDistance() const = 0;  // how near one must stand; 0 or less: anywhere
  virtual bool CanCraft() const = 0;
  virtual float TimeCounter() const = 0;  // seconds gathered for the next step
  virtual void SetTimeCounter(float seconds) = 0;
  virtual int32_t SourceId() const = 0;  // by which its formulas name it
  virtual uint32_t ObjectId() const = 0;
  virtual Vector3 SourcePosition() const = 0;
};

namespace CraftingQueueSourceExtension {

bool IsInCraftDistance(const ICraftingQueueSource& source, const Vector3& crafterPosition);

// On the server. A source calls UpdateQueue each frame; the rest is what players ask for, and does nothing when it
// isn't theirs.
void UpdateQueue(ICraftingQueueSource& source);
void AppendCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t dataId, int16_t amount);
// An amount of 0 cancels it.
void ChangeCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t index, int16_t amount);
void CancelCraftingQueueItem(ICraftingQueueSource& source, uint32_t crafterId, int32_t index);

}  // namespace CraftingQueueSourceExtension

}  // namespace Kalvora
