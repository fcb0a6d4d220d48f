// What is seen where a shot hits, by the tag of what it hits.
#pragma once

#include "core/Names.h"
#include "engine/object/Assets.h"

namespace Kalvora {

class ImpactEffects : public Described<ImpactEffects, Asset> {
 public:
  virtual void PrepareRelatesData() {}
};

}  // namespace Kalvora
