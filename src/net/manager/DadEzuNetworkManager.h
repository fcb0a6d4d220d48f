// The network manager of the game without servers: alone, or with friends on a local network, one player's program
// being the host. Who joins brings his whole character along, with the buffs of his creatures and what he has stored,
// and keeps them himself; the host keeps the world, and knows who has been there. Both are saved every two seconds, and
// before anything ends.
#pragma once

#include <deque>
#include <map>

#include "engine/net/GuestChooser.h"
#include "engine/net/LanDiscovery.h"
#include "engine/net/Quota.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "net/manager/CharacterProof.h"
#include "net/manager/GuestBook.h"

namespace Kalvora {

// How a host describes itself to those who look for games.
struct DiscoveryData {
  std::string id, characterName;  // its player's character
  int16_t level = 0;
  // Where his machine is, signed for his character. All the rest anybody can say after him, and so lead his friends to
  // a machine of his own, which passes on to him what they say for as long as it likes.
  std::string addresses{}, publicKey{}, signature{};
  int64_t signedAt = 0;  // Unix seconds, by his clock: he may have moved since, and somebody else be there

  void Sign(std::string ownAddresses, const std::string& charactersSecret);
  bool IsSaidFrom(const std::string& address) const;   // by himself
  bool HasKeyOfId() const;                             // so nobody else can have it; not that of an old character
  std::string Write() const;                           // as JSON
  static DiscoveryData Read(const std::string& text);  // without an id when it is none
};

class DadEzuNetworkManager : public Described<DadEzuNetworkManager, BaseGameNetworkManager>,
                             public engine::IGuestChooser {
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
  EnableGmCommandType enableGmCommands = EnableGmCommandType::Everyone;  // who may command as a game master
  bool writeAddonLog = false;  // a line for each point at which add-ons may join in

  // The character that this program's player plays. Kept in step with the one in the world whenever that ends.
  std::shared_ptr<PlayerCharacterData> selectedCharacter;
  // Whose game a friend has chosen, by that host's character; nobody's: that of whoever answers at networkAddress.
  std::string hostId;
  void StartGame();                                          // by startType
  static bool HasBeenGuestOf(const std::string& hostId);     // with any character
  static std::string KnownKeyOf(const std::string& hostId);  // public; nothing before this player was his guest
  // When this host was last asked for there in vain: somebody else, or nobody, has answered, or there was no place. 0
  // for never, and less where he is to be looked for first.
  double AskedInVainAt(const std::string& address, const std::string& hostId) const;

  engine::LanDiscovery discovery;  // tells of this game, or looks for others; onHeard is for who looks

  bool IsLanGame() const override { return true; }
  using BaseGameNetworkManager::CanWarpCharacter;
  using BaseGameNetworkManager::WarpCharacter;
  // Everybody goes where the host goes, and nobody else takes them there.
  bool CanWarpCharacter(const BasePlayerCharacterEntity* character, const std::string& mapName) const override;
  void WarpCharacter(BasePlayerCharacterEntity& character, const std::string& mapName, const Vector3& position,
                     bool overrideRotation, const Vector3& rotation) override;
  void WarpCharacterToInstance(BasePlayerCharacterEntity& character, const std::string& mapName,
                               const Vector3& position, bool overrideRotation, const Vector3& rotation) override {
    WarpCharacter(character, mapName, position, overrideRotation, rotation);
  }

  void Save();  // all that this program has to keep

  bool IsAtHome(const std::string& characterId) const { return guestBook_.IsAtHome(characterId); }  // at this host's
  std::string QuestionTo(engine::ConnectionId connection) const;  // of this host, for a CharacterProof

  // Puts beside a manager what such a game's server keeps, tells and answers, and what players' programs do with it.
  static void AddHandlers(GameObject& object);
  void Awake() override;
  void FixedUpdate() override;

 protected:
  void OnStartServer() override;
  void OnStopServer() override;
  void OnStartClient(engine::NetworkLink& started) override;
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
  bool MakeRoomFor(engine::ConnectionId connection, engine::OwnedReader reader) override;
  void SerializeClientReadyData(ByteWriter& writer) override;
  engine::Task<bool> DeserializeClientReadyData(engine::ConnectionId connection, engine::OwnedReader reader) override;
  void OnLeavingScene() override;
  engine::Task<> PreSpawnEntities() override;

 private:
  bool MayPlay(const CharacterProof& guest) const;
  bool IsHis(engine::ConnectionId connection, const CharacterProof& proof) const;
  void AskNewcomers();
  bool IsWhoHeSays(const ProveCharacterMessage& host) const;
  void TurnAway(engine::ConnectionId connection, const std::string& textKey);
  // Why somebody can't come in, as the key of a text; nothing when he can.
  std::string WhyNotJoin(engine::ConnectionId connection, const PlayerCharacterData& character) const;
  void CallApart(PlayerCharacterData& newcomer);
  std::string NameBeside(const std::string& name) const;
  void CallDifferently(engine::ConnectionId connection);
  void EndEarlierConnection(engine::ConnectionId connection, const std::string& characterId);
  void HandleProveCharacterAtClient(const engine::MessageHandlerData& data, const ProveCharacterMessage& message);
  void LoadPeople();
  void SavePeople(const IPlayerCharacterData& host) const;
  bool StartHosting(bool offline);
  void DescribeGame();
  void RememberCharacter();  // in selectedCharacter, as it is in the world
  // What guests bring along and take home: DadEzuNetworkManager_Luggage.cpp.
  static void KeepUsable(std::vector<CharacterItemPtr>& items);
  static void KeepWhatCreaturesCanHave(std::vector<CharacterBuffPtr>& summonBuffs);
  static void KeepWhatOneCanHave(PlayerCharacterData& character);
  void KeepStored(std::vector<CharacterItemPtr> items);
  void KeepWhoItIs(PlayerCharacterData& changed) const;
  std::shared_ptr<PlayerCharacterData> AsTakenHome(const BasePlayerCharacterEntity& character) const;

  GuestBook guestBook_;
  std::deque<engine::ConnectionId> unasked_;  // who have just come
  engine::Quota questionsLeft_{16, 500};
  OrderedMap<engine::ConnectionId, std::string> questions_;            // secrets, half of which those who come are told
  OrderedMap<engine::ConnectionId, CharacterProof> guests_;            // who has proved whose character he brings
  std::map<std::pair<std::string, std::string>, double> askedInVain_;  // an address, a host, and when
  ProveCharacterMessage host_;                          // at a friend's: whose game it is, and what he asks
  std::string secret_;                                  // which he and this program's player share
  CharacterItemList selectedCharacterStorageItems_;     // of a player who isn't the host
  std::shared_ptr<const PlayerCharacterData> brought_;  // as it came into this game
  std::vector<CharacterItemPtr> broughtStorageItems_;   // the same
  double lastSaveTime_ = 0, lastMinute_ = 0;
  bool wasDealing_ = false;
};

}  // namespace Kalvora
