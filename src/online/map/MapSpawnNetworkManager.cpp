#include "online/map/MapSpawnNetworkManager.h"

#include <algorithm>
#include <cmath>
#include <thread>

#include "core/GameInstance.h"
#include "core/localisation/UITextKeys.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/object/Hooks.h"
#include "gamedata/MapInfo.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::Str;
using engine::Task;

static const engine::Register<MapSpawnNetworkManager> registered;

static constexpr std::string_view TAG = "MapSpawnNetworkManager";
static const std::string& NameOf(const RequestSpawnMapMessage& map) {
  return map.instanceId.empty() ? map.mapId : map.instanceId;
}
static double Now() { return engine::App::Current().time.unscaledTime; }

void MapSpawnNetworkManager::Describe(ClassBuilder<MapSpawnNetworkManager>& manager) {
  using Self = MapSpawnNetworkManager;
  manager.Fields<&Self::clusterServerAddress, &Self::clusterServerPort, &Self::machineAddress, &Self::exePath,
                 &Self::notSpawnInBatchMode, &Self::startPort, &Self::spawningMaps, &Self::mostInstances,
                 &Self::mostInstancesOfAddress, &Self::isOverrideExePath, &Self::overrideExePath,
                 &Self::editorNotSpawnInBatchMode>();
}

static bool IsEditor() { return engine::Input::Current().platform == engine::Platform::Editor; }
const std::string& MapSpawnNetworkManager::ExePath() const {
  return IsEditor() && isOverrideExePath ? overrideExePath : exePath;
}
bool MapSpawnNetworkManager::NotSpawnInBatchMode() const {
  return IsEditor() ? editorNotSpawnInBatchMode : notSpawnInBatchMode;
}

// ---------------------------------------------------------------- start and stop

void MapSpawnNetworkManager::StartSpawning() {
  cluster.OnRequest(MMORequestTypes::RequestSpawnMap, this, &MapSpawnNetworkManager::HandleRequestSpawnMap);
  cluster.OnMessage(MMOMessageTypes::AppServerAddress, this, &MapSpawnNetworkManager::HandleAppServerAddress);
  engine::RunHooks(*this, "OnStartClient", static_cast<engine::NetworkLink&>(cluster));
  cluster.OnAppStart();
  for (const BaseMapInfo* map : spawningMaps)
    if (map) Spawn({.mapId = map->Id()});
}
void MapSpawnNetworkManager::StopSpawning() {
  cluster.OnAppStop();
  Clean();
}
Task<bool> MapSpawnNetworkManager::EndMaps() {
  std::vector<engine::Process> ending;
  for (const MapServer& server : servers_)
    if (server.IsRunning()) ending.push_back(*server.process);
  StopSpawning();
  bool isSaved = true;
  for (const engine::Process& each : ending) {
    while (each.IsRunning()) co_await engine::NextFrame();
    isSaved &= each.ExitCode() == 0;
  }
  co_return isSaved;
}
void MapSpawnNetworkManager::OnDestroy() {
  StopSpawning();
  NetworkManager::OnDestroy();
}

// Stops all map servers. Each saves its state first.
void MapSpawnNetworkManager::Clean() {
  constexpr int TO_SAVE_SECONDS = 30;
  engine::RunHooks(*this, "Clean");
  spawningPort = portCounter = -1;
  freePorts.clear();
  for (MapServer& server : servers_)
    if (server.process) server.process->Kill(TO_SAVE_SECONDS);
  servers_.clear();
}

// ---------------------------------------------------------------- requests for maps

MapSpawnNetworkManager::MapServer* MapSpawnNetworkManager::Find(const std::string& mapId,
                                                                const std::string& instanceId) {
  const auto found = std::ranges::find_if(servers_, [&](const MapServer& server) {
    return server.map.mapId == mapId && server.map.instanceId == instanceId;
  });
  return found == servers_.end() ? nullptr : &*found;
}

Task<> MapSpawnNetworkManager::HandleRequestSpawnMap(engine::RequestHandlerData data, RequestSpawnMapMessage asked,
                                                     engine::RequestResult<ResponseSpawnMapMessage> result) {
  // Waits while the same instance still runs here: the central server has forgotten it, for it is about to end.
  constexpr double TO_END = 10;  // seconds
  const auto isEnding = [&] {
    const MapServer* played = asked.instanceId.empty() ? nullptr : Find(asked.mapId, asked.instanceId);
    return played && played->isKnown;
  };
  for (const double until = Now() + TO_END; isEnding() && Now() < until;) co_await engine::NextFrame();
  const std::span<const uint8_t> from = data.reader.ReadBytes(data.reader.Left());
  const std::string address(from.begin(), from.end());
  if (!Find(asked.mapId, asked.instanceId) && HasRoomFor(asked, address)) Spawn(asked, address);
  const MapServer* server = Find(asked.mapId, asked.instanceId);
  // Update removes an instance that can't start. The caller has a timeout.
  while (server && !server->isKnown && (server->IsRunning() || !asked.instanceId.empty())) {
    co_await engine::NextFrame();
    server = Find(asked.mapId, asked.instanceId);
  }
  ResponseSpawnMapMessage answer{{}, asked.instanceId, asked.requestId};
  if (!server || !server->isKnown) answer.message = UITextKeys::UI_ERROR_CANNOT_EXCUTE_MAP_SERVER;
  result(answer.message == UITextKeys::NONE ? AckCode::Success : AckCode::Error, answer);
}
// The central server knows it: players can go there.
void MapSpawnNetworkManager::HandleAppServerAddress(const engine::MessageHandlerData&,
                                                    const CentralServerPeerInfo& peer) {
  for (MapServer& server : servers_)
    if (server.port == peer.networkPort && machineAddress == peer.networkAddress) server.isKnown = true;
}

// ---------------------------------------------------------------- map servers

int32_t MapSpawnNetworkManager::NextPort() {
  if (freePorts.empty()) return spawningPort = startPort + ++portCounter;
  spawningPort = freePorts.front();
  freePorts.pop_front();
  return spawningPort;
}

// Whether another instance may start here. Players from one address can have only some of them, so that a few idle
// characters can't block all others.
bool MapSpawnNetworkManager::HasRoomFor(const RequestSpawnMapMessage& map, const std::string& address) const {
  if (map.instanceId.empty()) return true;
  constexpr int FOR_EACH_CORE = 4;
  const int cores = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
  int free = mostInstances > 0 ? mostInstances : FOR_EACH_CORE * cores, ofAddress = 0;
  for (const MapServer& server : servers_) {
    if (server.map.instanceId.empty()) continue;
    --free;
    ofAddress += server.wantedFrom == address;
  }
  return ofAddress < std::min(free, mostInstancesOfAddress);
}

void MapSpawnNetworkManager::Spawn(const RequestSpawnMapMessage& map, const std::string& address) {
  if (!GameInstance::MapInfos().Has(map.mapId))
    return engine::LogWarning(TAG, Str("was asked for a map that the game hasn't: ", map.mapId));
  servers_.push_back({.map = map, .wantedFrom = address});
  Launch(servers_.back());
}

// No shell parses these arguments, so they can't inject a command. Other users of this machine can read them.
std::vector<std::string> MapSpawnNetworkManager::ArgumentsFor(const MapServer& server) const {
  std::vector<std::string> all = arguments;
  const auto add = [&](const char* name, const auto& value) {
    all.emplace_back(name);
    all.push_back(Str(value));
  };
  const RequestSpawnMapMessage& map = server.map;
  all.emplace_back(NotSpawnInBatchMode() ? "--window" : "--headless");
  add("-startMapServer", "true");
  add("-mapId", map.mapId);
  add("-mapPort", server.port);
  add("-machineAddress", machineAddress);
  add("-centralAddress", clusterServerAddress);
  add("-clusterPort", clusterServerPort);
  if (!map.instanceId.empty()) {
    add("-instanceId", map.instanceId);
    add("-instancePositionX", map.instanceWarpPosition.x);
    add("-instancePositionY", map.instanceWarpPosition.y);
    add("-instancePositionZ", map.instanceWarpPosition.z);
  }
  if (map.instanceWarpOverrideRotation) {
    add("-instanceOverrideRotation", "true");
    add("-instanceRotationX", map.instanceWarpRotation.x);
    add("-instanceRotationY", map.instanceWarpRotation.y);
    add("-instanceRotationZ", map.instanceWarpRotation.z);
  }
  // Adds this program's own settings, but for those that select its servers. They come last, since the first one of a
  // name counts.
  for (size_t i = 0; i < settings.size(); ++i) {
    if (!settings[i].starts_with("-start")) all.push_back(settings[i]);
    else if (i + 1 < settings.size() && !settings[i + 1].starts_with('-')) ++i;
  }
  return all;
}

void MapSpawnNetworkManager::Launch(MapServer& server) {
  server.port = NextPort();
  server.isKnown = false;
  server.process = engine::Process::Start(ExePath(), ArgumentsFor(server));
  if (server.process) engine::LogInfo(TAG, Str("starts ", NameOf(server.map), " on port ", server.port));
}

void MapSpawnNetworkManager::Update() {
  for (MapServer& server : servers_)
    if (!server.IsRunning()) StartAgain(server);
  // An instance ends by itself when nobody is there any more.
  std::erase_if(servers_, [&](const MapServer& server) {
    const bool isOver = !server.map.instanceId.empty() && server.startAgainAt != 0;  // and wasn't started again
    if (!isOver) return false;
    FreePort(server.port);
    for (const int32_t port : server.triedPorts) FreePort(port);
    return true;
  });
}

// Restarts a shared map's server: at once, but with growing delays when it ends before players can go there. An
// instance is restarted only in that case, and without delay: a player is waiting for it.
void MapSpawnNetworkManager::StartAgain(MapServer& server) {
  constexpr double MAX_PAUSE = 60;  // seconds
  if (server.startAgainAt == 0) {
    const int code = server.process ? server.process->ExitCode().value_or(0) : 0;
    engine::Log(code == 0 ? engine::LogLevel::Information : engine::LogLevel::Warning, TAG,
                Str(NameOf(server.map), " has ended (", code, ")"));
    server.failures = server.isKnown ? 0 : server.failures + 1;
    server.startAgainAt = Now() + (server.failures ? std::min(MAX_PAUSE, std::exp2(server.failures - 1)) : 0);
  }
  constexpr int TRIES = 10;
  const bool isInstance = !server.map.instanceId.empty();
  if (isInstance ? server.isKnown || server.failures >= TRIES : Now() < server.startAgainAt) return;
  server.startAgainAt = 0;
  // A map that has run gets its port again, perhaps the only one that its host has opened to players. For a map that
  // never started, another program may have the port, so it tries another first.
  const int32_t port = server.port;
  const bool wasPlayed = server.failures == 0;
  if (wasPlayed) freePorts.push_front(port);
  Launch(server);
  if (isInstance) server.triedPorts.push_back(port);
  else if (!wasPlayed) FreePort(port);
}

}  // namespace Kalvora::MMO
