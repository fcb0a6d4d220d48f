#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/net/WorldNetworkManager.h"
#include "engine/object/App.h"

namespace engine {

static Scenes& AppScenes() { return App::Current().scenes; }

// Whether a session can begin where this program is. Two maps may have the same scene: the second one loads it anew, or
// everything of the first would still stand there.
static bool IsThere(const WorldNetworkManager& manager, const std::string& name) {
  return name.empty() || (name == AppScenes().Active().Name() && manager.SpawnedObjects().empty());
}

Task<bool> WorldNetworkManager::LoadScene(std::string name, bool online) {
  onLoadSceneStart.Raise(name, online, 0);
  struct UnderWay {  // ends also when the task is cancelled, or a loading screen would stay for ever
    WorldNetworkManager& manager;
    const std::string& name;
    bool online;
    ~UnderWay() {
      manager.loadsOnline_ = false;
      if (!manager.IsAlive()) return;
      manager.onLoadSceneProgress.Raise(name, online, 1);
      manager.onLoadSceneFinish.Raise(name, online, 1);
    }
  };
  const UnderWay underWay{*this, name, online};
  loadsOnline_ = online;
  co_return co_await AppScenes().Load(name);
}

// ---------------------------------------------------------------- the server's

void WorldNetworkManager::ServerStarted() {
  serverScene_ = onlineScene;
  sceneTask_.Stop();
  sceneTask_ = LoadAtServer(onlineScene);
}

void WorldNetworkManager::ServerSceneChange(const std::string& sceneName) {
  if (!IsServer()) return;
  serverScene_ = sceneName;
  sceneTask_.Stop();
  SendAllChanges();  // so that players keep their last state
  for (const auto& player : players_) {
    player->isReady = player->becomesReady_ = false;
    KeepSlot(player->connection, WHILE_LOADING);
    player->readyData_.reset();
  }
  objects_->ForgetAllPlayers();
  sceneTask_ = LoadAtServer(sceneName);
  for (const auto& player : players_)
    server.SendFrame({&player->connection, 1}, frame::SCENE, Delivery::ReliableOrdered, 0, [&](ByteWriter& writer) {
      writer.WritePackedUInt(sceneNumber_);
      writer.Write(sceneName);
    });
}

Task<> WorldNetworkManager::LoadAtServer(std::string name) {
  serverSceneLoaded_ = false;
  ++sceneNumber_;
  if (IsThere(*this, name)) {
    co_await NextFrame();
    objects_->NumberPlaced(AppScenes().Active());
  } else if (!co_await LoadScene(name, true)) {
    LogError("Network", Str("the server can't load the scene ", name));
  }
  onInitialize.Raise();
  objects_->SpawnPlaced();
  serverSceneLoaded_ = true;
  OnServerOnlineSceneLoaded();
  if (std::exchange(hostClientWaits_, false)) ClientSceneReady();
  for (NetworkPlayer* player : Players())
    if (player->readyData_) MakeReady(player->connection, *player->readyData_).Forget();
}

bool WorldNetworkManager::IsInServerScene() const {
  return serverScene_.empty() || serverScene_ == AppScenes().Active().Name();
}

// ---------------------------------------------------------------- a client's

void WorldNetworkManager::HandleSceneChange(const MessageHandlerData& data) {
  if (clientConnection_ == NO_CONNECTION)
    return client.Refuse(data.connection, "a scene before this client has entered");
  clientSceneNumber_ = data.reader.ReadPackedUInt();
  const std::string name = data.reader.ReadText();
  if (!data.reader.Failed()) HandleServerSceneChange(name);
}

void WorldNetworkManager::HandleServerSceneChange(const std::string& sceneName) {
  if (!IsServer()) {
    sceneTask_.Stop();
    sceneTask_ = LoadAtClient(sceneName);
  } else if (serverSceneLoaded_) {
    ClientSceneReady();
  } else {
    hostClientWaits_ = true;
  }
}

Task<> WorldNetworkManager::LoadAtClient(std::string name) {
  if (IsThere(*this, name)) {
    co_await NextFrame();
    objects_->NumberPlaced(AppScenes().Active());
  } else if (!co_await LoadScene(name, true)) {
    LogError("Network", Str("this program can't follow the server to ", name));
    OnUnknownScene();
    co_return;
  }
  onInitialize.Raise();
  ClientSceneReady();
}

void WorldNetworkManager::HandleObjectsMade(Scene& scene) {
  if (loadsOnline_) objects_->NumberPlaced(scene);
}

// ---------------------------------------------------------------- the end of a session

void WorldNetworkManager::ServerStops() {
  objects_->ForgetAllPlayers();
  players_.clear();
  playersById_.clear();
  entering_.clear();
  serverSceneLoaded_ = hostClientWaits_ = false;
  LeaveOnline();
}

void WorldNetworkManager::ClientStopped() {
  clientConnection_ = NO_CONNECTION;
  hostClientWaits_ = false;
  if (!IsServer()) LeaveOnline();
}

void WorldNetworkManager::LeaveOnline() {
  sceneTask_.Stop();
  objects_->EndAll();
  // Not while the program itself ends.
  if (IsAlive() && !App::Current().IsQuitting() && !offlineScene.empty() && offlineScene != AppScenes().Active().Name())
    sceneTask_ = LoadOffline(offlineScene);
}

Task<> WorldNetworkManager::LoadOffline(std::string name) { co_await LoadScene(name, false); }

}  // namespace engine
