// The name plate over somebody to talk to.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class UINpcEntity : public Described<UINpcEntity, Component> {
 public:
  Ref<NpcEntity> data;  // whose name it shows; set by him
};

}  // namespace Kalvora
