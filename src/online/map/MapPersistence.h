// Keeps in the database what a map server has in its memory: the characters of its players, the buildings of its map
// and what is in them. Each is saved in turn (SaveScheduler.h), about every two seconds, together with all who have
// dealt with it since then (SaveDependencies.h). SaveTransaction.h tells why, and what the database service makes of
// it.
//
// Whatever moves things between a player and what all servers share (storages, banks, guilds, mails) does it so:
//
//   if (!co_await keeper.Turn(player) || player->Gold() < amount) ...                waits for the player's turn
//   player->SetGold(player->Gold() - amount);                                        taken from the player first
//   const auto answer = co_await keeper.Ask(player, Types::RequestChangeGuildGold, {guildId, amount});
//   if (answer.code != AckCode::Success && player) player->SetGold(...);             refused: the player gets it back
//
//   co_await keeper.Ask(player, Types::RequestChangeGuildGold, {guildId, -amount},   what it gives is in the bag
//                       {.CharacterId = player->Id(), .Gold = amount});              when the answer is here
//
// Between the player's turn and the request nothing may wait. A request that takes nothing from a player needs no turn.
#pragma once

#include <map>
#include <set>

#include "engine/object/Component.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/map/SaveScheduler.h"

namespace Kalvora {
class BuildingEntity;
}

namespace Kalvora::MMO {

class MapPersistence : public engine::Described<MapPersistence, engine::Component> {
 public:
  using Player = BasePlayerCharacterEntity;
  template <class T>
  using Task = engine::Task<T>;

  Ref<DatabaseNetworkManager> database;
  float autoSaveDuration = 2;  // seconds between two saves of a character

  // ---- the map
  void Begin(const std::string& mapName);  // forgets what was before. Without a name, what is built there isn't kept
  // Takes over the map with its buildings and what is in them. False: another server keeps it.
  Task<bool> TakeMap(std::vector<BuildingSaveData>& buildings, std::vector<KeptStorage>& storages);
  void Add(BuildingEntity& building);  // it has just been made, and is saved from now on

  // ---- characters come and go
  struct Loaded {
    PlayerCharacterPtr character;  // none: there isn't one, another account has it, or another map server keeps it
    std::vector<CharacterBuffPtr> summonBuffs;
    bool isTaken = false;  // by another map server
  };
  // Takes a character out of the database. As long as the same one still stands here, or is leaving, that waits.
  Task<Loaded> Take(std::string userId, std::string characterId);
  void Add(Player& player);                              // it stands in the world and is saved from now on
  Task<void> ReleaseCharacter(std::string characterId);  // for a character that was taken and never came in
  // Saves a character for the last time; then other map servers may take it. Until then it has to stand there and do
  // nothing more. True when the database has it.
  Task<bool> Leave(Ref<Player> player);
  bool IsBusy(const std::string& characterId) const;  // something of this character's is still under way

  // ---- what passes between two owners: characters ("character:ID") and buildings ("building:ID")
  void PassedOn(const std::string& owner, const std::string& otherOwner);
  // Sends what was in a falling building to its builder, by letter. False: this building isn't kept.
  bool SendToBuilder(const BuildingEntity& building, const std::vector<CharacterItemPtr>& items);

  // ---- everything that changes what is shared. Once it is sent, its answer is certain, however long the database is
  // away. While that can't keep anything, nothing begins, and what still waits for its turn is refused.
  bool IsReady() const;
  UITextKeys ErrorOrUnavailable(UITextKeys reason) const;  // that reason, or that the database can't keep anything
  // Waits until no request is in flight for this player or for anybody who has traded with him since the last save, and
  // it is his turn. False: he has left, too many of his requests wait already, or the database can't save.
  Task<bool> Turn(Ref<Player> player);
  // Without a player, only the request itself is done, once. A refusal has a code other than Success; what the record
  // says of it stands in it.
  template <class Asked, class Record>
  Task<engine::Answer<Record>> Ask(Ref<Player> player, engine::Request<Asked, Record> request,
                                   std::type_identity_t<Asked> asked, PendingGrant gives = {}) {
    SaveTransaction together;
    together.Gives = std::move(gives);
    std::string owner;
    if (player) {
      owner = OwnerOf(*player);
      const bool hasTurn = co_await Turn(player);
      if (!hasTurn || hasEnded_) co_return engine::Answer<Record>{.code = engine::AckCode::Error};
    }
    co_return co_await Send(Write(owner, std::move(together)), request, std::move(asked));
  }

  Task<bool> SaveAll();            // before the server ends: from then on nothing more is saved
  engine::Event<Player&> onTaken;  // another map server has this player's character: he has to go, unsaved
  engine::Event<> onMapTaken;      // another map server has the whole map

  static std::string OwnerOf(const Player& player);
  static std::string OwnerOf(const BaseGameEntity& entity);  // "loot:ID" for what lies on the ground

  static void Describe(ClassBuilder<MapPersistence>& keeper);
  void Awake() override;
  void Update() override;

 private:
  static constexpr std::string_view CHARACTER = "character:", BUILDING = "building:", LOOT = "loot:";
  static std::string OwnerOfCharacter(const std::string& id);
  static std::string OwnerOfBuilding(const std::string& id);

  struct Stored {                        // what the database has of an owner
    size_t number = 0;                   // all of it, as one number; 0: nothing
    std::vector<uint8_t> record, items;  // of a building
    bool hasSummonBuffs = true;          // as far as is known
  };
  // A character or a building that is kept here. What lies on the ground isn't: it only passes things on.
  struct Owner {
    Ref<Player> player;
    Ref<BuildingEntity> building;
    Stored stored;
    KeptForOwner forBuilder;        // what was in a building that was taken down
    std::vector<int64_t> received;  // requests whose Due the character has got since it was last kept
    double nextSave = 0;            // on the unscaled clock
    bool wasRefused = false;        // its last request was refused, so it wasn't kept
    bool isGone = false;            // or going: a player who leaves, a building that was taken down
  };
  void Forget(const std::string& owner);

  bool IsConnected() const { return database && database->IsReady(); }
  enum class RetryPolicy : uint8_t { UntilItFails, Endless };
  Task<bool> WaitForTurn(Ref<Player> player, RetryPolicy patience);

  // ---- saved in turn
  static bool IsSaved(const std::string& key, const Owner& owner);
  Task<void> Save(std::string owner);
  Task<void> SayThatItLives();

  // ---- a request on its way (MapPersistence_Requests.cpp)
  struct Part {  // what a request keeps of one owner
    Ref<Player> player;
    Stored stored;  // what the database has of the owner afterwards
    std::vector<int64_t> received;
    bool isGone = false;
  };
  struct Sending {
    int64_t number = 0;
    uint64_t moment = 0;  // later deals aren't in it
    std::map<std::string, Part> parts;
    bool isEmpty = true;            // it has nothing that the database doesn't have
    std::vector<uint8_t> together;  // what is kept with it, the same until its answer is certain
    SaveResult answer;
  };
  using SendingPtr = std::shared_ptr<Sending>;

  SendingPtr Write(const std::string& owner, SaveTransaction together);
  // What has changed since it was kept goes into the request.
  static void WriteCharacter(const Owner& owner, Part& part, SaveTransaction& together);
  static void WriteBuilding(const Owner& owner, const std::string& id, Part& part, SaveTransaction& together);

  template <class Asked, class Record>
  Task<engine::Answer<Record>> Send(SendingPtr sending, engine::Request<Asked, Record> request, Asked asked) {
    engine::RequestOptions options;
    options.extra = [sending](ByteWriter& writer) { writer.WriteBytes(sending->together); };
    for (;;) {
      while (!IsConnected()) co_await engine::NextFrame();
      auto answer = co_await database->client.Ask(engine::SERVER_CONNECTION, request, asked, options);
      if (IsCertain(sending, answer.code, answer.data)) co_return answer;
      constexpr int64_t PAUSE_MS = 500;
      co_await engine::Delay(PAUSE_MS, engine::Clock::Unscaled);
    }
  }
  bool IsCertain(const SendingPtr& sending, engine::AckCode& code, const engine::ResponseHandlerData& data);
  void WasKept(const Sending& sending);
  void Deliver(const Sending& sending);
  Owner* FindAgain(const std::string& key, const Part& part);  // none when it is gone, even if it has come again
  Task<void> Free(SendingPtr sending);
  void SendAwayTaken(const std::vector<std::string>& taken);
  void RestoreBuilding(const Owner& owner);

  std::map<std::string, Owner> owners_;
  SaveDependencies deals_;  // between owners, and with what lies on the ground
  SaveScheduler turns_{deals_};
  std::string session_;
  std::string mapName_, keptMap_;  // the map played here; the same when its buildings are this server's
  int64_t lastNumber_ = 0;
  std::set<int64_t> underWay_, failing_;  // of these, the database couldn't keep some when they were asked for last
  double nextLook_ = 0;
  bool isSayingThatItLives_ = false;
  bool hasEnded_ = true;
};

}  // namespace Kalvora::MMO
