// What players build.
#pragma once

#include "entities/DamageableEntity.h"

namespace Kalvora {

class BuildingEntity : public Described<BuildingEntity, DamageableEntity> {
 public:
  virtual bool Activatable() const { return false; }  // a door, a workbench
};

}  // namespace Kalvora
