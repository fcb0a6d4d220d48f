// What the server does every second, and what keeps the clients' clocks and maps in step with it.
#include <map>

#include "core/DayNightTime.h"
#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "gamedata/MapInfo.h"
#include "net/GameNetworkingConsts.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/messages/GameMessages.h"
#include "net/server/ServerGameMessageHandlersExtensions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "world/player/BasePlayerCharacterEntity.h"

namespace Kalvora {

void BaseGameNetworkManager::FixedUpdate() {
  const float delta = engine::App::Current().time.unscaledDeltaTime;
  const auto isDue = [&](float& countDown, float duration) {
    if ((countDown -= delta) > 0) return false;
    countDown = duration;
    return true;
  };
  if (IsServer()) {
    if (isDue(updateOnlineCharactersCountDown_, UPDATE_ONLINE_CHARACTER_DURATION)) UpdateOnlineCharacters();
    if (isDue(updateTimeOfDayCountDown_, UPDATE_TIME_OF_DAY_DURATION)) SendTimeOfDay();
    if (isReadyToInstantiatePlayers && !joiners.Empty()) SpawnWaitingPlayers();
  }
  BaseDayNightTimeUpdater* clock = GameInstance::Singleton() ? GameInstance::Singleton()->dayNightTimeUpdater : nullptr;
  if (IsNetworkActive() && clock) clock->UpdateTimeOfDay(delta);
}

void BaseGameNetworkManager::UpdateOnlineCharacters() {
  const IServerUserHandlers* users = serverHandlers.serverUserHandlers;
  if (!users) return;
  IServerPartyHandlers* parties = serverHandlers.serverPartyHandlers;
  IServerGuildHandlers* guilds = serverHandlers.serverGuildHandlers;
  std::map<int32_t, const PartyData*> partiesHere;  // of all that are known, which may be thousands
  std::map<int32_t, const GuildData*> guildsHere;
  const auto update = [](auto* group, const SocialCharacterData& member, auto& here) {
    if (!group) return;
    group->UpdateMember(member);
    here[group->id] = group;
  };
  for (BasePlayerCharacterEntity* character : users->GetPlayerCharacters()) {
    UpdateOnlineCharacter(*character);
    const SocialCharacterData summary = SocialCharacterData::Create(*character);
    update(parties ? parties->TryGetParty(character->PartyId()) : nullptr, summary, partiesHere);
    update(guilds ? guilds->TryGetGuild(character->GuildId()) : nullptr, summary, guildsHere);
  }
  for (const auto& [id, party] : partiesHere)
    ServerGameMessageHandlersExtensions::SendUpdatePartyMembersToMembers(*party);
  for (const auto& [id, guild] : guildsHere)
    ServerGameMessageHandlersExtensions::SendUpdateGuildMembersToMembers(*guild);
}
void BaseGameNetworkManager::UpdateOnlineCharacter(BasePlayerCharacterEntity& character) {
  if (IServerCharacterHandlers* characters = serverHandlers.serverCharacterHandlers)
    characters->MarkOnlineCharacter(character.Id());
}

void BaseGameNetworkManager::SendTimeOfDay() const {
  for (const engine::ConnectionId connection : server.Connections()) SendTimeOfDay(connection);
}
void BaseGameNetworkManager::SendTimeOfDay(engine::ConnectionId connection) const {
  const BaseDayNightTimeUpdater* clock = GameInstance::Singleton()->dayNightTimeUpdater;
  if (IsServer() && clock)
    const_cast<engine::NetworkLink&>(server).Send(connection, GameNetworkingConsts::UPDATE_TIME_OF_DAY,
                                                  {.timeOfDay = clock->TimeOfDay()});
}
void BaseGameNetworkManager::SendMapInfo() const {
  for (const engine::ConnectionId connection : server.Connections()) SendMapInfo(connection);
}
void BaseGameNetworkManager::SendMapInfo(engine::ConnectionId connection) const {
  if (IsServer() && CurrentMapInfo())
    const_cast<engine::NetworkLink&>(server).Send(connection, GameNetworkingConsts::UPDATE_MAP_INFO,
                                                  {.mapId = CurrentMapInfo()->Id()});
}

}  // namespace Kalvora
