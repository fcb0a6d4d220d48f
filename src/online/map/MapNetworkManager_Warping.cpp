// From one map server to another. A leaving character is saved first with its new position, and its lease released.
// Only then its client is sent on, and the next server takes the character. Until that has succeeded, it stays where it
// is.
//
// Instances: a party has one of each map, and so has each player without a party. The instance's name contains its
// owner, so all members find the same one. It admits characters that a portal has sent, once. None is saved as being
// there: a player who comes back later stands before the portal.
#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/object/App.h"
#include "entities/PlayerRateLimits.h"
#include "gamedata/MapInfo.h"
#include "net/GameNetworkingConsts.h"
#include "net/client/ClientGenericActions.h"
#include "net/server/ServerGroups.h"
#include "net/server/ServerUsers.h"
#include "net/social/SocialGroups.h"
#include "online/map/MapNetworkManager.h"
#include "online/map/MapPersistence.h"
#include "ui/framework/UISceneGlobal.h"
#include "world/player/BasePlayerCharacterEntity.h"
#include "world/trade/PlayerCharacterDealingComponent.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;

// ---------------------------------------------------------------- at the client

void MapNetworkManager::HandleWarpAtClient(const engine::MessageHandlerData& data) {
  MMOWarpMessage next;
  engine::ReadWire(data.reader, next);
  if (data.reader.Failed()) return;
  const std::string home = std::exchange(offlineScene, {});  // straight on, not by the home screen
  isWarping_ = true;
  StopClient();
  const bool isStarted = StartClient(AddressFrom(networkAddress, next.networkAddress), next.networkPort);
  isWarping_ = false;
  offlineScene = home;
  if (isStarted) return;
  UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::ConnectionFailed);
  engine::App::Current().scenes.Load(offlineScene).Forget();
  ClientGenericActions::ClientStopped();
}

// Maps that speak UDP are reached over IPv4 alone. The player reads that, since only another address helps.
void MapNetworkManager::OnClientDisconnected(const engine::DisconnectInfo& info) {
  constexpr std::string_view NEEDS_IPV4 = "UI_LABEL_MAPS_NEED_IPV4";
  const bool isIPv6 = networkAddress.contains(':');
  if (info.reason == engine::DisconnectReason::HostUnreachable && isIPv6 && !useWebSocket)
    BaseGameNetworkManager::OnClientDisconnected({info.reason, {NEEDS_IPV4.begin(), NEEDS_IPV4.end()}});
  else BaseGameNetworkManager::OnClientDisconnected(info);
}

// ---------------------------------------------------------------- the place that is saved

const std::string& MapNetworkManager::GetCurrentMapId(const BasePlayerCharacterEntity& character) const {
  const Resident* resident = residents_.Find(character.Id());
  return resident && resident->savedPlace ? resident->savedPlace->mapName
                                          : BaseGameNetworkManager::GetCurrentMapId(character);
}
Vector3 MapNetworkManager::GetCurrentPosition(const BasePlayerCharacterEntity& character) const {
  const Resident* resident = residents_.Find(character.Id());
  return resident && resident->savedPlace ? resident->savedPlace->position
                                          : BaseGameNetworkManager::GetCurrentPosition(character);
}

// ---------------------------------------------------------------- to a map

void MapNetworkManager::WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName,
                                      const Vector3& position, bool overrideRotation, const Vector3& rotation) {
  if (!CanWarpCharacter(&character)) return;
  if (IsCurrentMap(mapName)) return TeleportCharacter(character, position, overrideRotation, rotation);
  if (!GameInstance::MapInfos().Has(mapName)) return StayHere(character, UITextKeys::UI_ERROR_MAP_SERVER_NOT_READY);
  GoTo(&character, {mapName, position}, overrideRotation ? std::optional(rotation) : std::nullopt).Forget();
}

Task<> MapNetworkManager::GoTo(Ref<Player> player, Place place, std::optional<Vector3> rotation) {
  player->SetIsWarping(true);
  const auto server = co_await FindServer(CentralServerPeerType::MapServer, place.mapName);
  if (!player) co_return;
  if (server) SendOn(player, *server, place, rotation).Forget();
  else StayHere(*player, UITextKeys::UI_ERROR_MAP_SERVER_NOT_READY);
}

Task<std::optional<CentralServerPeerInfo>> MapNetworkManager::FindServer(CentralServerPeerType type,
                                                                         std::string extra) {
  if (!cluster.IsRegistered())
    co_return std::nullopt;  // no response would come, and the player would wait, unable to fight
  const auto answer =
      co_await cluster.Ask(engine::SERVER_CONNECTION, MMORequestTypes::RequestAppServerAddress, {type, extra});
  if (answer.code != AckCode::Success) co_return std::nullopt;
  CentralServerPeerInfo found = answer.response.peerInfo;
  found.networkAddress = AddressFrom(clusterServerAddress, found.networkAddress);
  co_return found;
}

// Takes a character out of play while it leaves: nothing that happened to it now would be saved.
void MapNetworkManager::Freeze(Player& player, bool isFrozen) {
  if (isFrozen) player.Dealing().Cancel();
  player.SetIsWarping(isFrozen);
  player.gameObject->SetActive(!isFrozen);
}
void MapNetworkManager::StayHere(Player& player, UITextKeys why) {
  player.SetIsWarping(false);
  player.SendGameMessage(why);
}

// Saves a character with its new position (none for an instance), takes it out of the world and sends its client to the
// next server.
Task<> MapNetworkManager::SendOn(Ref<Player> player, CentralServerPeerInfo next, std::optional<Place> place,
                                 std::optional<Vector3> rotation) {
  const std::string id = player->Id();
  Resident* resident = residents_.Find(id);
  if (!resident || resident->state == State::Leaving) co_return;  // its player's connection was lost meanwhile
  // The character would stand there frozen until the database is back.
  if (!persistence_->IsReady()) co_return StayHere(*player, UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  const ConnectionId connection = player->ConnectionId();
  const Vector3 rotationHere = player->CurrentRotation();
  const std::optional<Place> placeHere = resident->savedPlace;
  resident->state = State::Leaving;
  UnregisterPlayerCharacter(connection);
  Freeze(*player, true);
  if (rotation) player->SetCurrentRotation(*rotation);
  if (place) resident->savedPlace = place;

  const bool isSaved = co_await persistence_->Leave(player);
  if (!player) co_return;  // another server has taken it
  if (!isSaved) {
    residents_[id].savedPlace = placeHere;
    player->SetCurrentRotation(rotationHere);
    Freeze(*player, false);
    persistence_->Add(*player);
    if (!entered_.Has(connection)) co_return WaitForPlayer(*player);
    RegisterPlayerCharacter(connection, *player);
    co_return StayHere(*player, UITextKeys::UI_ERROR_SERVICE_NOT_AVAILABLE);
  }
  player->NetworkDestroy();
  Forget(id);
  sentHere_.Forget(id);
  server.Send(connection, GameNetworkingConsts::WARP.type, MMOWarpMessage{next.networkAddress, next.networkPort});
  constexpr int TO_LEAVE_MS = 5000;
  const uint32_t session = server.Session();
  co_await engine::Delay(TO_LEAVE_MS, engine::Clock::Unscaled);
  if (session == server.Session()) Kick(connection);
}

// ---------------------------------------------------------------- into an instance

std::string MapNetworkManager::InstanceFor(const std::string& mapId, const IPlayerCharacterData& character) {
  return character.PartyId() != 0 ? engine::Str(mapId, "/party/", character.PartyId())
                                  : engine::Str(mapId, "/character/", character.Id());
}

// Whether a party's leader takes along another character: a member who stands near the entrance.
static bool IsWith(const BasePlayerCharacterEntity& leader, const Vector3& entrance,
                   const BasePlayerCharacterEntity& other) {
  return other.PartyId() != 0 && other.PartyId() == leader.PartyId() &&
         engine::Distance(other.transform->Position(), entrance) <= GameInstance::Singleton()->joinInstanceMapDistance;
}

void MapNetworkManager::WarpCharacterToInstance(BasePlayerCharacterEntity& character, const std::string& mapName,
                                                const Vector3& position, bool overrideRotation,
                                                const Vector3& rotation) {
  if (!CanWarpCharacter(&character)) return;
  const std::string mapId = mapName.empty() && CurrentMapInfo() ? CurrentMapInfo()->Id() : mapName;
  const std::string instance = InstanceFor(mapId, character);
  if (instance == MapInstanceId) return TeleportCharacter(character, position, overrideRotation, rotation);
  if (!GameInstance::MapInfos().Has(mapId)) return StayHere(character, UITextKeys::UI_ERROR_MAP_SERVER_NOT_READY);

  std::vector<Ref<Player>> players{&character};
  const PartyData* party = serverHandlers.serverPartyHandlers->TryGetParty(character.PartyId());
  if (party && party->IsLeader(character.Id()))
    for (Player* each : serverHandlers.serverUserHandlers->GetPlayerCharacters()) {
      if (each == &character || !IsWith(character, character.transform->Position(), *each)) continue;
      if (each->IsDead() || !CanWarpCharacter(each))
        return StayHere(character, UITextKeys::UI_ERROR_PARTY_MEMBER_CANNOT_ENTER_INSTANCE);
      players.emplace_back(each);
    }
  GoToInstance(std::move(players), {.mapId = mapId,
                                    .instanceId = instance,
                                    .instanceWarpPosition = position,
                                    .instanceWarpOverrideRotation = overrideRotation,
                                    .instanceWarpRotation = rotation})
      .Forget();
}

// Finds or starts the server of an instance, and announces the characters to it. The request includes the leader's
// address, because map-spawn servers limit the instances per address.
Task<std::optional<CentralServerPeerInfo>> MapNetworkManager::FindInstance(RequestSpawnMapMessage instance,
                                                                           std::string address) {
  const auto find = [&] { return FindServer(CentralServerPeerType::InstanceMapServer, instance.instanceId); };
  const auto mayBegin = [&] { return cluster.IsRegistered() && TryAcquire(address, Limit::Instance); };
  if (!co_await find() && !mayBegin()) co_return std::nullopt;
  engine::RequestOptions options{.extra = [address](ByteWriter& writer) {
    writer.WriteBytes({reinterpret_cast<const uint8_t*>(address.data()), address.size()});
  }};
  if (mapSpawnMillisecondsTimeout > 0) options.timeoutMs = mapSpawnMillisecondsTimeout;
  const auto answer =
      co_await cluster.Ask(engine::SERVER_CONNECTION, MMORequestTypes::RequestSpawnMap, instance, options);
  co_return answer.code == AckCode::Success ? co_await find() : std::nullopt;
}

// Sends players together to an instance. Only the leader waits for its server; the others play on until it is there, so
// that their screens don't turn black for nothing.
Task<> MapNetworkManager::GoToInstance(std::vector<Ref<Player>> players, RequestSpawnMapMessage instance) {
  const Ref<Player> leader = players.front();
  const Vector3 entrance = leader->transform->Position();
  leader->SetIsWarping(true);
  for (const Ref<Player>& player : players)
    instance.requestId += (instance.requestId.empty() ? "" : "|") + player->Id();
  const auto server = co_await FindInstance(std::move(instance), AddressOf(leader->ConnectionId()));
  if (!leader) co_return;
  if (!server) co_return StayHere(*leader, UITextKeys::UI_ERROR_CANNOT_EXCUTE_MAP_SERVER);
  std::erase_if(players, [&](const Ref<Player>& player) {
    return player != leader &&
           (!player || !IsWith(*leader, entrance, *player) || player->IsDead() || !CanWarpCharacter(player.Get()));
  });
  for (const Ref<Player>& player : players) SendOn(player, *server, {}, {}).Forget();
}

}  // namespace Kalvora::MMO
