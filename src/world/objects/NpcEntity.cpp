#include "world/objects/NpcEntity.h"

#include "gamedata/NpcDialog.h"

namespace Kalvora {

static const engine::Register<NpcEntity> registered;

void NpcEntity::Describe(ClassBuilder<NpcEntity>& npc) { npc.Fields<&NpcEntity::startDialog, &NpcEntity::graph>(); }

}  // namespace Kalvora
