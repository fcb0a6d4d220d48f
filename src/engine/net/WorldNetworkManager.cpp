#include "engine/net/WorldNetworkManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/net/Outbox.h"
#include "engine/net/ReplicatedObjects.h"
#include "engine/object/App.h"

namespace engine {

static const Register<WorldNetworkManager> registered;

static constexpr uint32_t ENTER_GAME = NetworkLink::FIRST_ENGINE_REQUEST;
static constexpr float CLOCK_SECONDS = 1;  // between two requests for the server's time

// The managers started in this program, oldest first.
struct StartedWorlds {
  std::vector<Ref<WorldNetworkManager>> managers;
};

WorldNetworkManager::WorldNetworkManager() : objects_(std::make_unique<ReplicatedObjects>(*this)) {
  // Limits what is buffered for a client that stays connected and reads nothing to the longest message.
  transportOptions.maxWaitingBytes = transportOptions.maxMessageBytes;
}
WorldNetworkManager::~WorldNetworkManager() = default;

void WorldNetworkManager::Describe(ClassBuilder<WorldNetworkManager>& manager) {
  manager.Fields<&WorldNetworkManager::offlineScene, &WorldNetworkManager::onlineScene,
                 &WorldNetworkManager::entersGameOnConnect, &WorldNetworkManager::survivesSceneLoads,
                 &WorldNetworkManager::onLoadSceneStart, &WorldNetworkManager::onLoadSceneProgress,
                 &WorldNetworkManager::onLoadSceneFinish>();
}

WorldNetworkManager* WorldNetworkManager::Default() {
  auto& managers = App::Current().Shared<StartedWorlds>().managers;
  std::erase_if(managers, [](const auto& manager) { return !manager; });
  return managers.empty() ? nullptr : managers.front().Get();
}

void WorldNetworkManager::Prepared() {
  App& app = App::Current();
  app.Shared<StartedWorlds>().managers.emplace_back(this);
  if (survivesSceneLoads) gameObject->SurviveSceneLoads();
  app.scenes.onObjectsMade.Add(this, &WorldNetworkManager::HandleObjectsMade);
  app.At(Stage::NetworkIn).Add(this, [this] { objects_->RunOwnCalls(); });
  app.At(Stage::NetworkOut).Add(this, &WorldNetworkManager::Leave);

  interest_ = gameObject->GetComponent<BaseInterestManager>();
  if (!interest_) interest_ = &gameObject->AddComponent<DefaultInterestManager>();
  interest_->manager = this;

  server.door = NetworkLink::Door::Guarded;
  server.limitsClients = client.limitsClients = true;  // at a client, its server
  server.OnRequest(ENTER_GAME, this, &WorldNetworkManager::HandleEnterGameRequest);
  server.onDisconnected.Add(this, &WorldNetworkManager::HandlePeerLeft);
  client.onConnected.Add(this, &WorldNetworkManager::HandleClientMayEnter);

  const auto handle = [this](NetworkLink& link, uint32_t kind,
                             void (WorldNetworkManager::*handler)(const MessageHandlerData&)) {
    link.SetHandler(kind, this, [this, handler](const MessageHandlerData& data) { (this->*handler)(data); });
  };
  handle(server, frame::READY, &WorldNetworkManager::HandleReady);
  handle(server, frame::CLOCK, &WorldNetworkManager::HandleClockAtServer);
  handle(client, frame::CLOCK, &WorldNetworkManager::HandleClockAtClient);
  handle(client, frame::SCENE, &WorldNetworkManager::HandleSceneChange);
  objects_->Listen();
}

void WorldNetworkManager::Leave() {
  if (!IsNetworkActive()) return;
  const float seconds = App::Current().time.unscaledDeltaTime;
  if (IsServer()) {
    interestCountDown_ -= seconds;
    if (interestCountDown_ <= 0) {
      interestCountDown_ = interest_->updateInterval;
      if (!players_.empty()) interest_->UpdateInterest();
    }
  } else if (clientConnection_ != NO_CONNECTION) {
    clockCountDown_ -= seconds;
    if (clockCountDown_ <= 0) clockCountDown_ = CLOCK_SECONDS, SendClock();
  }
  objects_->SendChanges();
}

// ---------------------------------------------------------------- objects

NetworkObject* WorldNetworkManager::Instantiate(uint32_t hashAssetId, const Vector3& position,
                                                const Quaternion& rotation) {
  return IsServer() ? objects_->Make(hashAssetId, position, rotation) : nullptr;
}
bool WorldNetworkManager::Spawn(NetworkObject& object, ConnectionId owner) { return objects_->Spawn(object, owner); }
NetworkObject* WorldNetworkManager::Find(uint32_t objectId) const { return objects_->Find(objectId); }
const std::vector<NetworkObject*>& WorldNetworkManager::SpawnedObjects() const { return objects_->Spawned(); }
void WorldNetworkManager::SendAllChanges() { objects_->SendAllChanges(); }

void WorldNetworkManager::SendMessageToObservers(const NetworkObject& object, const MessageType& type,
                                                 const PayloadWriter& write) {
  if (object.ObserverCount() > 0)
    objects_->SendToObservers(object, NetworkLink::FIRST_GAME_KIND + type.id, type.delivery, type.channel, write);
}

void WorldNetworkManager::RepeatMessageToObservers(NetworkObject& object, const MessageType& type,
                                                   const PayloadWriter& write) {
  if (object.ObserverCount() > 0) objects_->RepeatToObservers(object, type, write);
}

// ---------------------------------------------------------------- a client joins

void WorldNetworkManager::HandleClientMayEnter(ConnectionId) {
  if (entersGameOnConnect) EnterGame();
}

void WorldNetworkManager::EnterGame() {
  const uint32_t session = client.Session();
  client.SendRequest<EnterGameResponse>(
      SERVER_CONNECTION, ENTER_GAME, EnterGameRequest{PacketVersion()},
      [this, session](const ResponseHandlerData& data, AckCode code, const EnterGameResponse& response) {
        // A lost connection has been reported already, and is no reply.
        if (client.Session() == session && IsClientConnected()) HandleEnterGameResponse(data, code, response);
      },
      {.extra = [this](ByteWriter& writer) { SerializeEnterGameData(writer); }});
}

Task<AckCode> WorldNetworkManager::DeserializeEnterGameData(ConnectionId, OwnedReader) { co_return AckCode::Success; }

Task<> WorldNetworkManager::HandleEnterGameRequest(RequestHandlerData data, EnterGameRequest request,
                                                   RequestResult<EnterGameResponse> result) {
  const ConnectionId connection = data.connection;
  if (FindPlayer(connection) || std::ranges::find(entering_, connection) != entering_.end())
    co_return server.Refuse(connection, "a second request to enter");
  if (request.packetVersion != PacketVersion()) {
    server.Refuse(connection, Str("has version ", request.packetVersion, ", this is ", PacketVersion()));
    co_return server.Disconnect(connection, {}, DisconnectReason::InvalidProtocol);  // its player is told why
  }
  entering_.push_back(connection);
  const uint32_t session = server.Session();
  const AckCode code = co_await DeserializeEnterGameData(connection, data.reader);
  if (session != server.Session()) co_return;
  std::erase(entering_, connection);
  if (!server.IsConnected(connection)) co_return;
  if (code != AckCode::Success) {
    result(code);
    co_return server.Disconnect(connection, {}, DisconnectReason::ConnectionRejected);
  }

  if (!AdmitPlayer(connection, WHILE_LOADING, IsInGame(connection))) co_return;
  auto player = std::make_unique<NetworkPlayer>();
  player->connection = connection;
  player->server_ = &server;
  player->outbox_ = server.FindOutbox(connection);
  playersById_[connection] = player.get();
  players_.push_back(std::move(player));
  result(AckCode::Success, {connection, serverScene_, sceneNumber_, objects_->Tick(), ServerTimestamp()});
}

void WorldNetworkManager::HandleEnterGameResponse(const ResponseHandlerData&, AckCode code,
                                                  const EnterGameResponse& response) {
  if (code != AckCode::Success) return StopClient();
  clientConnection_ = response.connection;
  clientSceneNumber_ = response.sceneNumber;
  objects_->StartHearing(response.tick);
  clock_.Reset(response.timestamp, App::Current().time.Milliseconds());
  clockCountDown_ = 0;
  HandleServerSceneChange(response.sceneName);
}

// ---------------------------------------------------------------- and is ready

void WorldNetworkManager::ClientSceneReady() {
  OnClientOnlineSceneLoaded();
  client.SendFrame(std::array{SERVER_CONNECTION}, frame::READY, Delivery::ReliableOrdered, 0, [&](ByteWriter& writer) {
    writer.WritePackedUInt(clientSceneNumber_);
    SerializeClientReadyData(writer);
  });
}

void WorldNetworkManager::HandleReady(const MessageHandlerData& data) {
  NetworkPlayer* player = FindPlayer(data.connection);
  const uint32_t sceneNumber = data.reader.ReadPackedUInt();
  if (!player || player->isReady || player->becomesReady_ || player->readyData_)
    return server.Refuse(data.connection, "ready out of turn");
  if (sceneNumber != sceneNumber_) return;  // for a scene that is over: the next one is announced
  KeepSlot(data.connection, {});
  const OwnedReader bytes(data.reader.ReadBytes(data.reader.Left()));
  if (serverSceneLoaded_) MakeReady(data.connection, bytes).Forget();
  else player->readyData_ = bytes;
}

Task<bool> WorldNetworkManager::DeserializeClientReadyData(ConnectionId, OwnedReader) { co_return true; }

Task<> WorldNetworkManager::MakeReady(ConnectionId connection, OwnedReader data) {
  const uint32_t session = server.Session(), scene = sceneNumber_;
  NetworkPlayer* player = FindPlayer(connection);
  player->readyData_.reset();
  // Its objects reach it while they are made.
  player->becomesReady_ = player->isReady = player->interestChanged_ = true;
  bool ready = false;
  try {
    ready = co_await DeserializeClientReadyData(connection, data);
  } catch (const Cancelled&) {
    throw;
  } catch (...) {
    LogException("Network", Str("the ready data of connection ", connection));
    KeepSlot(connection, WHILE_LOADING);  // may try again
  }
  player = session == server.Session() ? FindPlayer(connection) : nullptr;
  if (!player || scene != sceneNumber_) co_return;
  player->becomesReady_ = false;
  if (!ready) player->isReady = false;
}

// ---------------------------------------------------------------- and leaves

void WorldNetworkManager::HandlePeerLeft(ConnectionId connection, const DisconnectInfo&) {
  std::erase(entering_, connection);
  const auto place =
      std::find_if(players_.begin(), players_.end(), [&](const auto& each) { return each->connection == connection; });
  if (place == players_.end()) return;
  const std::vector<NetworkObject*> owned = (*place)->ownedObjects;
  objects_->ForgetPlayer(std::move(*place));
  players_.erase(place);
  playersById_.erase(connection);
  for (NetworkObject* object : owned) {
    // The end of an earlier one may have changed this one.
    if (!object->IsSpawned() || object->OwnerConnection() != connection) continue;
    if (object->outlivesOwner) objects_->SetOwner(*object, NO_CONNECTION);
    else objects_->End(*object, DESTROY_REQUESTED);
  }
}

NetworkPlayer* WorldNetworkManager::FindPlayer(ConnectionId connection) const {
  const auto found = playersById_.find(connection);
  return found == playersById_.end() ? nullptr : found->second;
}

std::vector<NetworkPlayer*> WorldNetworkManager::Players() const {
  std::vector<NetworkPlayer*> all;
  for (const auto& player : players_) all.push_back(player.get());
  return all;
}

// Limited, because lag compensation rewinds by so much: a client that pretends to have a slow connection could hit
// players where they stood long before.
int NetworkPlayer::RoundTripMs() const {
  constexpr int MAX_MS = 300;  // a connection around half the earth
  return std::min(server_->RoundTripMs(connection), MAX_MS);
}

// ---------------------------------------------------------------- the server's time
//
//   question   int64 the client's time  uint32 its tick
//   answer     int64 the client's time  int64 the server's  uint32 its tick

int64_t WorldNetworkManager::ServerTimestamp() const {
  const int64_t now = App::Current().time.Milliseconds();
  return IsServer() || !IsClient() ? now : clock_.Now(now);
}

void WorldNetworkManager::SendClock() {
  client.SendFrame(std::array{SERVER_CONNECTION}, frame::CLOCK, Delivery::Unreliable, 0, [&](ByteWriter& writer) {
    writer.Write(App::Current().time.Milliseconds());
    writer.Write(objects_->Tick());
  });
}

void WorldNetworkManager::HandleClockAtServer(const MessageHandlerData& data) {
  NetworkPlayer* player = FindPlayer(data.connection);
  const auto asked = data.reader.Read<int64_t>();
  const auto tick = data.reader.Read<uint32_t>();
  if (!player || data.reader.Failed()) return;
  player->ticks_.Hear32(tick);
  server.SendFrame({&data.connection, 1}, frame::CLOCK, Delivery::Unreliable, 0, [&](ByteWriter& writer) {
    writer.Write(asked);
    writer.Write(ServerTimestamp());
    writer.Write(objects_->Tick());
  });
}

void WorldNetworkManager::HandleClockAtClient(const MessageHandlerData& data) {
  const auto asked = data.reader.Read<int64_t>(), server = data.reader.Read<int64_t>();
  const auto tick = data.reader.Read<uint32_t>();
  if (data.reader.Failed()) return;
  clock_.Answer(asked, server, App::Current().time.Milliseconds());
  objects_->HearTick(tick);
}

}  // namespace engine
