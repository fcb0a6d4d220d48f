/*
 * Connects a player's program to the central server and then to a map server, and passes the
 * caller's requests to the central server's manager. OnEnable subscribes to the events of both
 * connections, which are raised again from here; when the map client stops, the lobby connection
 * is started once more. Requests go through Ask, which answers at once if nothing can be sent.
 * Those whose outcome changes the stored player are wrapped by Then, so that Tell delivers the
 * answer a frame later and updates GameInstance after the callback.
 */
#include "online/lobby/MMOClientInstance.h"

#include "core/GameInstance.h"
#include "engine/object/App.h"
#include "engine/object/GameObject.h"
#include "net/client/ClientGenericActions.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MmoNetworkSetting.h"
#include "online/map/MapNetworkManager.h"
#include "ui/framework/UISceneGlobal.h"

namespace Kalvora::MMO {

using engine::AckCode;
using engine::EmptyMessage;

static const engine::Register<MMOClientInstance> registered;

void MMOClientInstance::Describe(ClassBuilder<MMOClientInstance>& instance) {
  instance.Fields<&MMOClientInstance::centralNetworkManager, &MMOClientInstance::mapNetworkManager,
                  &MMOClientInstance::useWebSocket, &MMOClientInstance::webSocketSecure,
                  &MMOClientInstance::webSocketSslProtocols, &MMOClientInstance::networkSettings>();
  instance.Fields<&MMOClientInstance::onCentralClientConnected, &MMOClientInstance::onCentralClientStopped,
                  &MMOClientInstance::onMapClientConnected, &MMOClientInstance::onMapClientStopped>();
}

// Address and port in one record, so that a disconnect resets both with one assignment. It belongs
// to the App, not to the instance, and is reached through static methods.
struct SelectedCentral {
  std::string address;
  int32_t port = 0;
};
static SelectedCentral& Selected() { return engine::App::Current().Shared<SelectedCentral>(); }
std::string& MMOClientInstance::SelectedCentralAddress() { return Selected().address; }
int32_t& MMOClientInstance::SelectedCentralPort() { return Selected().port; }
// Null until the first instance has run Awake.
MMOClientInstance* MMOClientInstance::Singleton() { return engine::Live<MMOClientInstance>(); }

// Clears all three together, because a selected character means nothing without its account.
static void ForgetPlayer() {
  GameInstance::UserId().clear();
  GameInstance::UserToken().clear();
  GameInstance::SelectedCharacterId().clear();
}

void MMOClientInstance::Awake() {
  // A second instance, as when a scene that contains one is loaded again, removes its whole object
  // and leaves the first in place with its connections.
  if (Singleton()) return engine::Destroy(*gameObject);
  // The lobby and the maps are different scenes, and the connections must last from one to the
  // next.
  gameObject->SurviveSceneLoads();
  engine::Live<MMOClientInstance>() = this;
}

// ---------------------------------------------------------------- the two connections

void MMOClientInstance::OnEnable() {
  // A duplicate that Awake has given up must not subscribe, or its handlers would react to the
  // same connections as well.
  if (Singleton() != this) return;
  centralNetworkManager->onClientConnected.Add(this, &MMOClientInstance::HandleCentralConnected);
  centralNetworkManager->onClientDisconnected.Add(this, &MMOClientInstance::HandleCentralDisconnected);
  centralNetworkManager->onClientStopped.Add(this, [this] { onCentralClientStopped.Raise(); });
  ClientGenericActions::OnClientConnected().Add(this, [this] { onMapClientConnected.Raise(); });
  ClientGenericActions::OnClientDisconnected().Add(
      this, [this](const engine::DisconnectInfo& info) { onMapClientDisconnected.Raise(info); });
  ClientGenericActions::OnClientStopped().Add(this, &MMOClientInstance::HandleMapStopped);
}
void MMOClientInstance::OnDisable() {
  // The manager may already be gone when the program ends. The map client's events are static and
  // outlive this object, so they are always cleared of handlers that hold `this`. For a duplicate,
  // which never subscribed, there is nothing to remove.
  if (centralNetworkManager) {
    centralNetworkManager->onClientConnected.RemoveAllOf(this);
    centralNetworkManager->onClientDisconnected.RemoveAllOf(this);
    centralNetworkManager->onClientStopped.RemoveAllOf(this);
  }
  ClientGenericActions::OnClientConnected().RemoveAllOf(this);
  ClientGenericActions::OnClientDisconnected().RemoveAllOf(this);
  ClientGenericActions::OnClientStopped().RemoveAllOf(this);
}

void MMOClientInstance::HandleCentralConnected() { onCentralClientConnected.Raise(); }
void MMOClientInstance::HandleCentralDisconnected(const engine::DisconnectInfo& info) {
  // Raised before the reset, so that listeners can still read the selected lobby and the player,
  // for example to connect again.
  onCentralClientDisconnected.Raise(info);
  Selected() = {};
  ForgetPlayer();
}
// Back to the lobby, but not from a game without servers, nor on the way from one map server to the next.
void MMOClientInstance::HandleMapStopped() {
  if (!mapNetworkManager || !centralNetworkManager) return;  // the program itself ends
  // The events of ClientGenericActions are not tied to one manager. If another one runs the game,
  // its end is no reason to connect to the central server.
  if (BaseGameNetworkManager::Singleton() != mapNetworkManager) return;
  onMapClientStopped.Raise();
  // Checked after the event, as a listener may have connected to the lobby already. During a warp
  // the map client stops only to start again at the next server.
  if (!IsConnectedToCentralServer() && !mapNetworkManager->IsWarping()) StartCentralClient();
}

bool MMOClientInstance::IsConnectedToCentralServer() const { return centralNetworkManager->IsClientConnected(); }

// Reports a failed connection that couldn't even start.
static void ShowUnless(bool isStarted) {
  if (!isStarted) UISceneGlobal::ShowDisconnectDialog(engine::DisconnectReason::ConnectionFailed);
}
// A template, because it needs only these three members of either manager. Must run before
// StartClient; as it is repeated for each start, changed settings take effect with the next
// connection.
template <class Manager>
void MMOClientInstance::HandWebSocketTo(Manager& manager) const {
  manager.useWebSocket = useWebSocket;
  manager.webSocketSecure = webSocketSecure;
  manager.webSocketSslProtocols = static_cast<uint32_t>(webSocketSslProtocols);
}
void MMOClientInstance::StartCentralClient() {
  // With its own address and port the manager counts as the same lobby, so the account and token
  // are kept. This is what lets a player come back from a map still known.
  StartCentralClient(centralNetworkManager->networkAddress, centralNetworkManager->networkPort);
}
// Connects to a lobby. Forgets the account and token of another game first: this game's host could log in there with
// them.
void MMOClientInstance::StartCentralClient(const std::string& address, int32_t port) {
  // Compared before the manager's values are overwritten below, or it would always be true.
  // Another port at the same address is another lobby.
  const bool isSame = address == centralNetworkManager->networkAddress && port == centralNetworkManager->networkPort;
  if (!isSame) ForgetPlayer();
  HandWebSocketTo(*centralNetworkManager);
  centralNetworkManager->networkAddress = address;
  centralNetworkManager->networkPort = port;
  ShowUnless(centralNetworkManager->StartClient());
}
void MMOClientInstance::StopCentralClient() { centralNetworkManager->StopClient(); }

void MMOClientInstance::StartMapClient(const std::string& sceneName, const std::string& address, int32_t port) {
  // Read before the client starts, since from then on the active scene may change to that of the
  // map.
  const std::string lobby = engine::App::Current().scenes.Active().Name();
  mapNetworkManager->onlineScene = sceneName;
  HandWebSocketTo(*mapNetworkManager);
  // A map server said to be on the local machine is on that of the central server, seen from here,
  // so the address by which the player reached the central server is used.
  ShowUnless(mapNetworkManager->StartClient(AddressFrom(centralNetworkManager->networkAddress, address), port));
  mapNetworkManager->offlineScene = lobby;  // where it goes on when the game has ended
}
void MMOClientInstance::StopMapClient() { mapNetworkManager->StopClient(); }

// ---------------------------------------------------------------- the lobby

template <class Record>
engine::Task<> MMOClientInstance::Tell(ResponseCallback<Record> callback, Remember<Record> remember,
                                       engine::ResponseHandlerData data, AckCode code, Record response) {
  // The parameters are taken by value, because this goes on after the response handler has
  // returned and its references have ended.
  co_await engine::NextFrame();
  // Even a success counts as a timeout if the connection was lost during that frame. `remember`
  // then gets null, and no account is stored for a lobby that is gone.
  if (!IsConnectedToCentralServer()) code = AckCode::Timeout;  // the reason, shown to the player
  callback(data, code, response);
  // The pointer is to this task's own copy, valid only during the call: `remember` must copy what
  // it keeps.
  remember(code == AckCode::Success ? &response : nullptr);
}
template <class Record>
engine::ResponseCallback<Record> MMOClientInstance::Then(ResponseCallback<Record> callback, Remember<Record> remember) {
  // Holds a Ref instead of `this`, as the response may arrive after the instance was destroyed;
  // then neither function runs. Both are copied into the task, which nobody waits for.
  return [self = Ref(this), callback = std::move(callback), remember = std::move(remember)](
             const engine::ResponseHandlerData& data, AckCode code, const Record& response) {
    if (self) self->Tell(callback, remember, data, code, response).Forget();
  };
}

// Sends a request, or answers it with a timeout when that can't be sent.
template <class Record, class Request>
static void Ask(const engine::ResponseCallback<Record>& callback, const Request& request) {
  // A plain callback runs right here, before the caller's request method returns. One made by Then
  // is delayed by a frame, and its `remember` gets null. The record is empty in both cases.
  if (!request(callback)) callback({}, AckCode::Timeout, {});
}

void MMOClientInstance::RequestUserLogin(const std::string& username, const std::string& password,
                                         ResponseCallback<ResponseUserLoginMessage> callback) {
  const auto remember = [](const ResponseUserLoginMessage* success) {
    // Comes before the check, so that a failed login also ends the previous one. It clears the
    // selected character too, which may belong to another account.
    ForgetPlayer();
    if (!success) return;
    GameInstance::UserId() = success->userId;
    GameInstance::UserToken() = success->accessToken;
  };
  Ask(Then<ResponseUserLoginMessage>(std::move(callback), remember),
      [&](const auto& then) { return centralNetworkManager->RequestUserLogin(username, password, then); });
}
void MMOClientInstance::RequestUserRegister(const std::string& username, const std::string& password,
                                            const std::string& email,
                                            ResponseCallback<ResponseUserRegisterMessage> callback) {
  // The callback goes in without Then, as the answer changes nothing in GameInstance. It therefore
  // runs as soon as the manager delivers the response, not a frame later.
  Ask(callback,
      [&](const auto& then) { return centralNetworkManager->RequestUserRegister(username, password, email, then); });
}
void MMOClientInstance::RequestRegisterRules(ResponseCallback<ResponseRegisterRulesMessage> callback) {
  Ask(callback, [&](const auto& then) { return centralNetworkManager->RequestRegisterRules(then); });
}
void MMOClientInstance::RequestPacketVersion(ResponseCallback<ResponsePacketVersionMessage> callback) {
  Ask(callback, [&](const auto& then) { return centralNetworkManager->RequestPacketVersion(then); });
}
void MMOClientInstance::RequestUserLogout(ResponseCallback<EmptyMessage> callback) {
  // The argument is ignored: the player is forgotten even if the logout failed or timed out.
  Ask(Then<EmptyMessage>(std::move(callback), [](const EmptyMessage*) { ForgetPlayer(); }),
      [&](const auto& then) { return centralNetworkManager->RequestUserLogout(then); });
}
void MMOClientInstance::RequestValidateAccessToken(const std::string& userId, const std::string& accessToken,
                                                   ResponseCallback<ResponseValidateAccessTokenMessage> callback) {
  // Unlike a login, this leaves the selected character as it is. A refused token empties the
  // account and the token, so they are not used again.
  const auto remember = [](const ResponseValidateAccessTokenMessage* success) {
    GameInstance::UserId() = success ? success->userId : "";
    GameInstance::UserToken() = success ? success->accessToken : "";
  };
  Ask(Then<ResponseValidateAccessTokenMessage>(std::move(callback), remember),
      [&](const auto& then) { return centralNetworkManager->RequestValidateAccessToken(userId, accessToken, then); });
}
void MMOClientInstance::RequestCharacters(ResponseCallback<ResponseCharactersMessage> callback) {
  Ask(callback, [&](const auto& then) { return centralNetworkManager->RequestCharacters(then); });
}
void MMOClientInstance::RequestCreateCharacter(const PlayerCharacterData& characterData,
                                               ResponseCallback<ResponseCreateCharacterMessage> callback) {
  Ask(callback, [&](const auto& then) { return centralNetworkManager->RequestCreateCharacter(characterData, then); });
}
void MMOClientInstance::RequestDeleteCharacter(const std::string& characterId,
                                               ResponseCallback<ResponseDeleteCharacterMessage> callback) {
  Ask(callback, [&](const auto& then) { return centralNetworkManager->RequestDeleteCharacter(characterId, then); });
}
void MMOClientInstance::RequestSelectCharacter(const std::string& characterId,
                                               ResponseCallback<ResponseSelectCharacterMessage> callback) {
  // The id is captured by value, since the caller's string may be gone when the response arrives.
  // It is taken from the request because the response names only the scene and the server. A
  // failure clears the earlier selection.
  const auto remember = [characterId](const ResponseSelectCharacterMessage* success) {
    GameInstance::SelectedCharacterId() = success ? characterId : "";
  };
  Ask(Then<ResponseSelectCharacterMessage>(std::move(callback), remember),
      [&](const auto& then) { return centralNetworkManager->RequestSelectCharacter(characterId, then); });
}

}  // namespace Kalvora::MMO
