// The network manager of the game without servers: alone, or with friends on a local network, one player's program
// being the host. A guest's program brings its whole character along, with the buffs of its creatures and what it has
// stored, and keeps them itself; the host keeps the world and its guilds. Both save every two seconds, and
// before anything ends.
#pragma once

#include <map>
#include <set>

#include "engine/net/LanDiscovery.h"
#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

struct ProveCharacterMessage;

// LAN discovery: a host's description of its game.
struct DiscoveryData {
  std::string id, characterName;  // its player's character
  int16_t level = 0;
  std::string Write() const;                           // as JSON
  static DiscoveryData Read(const std::string& text);  // without an id when it is none
};

class DadEzuNetworkManager : public Described<DadEzuNetworkManager, BaseGameNetworkManager> {
 public:
  enum class GameStartType : int32_t { Client, Host, SinglePlayer };
  enum class EnableGmCommandType : int32_t { Everyone, HostOnly };
  static void Describe(ClassBuilder<DadEzuNetworkManager>& manager);
  DadEzuNetworkManager();
  ~DadEzuNetworkManager() override;
  static DadEzuNetworkManager* Singleton();  // none in a game with servers

  // ---- set by the designer, the home screen or the command line
  float autoSaveDuration = 2;  // seconds of the game's time
  GameStartType startType = GameStartType::Client;
  EnableGmCommandType enableGmCommands = EnableGmCommandType::Everyone;  // these may use the commands of game masters
  bool guestsLead = false;     // the host has no character: a guest that goes to another map takes all players along
  bool writeAddonLog = false;  // a line for each point at which add-ons may join in

  // The character that this program's player plays. Kept in step with the one in the world whenever that ends.
  std::shared_ptr<PlayerCharacterData> selectedCharacter;
  void StartGame();                // as startType says
  engine::LanDiscovery discovery;  // tells of this game, or looks for others

  bool IsLanGame() const override { return true; }
  using BaseGameNetworkManager::CanWarpCharacter;
  using BaseGameNetworkManager::WarpCharacter;
  // Guests go where the host goes, and nobody else takes them there, unless guestsLead.
  bool CanWarpCharacter(const BasePlayerCharacterEntity* character, const std::string& mapName) const override;
  void WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName, const Vector3& position,
                     bool overrideRotation, const Vector3& rotation) override;
  void WarpCharacterToInstance(BasePlayerCharacterEntity& character, const std::string& mapName,
                               const Vector3& position, bool overrideRotation, const Vector3& rotation) override {
    WarpCharacter(character, mapName, position, overrideRotation, rotation);
  }

  void KickOut(const BasePlayerCharacterEntity& character) override;  // and keeps it out for ten minutes

  void Save();  // all that this program has to keep

  // Puts beside a manager what such a game's server keeps, tells and answers, and what players' programs do with it.
  static void AddHandlers(GameObject& object);
  void Awake() override;
  void FixedUpdate() override;

 protected:
  void OnStartServer() override;
  void OnStopServer() override;
  void OnStartClient(engine::NetworkLink& started) override;
  bool TakesLeave() override;
  void OnClientStops() override;
  void OnStopHost() override;
  void RegisterMessages() override;
  void OnPeerConnected(engine::ConnectionId connection) override;
  void OnPeerDisconnected(engine::ConnectionId connection, const engine::DisconnectInfo& info) override;
  void SerializeEnterGameData(ByteWriter& writer) override;
  void HandleEnterGameResponse(const engine::ResponseHandlerData& data, engine::AckCode code,
                               const engine::EnterGameResponse& response) override;
  engine::Task<engine::AckCode> DeserializeEnterGameData(engine::ConnectionId connection,
                                                         engine::OwnedReader reader) override;
  void SerializeClientReadyData(ByteWriter& writer) override;
  engine::Task<bool> DeserializeClientReadyData(engine::ConnectionId connection, engine::OwnedReader reader) override;
  void OnLeavingScene() override;
  engine::Task<> PreSpawnEntities() override;
  void UpdateOnlineCharacter(BasePlayerCharacterEntity& character) override;

 private:
  // ---- guests come: DadEzuNetworkManager_Guests.cpp
  struct Guest {
    std::string characterId;    // which the guest has proved to be its own
    std::string lastGame = {};  // in which it has played last, if as a guest: a challenge
    std::string name = {};      // in this game; empty until the character has come
  };
  // A guest's character as it was here last. When its line was lost, its own program doesn't know what has happened to
  // it in the last seconds, and may have kept what it had given away.
  struct Lost {
    std::string game;      // the challenge of that connection
    std::string lastGame;  // the guest's before: its program may have ended before it saved anything in this one
    Joiner joiner;
  };
  void HandleProveCharacterAtClient(const engine::MessageHandlerData& data, const ProveCharacterMessage& message);
  void HandleLeaveAtServer(const engine::RequestHandlerData& data, const engine::EmptyMessage& asked,
                           const engine::RequestResult<engine::EmptyMessage>& result);
  void EndEarlierConnections(engine::ConnectionId connection, const std::string& characterId);
  // Why a character can't come in, as the key of a text; nothing when it can.
  const char* RejoinError(const std::string& characterId, const std::string& address) const;
  std::string JoinError(engine::ConnectionId connection, const PlayerCharacterData& character) const;
  void TurnAway(engine::ConnectionId connection, const std::string& textKey);
  void KeepLost(engine::ConnectionId connection);
  static void GoOn(Joiner& guest, const Joiner& lost);
  std::string NameBesideOthers(const IPlayerCharacterData& newcomer) const;
  void TellOthers(engine::ConnectionId connection, const std::string& what);  // all players but that one

  void LoadPeople();
  void SavePeople(const IPlayerCharacterData& host) const;
  bool StartHosting(bool offline);
  std::shared_ptr<PlayerCharacterData> AsTakenHome(const BasePlayerCharacterEntity& character) const;
  void RememberCharacter();  // in selectedCharacter, as it is in the world

  // ---- in the host's program
  OrderedMap<engine::ConnectionId, std::string> challenges_;  // which newcomers have to sign
  OrderedMap<engine::ConnectionId, Guest> guests_;            // which have entered, whether they play or still load
  OrderedMap<std::string, Lost> lost_;                        // by character
  std::set<std::string> hasPlayedHere_;                       // characters of guests, since this program began
  std::map<std::string, double> keptOutUntil_;  // characters and addresses of kicked guests, on the real clock
  // ---- in a guest's program
  std::string challenge_;                               // of the host that it is about to enter
  std::shared_ptr<const PlayerCharacterData> brought_;  // its character, as it came into this game
  CharacterItemList selectedCharacterStorageItems_;
  bool takesLeave_ = false;  // the host's, before its response

  double lastSaveTime_ = 0;
  bool wasDealing_ = false;
};

}  // namespace Kalvora
