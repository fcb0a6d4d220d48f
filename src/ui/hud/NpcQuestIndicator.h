// Shows over people whether they have a quest.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class NpcQuestIndicator : public Described<NpcQuestIndicator, Component> {
 public:
  Ref<NpcEntity> npcEntity;  // over whom; set by him
};

}  // namespace Kalvora
