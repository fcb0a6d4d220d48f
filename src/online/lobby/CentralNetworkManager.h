// The lobby: players log in here and choose a character, before they go to the map server where that is. One program
// runs it as the central server, with the cluster link to all map servers beside it; every player's program as a
// client:
//
//   central->StartClient(address, port);                                                 then onClientConnected
//   central->RequestUserLogin(name, password, {this, &Screen::HandleLogin});
//
//   central->database = ...;  ClusterSecret() = ...;  central->StartServer();            the central server
#pragma once

#include <map>

#include "engine/net/KeyedRateLimiter.h"
#include "engine/net/NetworkManager.h"
#include "engine/task/FairQueue.h"
#include "online/lobby/LobbyRecords.h"
#include "online/lobby/MMORequestTypes.h"

namespace Kalvora::MMO {

class ClusterServer;
class DatabaseNetworkManager;
struct LobbySession;

class CentralNetworkManager : public engine::Described<CentralNetworkManager, engine::NetworkManager> {
 public:
  using ConnectionId = engine::ConnectionId;
  using EmptyMessage = engine::EmptyMessage;
  template <class Record>
  using ResponseCallback = engine::ResponseCallback<Record>;
  static void Describe(ClassBuilder<CentralNetworkManager>& manager);
  CentralNetworkManager();
  ~CentralNetworkManager() override;

  // ---- the central server's settings
  int32_t clusterServerPort = 6010;         // the port of the cluster link
  int32_t mapSpawnMillisecondsTimeout = 0;  // for a map server to start; 0: half a minute
  bool disableDefaultLogin = false;         // an add-on checks logins in its own way, and calls LogIn
  int32_t minUsernameLength = 2, maxUsernameLength = 24;
  int32_t minPasswordLength = 2;
  int32_t minCharacterNameLength = 2, maxCharacterNameLength = 16;
  bool requireEmail = false;
  bool requireEmailVerification = false;
  int32_t packetVersion = 0;             // of the map servers
  Ref<DatabaseNetworkManager> database;  // a client of the service, where accounts and characters are

  // ---- a client: each sends one request and returns whether it was sent
  engine::Event<> onClientConnected;
  engine::Event<const engine::DisconnectInfo&> onClientDisconnected;
  engine::Event<> onClientStopped;
  // Whether the server's key differs from the remembered one. Then the client has disconnected before sending anything;
  // once the player trusts the new key, it can start again.
  bool HasNewKey() const { return !newKey_.empty(); }
  void TrustNewKey();

  bool RequestUserLogin(const std::string& username, const std::string& password,
                        ResponseCallback<ResponseUserLoginMessage> callback);
  bool RequestUserRegister(const std::string& username, const std::string& password, const std::string& email,
                           ResponseCallback<ResponseUserRegisterMessage> callback);
  bool RequestRegisterRules(ResponseCallback<ResponseRegisterRulesMessage> callback);
  bool RequestPacketVersion(ResponseCallback<ResponsePacketVersionMessage> callback);
  bool RequestUserLogout(ResponseCallback<EmptyMessage> callback);
  bool RequestValidateAccessToken(const std::string& userId, const std::string& accessToken,
                                  ResponseCallback<ResponseValidateAccessTokenMessage> callback);
  bool RequestCharacters(ResponseCallback<ResponseCharactersMessage> callback);
  bool RequestCreateCharacter(const PlayerCharacterData& character,
                              ResponseCallback<ResponseCreateCharacterMessage> callback);
  bool RequestDeleteCharacter(const std::string& characterId,
                              ResponseCallback<ResponseDeleteCharacterMessage> callback);
  bool RequestSelectCharacter(const std::string& characterId,
                              ResponseCallback<ResponseSelectCharacterMessage> callback);

  // Extra data that add-ons send with a new character: their hooks of these names get the character and the writer or
  // reader.
  void SerializeCreateCharacterExtra(const PlayerCharacterData& character, ByteWriter& writer);
  void DeserializeCreateCharacterExtra(PlayerCharacterData& character, ByteReader& reader);

  // ---- an app server that talks to a central server through this manager's client
  bool RequestAppServerRegister(const CentralServerPeerInfo& peerInfo);
  bool RequestAppServerAddress(CentralServerPeerType peerType, const std::string& extra);

  // ---- the central server, while it runs
  bool StartServer() override;
  ClusterServer& Cluster() { return *cluster_; }
  bool MapContainsUser(const std::string& userId) const;  // on any map server
  // Completes a login, whether by name and password or by an add-on's own way.
  engine::Task<ResponseUserLoginMessage> LogIn(ConnectionId connection, std::string userId);
  engine::Task<> LookAtRights(std::string userId);  // disconnects the player of a banned account

 protected:
  void RegisterMessages() override;
  void OnStopServer() override;
  void OnPeerDisconnected(ConnectionId connection, const engine::DisconnectInfo& info) override;
  void OnStartClient(engine::NetworkLink& started) override;
  void OnStopClient() override;
  void OnClientConnected() override;
  void OnClientDisconnected(const engine::DisconnectInfo& info) override;
  virtual void Clean();

 private:
  // The requests of players. Each fills in its response; a UITextKeys code in it means that nothing was done.
  using Task = engine::Task<>;
  Task HandleRequestUserLogin(LobbySession& session, const RequestUserLoginMessage& asked,
                              ResponseUserLoginMessage& answer);
  Task HandleRequestUserRegister(LobbySession& session, const RequestUserRegisterMessage& asked,
                                 ResponseUserRegisterMessage& answer);
  Task HandleRequestRegisterRules(LobbySession& session, const EmptyMessage& asked,
                                  ResponseRegisterRulesMessage& answer);
  Task HandleRequestPacketVersion(LobbySession& session, const EmptyMessage& asked,
                                  ResponsePacketVersionMessage& answer);
  Task HandleRequestUserLogout(LobbySession& session, const EmptyMessage& asked, EmptyMessage& answer);
  Task HandleRequestValidateAccessToken(LobbySession& session, const RequestValidateAccessTokenMessage& asked,
                                        ResponseValidateAccessTokenMessage& answer);
  Task HandleRequestCharacters(LobbySession& session, const EmptyMessage& asked, ResponseCharactersMessage& answer);
  Task HandleRequestCreateCharacter(LobbySession& session, const RequestCreateCharacterMessage& asked,
                                    ResponseCreateCharacterMessage& answer);
  Task HandleRequestDeleteCharacter(LobbySession& session, const RequestDeleteCharacterMessage& asked,
                                    ResponseDeleteCharacterMessage& answer);
  Task HandleRequestSelectCharacter(LobbySession& session, const RequestSelectCharacterMessage& asked,
                                    ResponseSelectCharacterMessage& answer);

  template <class Asked, class Answered>
  using Rule = Task (CentralNetworkManager::*)(LobbySession&, const Asked&, Answered&);
  template <class Asked, class Answered>
  void Answer(const engine::Request<Asked, Answered>& request, Rule<Asked, Answered> rule);
  template <class Asked, class Answered>
  Task AnswerInTurn(Rule<Asked, Answered> rule, engine::RequestHandlerData data, Asked asked,
                    engine::RequestResult<Answered> result);

  static constexpr SlotTimeout IN_LOBBY{600, "UI_LABEL_AWAY_FOR_LONG"};  // for players who send no requests
  engine::Task<std::shared_ptr<PlayerCharacterData>> FindOwn(const LobbySession& session,
                                                             const std::string& characterId, UITextKeys& refusal);
  void DisconnectWithText(const std::string& userId, std::string_view textKey,
                          ConnectionId except = engine::NO_CONNECTION);

  std::unique_ptr<ClusterServer> cluster_;
  std::map<ConnectionId, std::shared_ptr<LobbySession>> sessions_;  // each from the first request on
  // Rate limit of new accounts per address: a whole school class begins together, and each pupil tries three names;
  // later a few follow.
  engine::KeyedRateLimiter<std::string> newAccounts_{{100, 1.0 / 120}};
  // Reads characters, which come from the database with all their items: those of all players at once would delay
  // logins for seconds.
  engine::FairQueue reading_{8};

  // ---- at a client: the server's key
  std::string PlaceOfKey() const;
  bool IsKnown(const std::string& key, bool isCertified);
  std::string newKey_;
};

}  // namespace Kalvora::MMO
