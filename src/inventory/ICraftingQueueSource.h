// Where players order things to be made: a workbench, or a character's own hands.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class ICraftingQueueSource {
 public:
  virtual ~ICraftingQueueSource() = default;
  virtual float CraftingDistance() const = 0;  // how near one must stand; 0 or less: anywhere
  virtual Vector3 SourcePosition() const = 0;
};

class CraftingQueueSourceExtension {
 public:
  static bool IsInCraftDistance(const ICraftingQueueSource& source, const Vector3& crafterPosition) {
    return source.CraftingDistance() <= 0 ||
           Distance(source.SourcePosition(), crafterPosition) <= source.CraftingDistance();
  }
};

}  // namespace Kalvora
