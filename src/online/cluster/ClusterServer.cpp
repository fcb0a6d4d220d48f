#include "online/cluster/ClusterServer.h"

#include <algorithm>

#include "character/IPlayerCharacterData.h"
#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "gamedata/MapInfo.h"
#include "net/messages/SocialMessages.h"
#include "online/lobby/CentralNetworkManager.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Task;

ClusterServer::ClusterServer(CentralNetworkManager& centralNetworkManager) : central_(centralNetworkManager) {
  using Types = MMORequestTypes;
  OnRequest(Types::RequestAppServerRegister, this, &ClusterServer::HandleRequestAppServerRegister);
  OnRequest(Types::RequestAppServerAddress, this, &ClusterServer::HandleRequestAppServerAddress);
  OnRequest(Types::RequestSpawnMap, this, &ClusterServer::HandleRequestSpawnMap);
  OnMessage(MMOMessageTypes::UpdateMapUser, this, &ClusterServer::HandleUpdateMapUser);
  OnMessage(MMOMessageTypes::UpdateRights, this, &ClusterServer::HandleUpdateRights);
  for (const engine::MessageType& type : {MMOMessageTypes::Chat.type, MMOMessageTypes::UpdatePartyMember.type,
                                          MMOMessageTypes::UpdateParty.type, MMOMessageTypes::UpdateGuildMember.type,
                                          MMOMessageTypes::UpdateGuild.type, MMOMessageTypes::UpdateFriends.type})
    OnMessage(type.id, this, &ClusterServer::PassOn);
  onDisconnected.Add(this, &ClusterServer::HandleDisconnected);
}

bool ClusterServer::Start() {
  appServers_.clear();
  characters_.clear();
  constexpr int MAX_SERVERS = 1000;
  engine::TransportOptions options = transportOptions;
  options.connectionsPerAddress = INT32_MAX;  // all of them may be on one machine
  return StartServer(transportFactory(options), central_.clusterServerPort, MAX_SERVERS);
}

// ---------------------------------------------------------------- servers register and leave

static bool IsSame(const CentralServerPeerInfo& a, const CentralServerPeerInfo& b) {
  return a.peerType == b.peerType && a.networkAddress == b.networkAddress && a.networkPort == b.networkPort;
}

void ClusterServer::HandleRequestAppServerRegister(const RequestHandlerData& data,
                                                   const RequestAppServerRegisterMessage& request,
                                                   const Result<ResponseAppServerRegisterMessage>& result) {
  if (const UITextKeys refusal = RegistrationError(request); refusal != UITextKeys::NONE) {
    // Logs no names sent by a caller without the secret.
    if (!request.ValidateHash()) Refuse(data.connection, "a registration without the cluster's secret");
    else
      Refuse(data.connection, engine::Str("can't register as ", NameOf(request.peerInfo.peerType), " ",
                                          request.peerInfo.extra, ": ", engine::EnumName(refusal)));
    return result(AckCode::Error, {{refusal}});
  }
  // Removes any registration of the same address and port. Either this is the same server after a lost connection, or
  // another one listens there now.
  std::vector<ConnectionId> before;
  for (const auto& [connection, peer] : appServers_)
    if (IsSame(peer, request.peerInfo)) before.push_back(connection);
  for (const ConnectionId connection : before) {
    Forget(connection);
    if (connection != data.connection) Disconnect(connection);
  }
  Peer& peer = appServers_[data.connection] = request.peerInfo;
  peer.connectionId = data.connection;
  engine::LogInfo("ClusterServer", engine::Str(NameOf(peer.peerType), " ", peer.extra, " is there, at ",
                                               peer.networkAddress, ":", peer.networkPort));
  result(AckCode::Success);
  BroadcastAppServers(data.connection, peer);
}

// Accepts a hash of any age, since clocks are adjusted, and stop while a machine sleeps. It can't be a replay: only a
// server that has just answered a challenge (ClusterAuthentication.h) gets so far.
UITextKeys ClusterServer::RegistrationError(const RequestAppServerRegisterMessage& request) {
  const Peer& peer = request.peerInfo;
  if (!request.ValidateHash()) return UITextKeys::UI_ERROR_INVALID_SERVER_HASH;
  if (peer.peerType == CentralServerPeerType::MapSpawnServer) return UITextKeys::NONE;
  if (peer.extra.empty()) return UITextKeys::UI_ERROR_EMPTY_SCENE_NAME;
  const Peer* other = FindAppServer(peer.peerType, peer.extra);
  return other && !IsSame(*other, peer) ? UITextKeys::UI_ERROR_MAP_EXISTED : UITextKeys::NONE;
}

// Announces to all servers which map runs where, and to map servers which characters are on the others.
void ClusterServer::BroadcastAppServers(ConnectionId connection, const Peer& peer) {
  const bool isMapServer = peer.peerType != CentralServerPeerType::MapSpawnServer;
  for (const auto& [other, known] : appServers_) {
    if (other == connection) continue;
    if (isMapServer) Send(other, MMOMessageTypes::AppServerAddress, peer);
    if (known.peerType != CentralServerPeerType::MapSpawnServer)
      Send(connection, MMOMessageTypes::AppServerAddress, known);
  }
  if (!isMapServer) return;
  using enum UpdateUserCharacterMessage::UpdateType;
  for (const auto& [id, online] : characters_) {
    Send(connection, MMOMessageTypes::UpdateMapUser, {.type = Add, .character = online.character});
    if (online.character.maxHp > 0)  // for the windows of its party and guild
      Send(connection, MMOMessageTypes::UpdateMapUser, {.type = Online, .character = online.character});
  }
}

void ClusterServer::HandleDisconnected(ConnectionId connection, const engine::DisconnectInfo&) { Forget(connection); }
void ClusterServer::Forget(ConnectionId connection) {
  const auto gone = appServers_.extract(connection);
  if (!gone) return;
  engine::LogInfo("ClusterServer", engine::Str(NameOf(gone.mapped().peerType), " ", gone.mapped().extra, " is gone"));
  const std::vector<ConnectionId> others = MapServersBut(connection);
  std::erase_if(characters_, [&](const auto& each) {
    const OnlineCharacter& online = each.second;
    if (online.mapServer != connection) return false;
    using enum UpdateUserCharacterMessage::UpdateType;
    Send(others, MMOMessageTypes::UpdateMapUser, {.type = Remove, .character = online.character});
    return true;
  });
}

// ---------------------------------------------------------------- registered servers

const CentralServerPeerInfo* ClusterServer::FindAppServer(CentralServerPeerType peerType,
                                                          std::string_view extra) const {
  for (const auto& [connection, peer] : appServers_)
    if (peer.peerType == peerType && peer.extra == extra) return &peer;
  return nullptr;
}
const ClusterServer::OnlineCharacter* ClusterServer::FindUser(std::string_view userId) const {
  for (const auto& [id, online] : characters_)
    if (online.character.userId == userId) return &online;
  return nullptr;
}
const CentralServerPeerInfo* ClusterServer::MapServerOf(const OnlineCharacter& online) const {
  const auto found = appServers_.find(online.mapServer);
  return found == appServers_.end() ? nullptr : &found->second;
}

// ---------------------------------------------------------------- maps that aren't running

static double Now() { return engine::App::Current().time.realTime; }

int ClusterServer::TimeoutMs() const {
  constexpr int DEFAULT_MS = 30'000;
  return central_.mapSpawnMillisecondsTimeout > 0 ? central_.mapSpawnMillisecondsTimeout : DEFAULT_MS;
}

// The kind of server that runs a map, and the name under which it registers.
struct PlayedBy {
  CentralServerPeerType peerType;
  std::string extra;
  explicit PlayedBy(const RequestSpawnMapMessage& map)
      : peerType(map.instanceId.empty() ? CentralServerPeerType::MapServer : CentralServerPeerType::InstanceMapServer),
        extra(map.instanceId.empty() ? map.mapId : map.instanceId) {}
};

Task<std::optional<CentralServerPeerInfo>> ClusterServer::GetMapServer(RequestSpawnMapMessage map,
                                                                       engine::OwnedReader behind) {
  const PlayedBy wanted(map);
  const auto find = [&] { return FindAppServer(wanted.peerType, wanted.extra); };
  if (!find() && !GameInstance::MapInfos().Has(map.mapId)) co_return std::nullopt;

  // Waits a moment before it has a shared map started: after a lost connection, or a restart of the central server, the
  // map's server registers again by itself.
  constexpr double COMES_BACK_SECONDS = 2;
  const double began = Now(), until = began + TimeoutMs() / 1000.0;
  if (map.instanceId.empty())
    while (!find() && Now() < began + COMES_BACK_SECONDS) co_await engine::NextFrame();

  if (!find() && starting_.insert(wanted.extra).second) StartMap(std::move(map), behind, until).Forget();
  while (!find() && starting_.contains(wanted.extra) && Now() < until) co_await engine::NextFrame();
  const Peer* found = find();
  co_return found ? std::optional(*found) : std::nullopt;
}

Task<> ClusterServer::StartMap(RequestSpawnMapMessage map, engine::OwnedReader behind, double until) {
  const PlayedBy wanted(map);
  const std::span<const uint8_t> extra = behind.ReadBytes(behind.Left());
  for (const ConnectionId server : MapSpawnServers()) {
    if (Now() >= until) break;  // the map-spawn server asked before may still be starting the map
    const auto answer =
        co_await Ask(server, MMORequestTypes::RequestSpawnMap, map,
                     {.timeoutMs = TimeoutMs(), .extra = [&](ByteWriter& writer) { writer.WriteBytes(extra); }});
    if (answer.code != AckCode::Success) continue;
    while (!FindAppServer(wanted.peerType, wanted.extra) && Now() < until) co_await engine::NextFrame();
    break;
  }
  starting_.erase(wanted.extra);
}

std::vector<engine::ConnectionId> ClusterServer::MapSpawnServers() const {
  std::vector<std::pair<ptrdiff_t, ConnectionId>> servers;  // with the number of maps that run on their machine
  for (const auto& [connection, peer] : appServers_)
    if (peer.peerType == CentralServerPeerType::MapSpawnServer)
      servers.emplace_back(
          std::ranges::count_if(appServers_,
                                [&](const auto& each) { return each.second.networkAddress == peer.networkAddress; }),
          connection);
  std::ranges::sort(servers);
  std::vector<ConnectionId> connections;
  for (const auto& [maps, connection] : servers) connections.push_back(connection);
  return connections;
}

bool ClusterServer::RequestSpawnMap(ConnectionId connection, const std::string& sceneName,
                                    const std::string& instanceId, const Vector3& instanceWarpPosition,
                                    bool instanceWarpOverrideRotation, const Vector3& instanceWarpRotation) {
  return RequestSpawnMap(connection, {.mapId = sceneName,
                                      .instanceId = instanceId,
                                      .instanceWarpPosition = instanceWarpPosition,
                                      .instanceWarpOverrideRotation = instanceWarpOverrideRotation,
                                      .instanceWarpRotation = instanceWarpRotation,
                                      .requestId = {}});
}
bool ClusterServer::RequestSpawnMap(ConnectionId connection, const RequestSpawnMapMessage& message) {
  return SendRequest(connection, MMORequestTypes::RequestSpawnMap, message, nullptr, {.timeoutMs = TimeoutMs()});
}

// ---------------------------------------------------------------- requests between servers

Task<> ClusterServer::HandleRequestAppServerAddress(RequestHandlerData data, RequestAppServerAddressMessage request,
                                                    Result<ResponseAppServerAddressMessage> result) {
  if (!RequireMapServer(data.connection)) co_return result(AckCode::Error, {{UITextKeys::UI_ERROR_NOT_ALLOWED}, {}});
  std::optional<Peer> found;
  if (request.peerType == CentralServerPeerType::MapServer) found = co_await GetMapServer({.mapId = request.extra});
  else if (const Peer* peer = FindAppServer(request.peerType, request.extra)) found = *peer;
  if (!found) co_return result(AckCode::Error, {{UITextKeys::UI_ERROR_SERVER_NOT_FOUND}, {}});
  result(AckCode::Success, {{}, *found});
}

Task<> ClusterServer::HandleRequestSpawnMap(RequestHandlerData data, RequestSpawnMapMessage request,
                                            Result<ResponseSpawnMapMessage> result) {
  ResponseSpawnMapMessage response{{}, request.instanceId, request.requestId};
  if (!RequireMapServer(data.connection)) {
    response.message = UITextKeys::UI_ERROR_NOT_ALLOWED;
  } else {
    const auto server = co_await GetMapServer(request, data.reader);
    bool isReady = server.has_value();
    if (isReady && !request.instanceId.empty())  // an instance admits only the characters that were announced to it
      isReady =
          (co_await Ask(server->connectionId, MMORequestTypes::RequestSpawnMap, request)).code == AckCode::Success;
    if (!isReady) response.message = UITextKeys::UI_ERROR_CANNOT_EXCUTE_MAP_SERVER;
  }
  result(response.message == UITextKeys::NONE ? AckCode::Success : AckCode::Error, response);
}

// ---------------------------------------------------------------- messages between servers

bool ClusterServer::RequireMapServer(ConnectionId connection) {
  const auto found = appServers_.find(connection);
  if (found != appServers_.end() && found->second.peerType != CentralServerPeerType::MapSpawnServer) return true;
  Refuse(connection, "it isn't registered as a map server");
  return false;
}
std::vector<engine::ConnectionId> ClusterServer::MapServersBut(ConnectionId connection) const {
  std::vector<ConnectionId> others;
  for (const auto& [other, peer] : appServers_)
    if (other != connection && peer.peerType != CentralServerPeerType::MapSpawnServer) others.push_back(other);
  return others;
}

void ClusterServer::HandleUpdateMapUser(const MessageHandlerData& data, const UpdateUserCharacterMessage& message) {
  using enum UpdateUserCharacterMessage::UpdateType;
  if (!RequireMapServer(data.connection)) return;
  if (message.type > Online || message.character.id.empty()) return Refuse(data.connection, "names no character");
  // Only the map server that has added a character last may remove or update it: when a player goes from one map to
  // another, both servers send the character, in any order.
  const auto known = characters_.find(message.character.id);
  const bool isThere = known != characters_.end() && known->second.mapServer == data.connection;
  if (message.type == Remove && !isThere) return;
  if (message.type == Online && !isThere && known != characters_.end()) return;
  if (message.type == Remove) characters_.erase(known);
  else characters_[message.character.id] = {message.character, data.connection};
  Send(MapServersBut(data.connection), MMOMessageTypes::UpdateMapUser, message);
}

void ClusterServer::HandleUpdateRights(const MessageHandlerData& data, const std::string& userId) {
  if (!RequireMapServer(data.connection)) return;
  Send(MapServersBut(data.connection), MMOMessageTypes::UpdateRights, userId);
  central_.LookAtRights(userId).Forget();
}

// Has all map servers read the character's party and guild again, with their members and leaders.
void ClusterServer::TellGroupsOf(const IPlayerCharacterData& character) {
  using enum UpdateSocialMemberMessage::UpdateType;
  const auto tell = [&](const engine::Message<UpdateSocialMemberMessage>& message, int32_t groupId) {
    if (groupId != 0)
      Send(MapServersBut(engine::NO_CONNECTION), message,
           {.type = Update, .socialId = groupId, .character = {.id = character.Id()}});
  };
  tell(MMOMessageTypes::UpdatePartyMember, character.PartyId());
  tell(MMOMessageTypes::UpdateGuildMember, character.GuildId());
}

void ClusterServer::PassOn(const MessageHandlerData& data) {
  if (!RequireMapServer(data.connection)) return;
  const std::span<const uint8_t> bytes = data.reader.ReadBytes(data.reader.Left());
  Send(MapServersBut(data.connection), engine::MessageType(data.messageId),
       [&](ByteWriter& writer) { writer.WriteBytes(bytes); });
}

}  // namespace Kalvora::MMO
