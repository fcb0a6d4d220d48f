// The client of the online game: connects to the lobby at the central server, then to the map server where the player's
// character is. One at a time is connected; after the game, it returns to the lobby.
//
// The player's account, token and character (GameInstance::UserId, UserToken, SelectedCharacterId) are stored here
// after each response. The caller's callback runs first, and still sees the old values.
#pragma once

#include "engine/net/NetworkLink.h"
#include "engine/object/Component.h"
#include "online/lobby/LobbyRecords.h"

namespace Kalvora::MMO {

class CentralNetworkManager;
class MapNetworkManager;
class MmoNetworkSetting;

class MMOClientInstance : public Described<MMOClientInstance, Component> {
 public:
  template <class Record>
  using ResponseCallback = engine::ResponseCallback<Record>;
  static void Describe(ClassBuilder<MMOClientInstance>& instance);
  static MMOClientInstance* Singleton();
  static std::string& SelectedCentralAddress();  // to come back to, after the connection was lost
  static int32_t& SelectedCentralPort();

  Ref<CentralNetworkManager> centralNetworkManager;
  Ref<MapNetworkManager> mapNetworkManager;
  bool useWebSocket = false, webSocketSecure = false;
  int32_t webSocketSslProtocols = engine::TLS_1_2;
  std::vector<MmoNetworkSetting*> networkSettings;  // the games to choose from
  Event<> onCentralClientConnected;
  Event<const engine::DisconnectInfo&> onCentralClientDisconnected;
  Event<> onCentralClientStopped;
  Event<> onMapClientConnected;
  Event<const engine::DisconnectInfo&> onMapClientDisconnected;
  Event<> onMapClientStopped;

  bool IsConnectedToCentralServer() const;
  void StartCentralClient();  // where it was last
  void StartCentralClient(const std::string& address, int32_t port);
  void StopCentralClient();
  void StartMapClient(const std::string& sceneName, const std::string& address, int32_t port);
  void StopMapClient();

  // ---- requests to the lobby. The callback always runs; with Timeout when there is no connection.
  void RequestUserLogin(const std::string& username, const std::string& password,
                        ResponseCallback<ResponseUserLoginMessage> callback);
  void RequestUserRegister(const std::string& username, const std::string& password, const std::string& email,
                           ResponseCallback<ResponseUserRegisterMessage> callback);
  void RequestRegisterRules(ResponseCallback<ResponseRegisterRulesMessage> callback);
  void RequestPacketVersion(ResponseCallback<ResponsePacketVersionMessage> callback);
  void RequestUserLogout(ResponseCallback<engine::EmptyMessage> callback);
  void RequestValidateAccessToken(const std::string& userId, const std::string& accessToken,
                                  ResponseCallback<ResponseValidateAccessTokenMessage> callback);
  void RequestCharacters(ResponseCallback<ResponseCharactersMessage> callback);
  void RequestCreateCharacter(const PlayerCharacterData& characterData,
                              ResponseCallback<ResponseCreateCharacterMessage> callback);
  void RequestDeleteCharacter(const std::string& characterId,
                              ResponseCallback<ResponseDeleteCharacterMessage> callback);
  void RequestSelectCharacter(const std::string& characterId,
                              ResponseCallback<ResponseSelectCharacterMessage> callback);

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  // Passes the response to the caller in the next frame. Then `remember` gets its record, or null when it failed.
  template <class Record>
  using Remember = std::function<void(const Record* success)>;
  template <class Record>
  ResponseCallback<Record> Then(ResponseCallback<Record> callback, Remember<Record> remember);
  template <class Record>
  engine::Task<> Tell(ResponseCallback<Record> callback, Remember<Record> remember, engine::ResponseHandlerData data,
                      engine::AckCode code, Record response);

  template <class Manager>
  void HandWebSocketTo(Manager& manager) const;
  void HandleCentralConnected();
  void HandleCentralDisconnected(const engine::DisconnectInfo& info);
  void HandleMapStopped();
};

}  // namespace Kalvora::MMO
