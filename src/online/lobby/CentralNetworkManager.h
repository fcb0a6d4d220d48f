// The lobby: players log in here and choose whom they play, before they go to the map server where their character is.
// One program runs it as the central server, with the cluster link to all map servers beside it; every player's program
// as a client:
//
//   central->StartClient(address, port);                                                 then onClientConnected
//   central->RequestUserLogin(name, password, {this, &Screen::HandleLogin});
//
//   central->database = ...;  ClusterSecret() = ...;  central->StartServer();            the central server
#pragma once

#include "engine/net/NetworkManager.h"
#include "online/lobby/LobbyRecords.h"
#include "online/lobby/MMORequestTypes.h"

namespace Kalvora::MMO {

class ClusterServer;
class DatabaseNetworkManager;

class CentralNetworkManager : public engine::Described<CentralNetworkManager, engine::NetworkManager> {
 public:
  using ConnectionId = engine::ConnectionId;
  template <class Record>
  using ResponseCallback = engine::ResponseCallback<Record>;
  static void Describe(ClassBuilder<CentralNetworkManager>& manager);
  CentralNetworkManager();
  ~CentralNetworkManager() override;

  // ---- the central server's settings
  int32_t clusterServerPort = 6010;         // where map servers come to
  int32_t mapSpawnMillisecondsTimeout = 0;  // for a map server to start; 0: half a minute
  bool disableDefaultLogin = false;         // an add-on answers who logs in
  int32_t minUsernameLength = 2, maxUsernameLength = 24;
  int32_t minPasswordLength = 2;
  int32_t minCharacterNameLength = 2, maxCharacterNameLength = 16;
  bool requireEmail = false;
  bool requireEmailVerification = false;
  Ref<DatabaseNetworkManager> database;  // connected to the service; where accounts and characters are

  // ---- a player's program
  engine::Event<> onClientConnected;
  engine::Event<const engine::DisconnectInfo&> onClientDisconnected;
  engine::Event<> onClientStopped;

  // Each sends one request and answers whether it was sent.
  bool RequestUserLogin(const std::string& username, const std::string& password,
                        ResponseCallback<ResponseUserLoginMessage> callback);
  bool RequestUserRegister(const std::string& username, const std::string& password, const std::string& email,
                           ResponseCallback<ResponseUserRegisterMessage> callback);
  bool RequestUserLogout(ResponseCallback<engine::EmptyMessage> callback);
  bool RequestValidateAccessToken(const std::string& userId, const std::string& accessToken,
                                  ResponseCallback<ResponseValidateAccessTokenMessage> callback);
  bool RequestCharacters(ResponseCallback<ResponseCharactersMessage> callback);
  bool RequestCreateCharacter(const PlayerCharacterData& character,
                              ResponseCallback<ResponseCreateCharacterMessage> callback);
  bool RequestDeleteCharacter(const std::string& characterId,
                              ResponseCallback<ResponseDeleteCharacterMessage> callback);
  bool RequestSelectCharacter(const std::string& characterId,
                              ResponseCallback<ResponseSelectCharacterMessage> callback);

  // What add-ons tell the server of a new character, behind the request: their hooks "SerializeCreateCharacterExtra"
  // and "DeserializeCreateCharacterExtra" get the character and the writer or reader.
  void SerializeCreateCharacterExtra(const PlayerCharacterData& character, ByteWriter& writer);
  void DeserializeCreateCharacterExtra(PlayerCharacterData& character, ByteReader& reader);

  // ---- the central server, while it runs
  ClusterServer& Cluster() { return *cluster_; }
  bool MapContainsUser(const std::string& userId) const;  // on any map server
  // Lets in whom the default login has found to be who he says, or an add-on. What is answered then goes to his
  // program.
  engine::Task<ResponseUserLoginMessage> LogIn(ConnectionId connection, std::string userId);

 protected:
  void RegisterMessages() override;
  void OnStartServer() override;
  void OnStopServer() override;
  void OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) override;
  void OnStartClient(engine::NetworkLink& client) override;
  void OnStopClient() override;
  void OnClientConnected() override;
  void OnClientDisconnected(const engine::DisconnectInfo& info) override;
  virtual void Clean();

 private:
  using RequestHandlerData = engine::RequestHandlerData;
  template <class Record>
  using Result = engine::RequestResult<Record>;

  // ---- CentralNetworkManager_Accounts.cpp
  engine::Task<> HandleRequestUserLogin(RequestHandlerData data, RequestUserLoginMessage request,
                                        Result<ResponseUserLoginMessage> result);
  engine::Task<> HandleRequestUserRegister(RequestHandlerData data, RequestUserRegisterMessage request,
                                           Result<ResponseUserRegisterMessage> result);
  engine::Task<> HandleRequestUserLogout(RequestHandlerData data, engine::EmptyMessage request,
                                         Result<engine::EmptyMessage> result);
  engine::Task<> HandleRequestValidateAccessToken(RequestHandlerData data, RequestValidateAccessTokenMessage request,
                                                  Result<ResponseValidateAccessTokenMessage> result);

  // ---- CentralNetworkManager_Characters.cpp
  engine::Task<> HandleRequestCharacters(RequestHandlerData data, engine::EmptyMessage request,
                                         Result<ResponseCharactersMessage> result);
  engine::Task<> HandleRequestCreateCharacter(RequestHandlerData data, RequestCreateCharacterMessage request,
                                              Result<ResponseCreateCharacterMessage> result);
  engine::Task<> HandleRequestDeleteCharacter(RequestHandlerData data, RequestDeleteCharacterMessage request,
                                              Result<ResponseDeleteCharacterMessage> result);
  engine::Task<> HandleRequestSelectCharacter(RequestHandlerData data, RequestSelectCharacterMessage request,
                                              Result<ResponseSelectCharacterMessage> result);

  std::unique_ptr<ClusterServer> cluster_;
  std::unordered_map<ConnectionId, CentralUserPeerInfo> userPeers_;  // who has logged in
};

}  // namespace Kalvora::MMO
