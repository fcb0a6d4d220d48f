// Somebody to talk to.
#pragma once

#include "entities/BaseGameEntity.h"

namespace Kalvora {

class NpcEntity : public Described<NpcEntity, BaseGameEntity> {
 public:
  static void Describe(ClassBuilder<NpcEntity>& npc);

  // ---- set by the designer
  BaseNpcDialog* startDialog = nullptr;
  NpcDialogGraph* graph = nullptr;  // begins the talk when there is no such dialog
};

}  // namespace Kalvora
