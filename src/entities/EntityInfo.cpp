#include "entities/EntityInfo.h"

#include "core/Unbuilt.h"

namespace Kalvora {

const EntityInfo EntityInfo::Empty{};

EntityInfo EntityInfo::Summoner() const { return Unbuilt(); }
void EntityInfo::SetSummoner(const BaseCharacterEntity* summoner) { Unbuilt(); }
IGameEntity* EntityInfo::FindEntity() const { return Unbuilt(); }

}  // namespace Kalvora
