#include "core/EntityInfo.h"

#include "entities/BaseCharacterEntity.h"

namespace Kalvora {

const EntityInfo EntityInfo::Empty{};

EntityInfo EntityInfo::Summoner() const {
  return {.type = summonerType,
          .objectId = summonerObjectId,
          .id = summonerId,
          .dataId = summonerDataId,
          .factionId = summonerFactionId,
          .partyId = summonerPartyId,
          .guildId = summonerGuildId,
          .isInSafeArea = summonerIsInSafeArea};
}
void EntityInfo::SetSummoner(const BaseCharacterEntity* summoner) {
  if (!summoner || !summoner->IsAlive()) return;
  const EntityInfo info = summoner->GetInfo();
  hasSummoner = true;
  summonerType = info.type;
  summonerObjectId = info.objectId;
  summonerId = info.id;
  summonerDataId = info.dataId;
  summonerFactionId = info.factionId;
  summonerPartyId = info.partyId;
  summonerGuildId = info.guildId;
  summonerIsInSafeArea = info.isInSafeArea;
}
IGameEntity* EntityInfo::FindEntity() const { return BaseGameEntity::FindByObjectId(objectId); }

}  // namespace Kalvora
