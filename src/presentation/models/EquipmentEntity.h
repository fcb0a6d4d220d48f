// A worn or held piece of equipment, as it is seen.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class EquipmentEntity : public Described<EquipmentEntity, Component> {
 public:
  bool MigrateMaterials() {
    return false;
  }  // brings what older files say of its materials up to date; true when it changed any
};

}  // namespace Kalvora
