// Persistence of a map server: saves the characters of its players, the buildings of its map and their content to the
// database. Each is saved in turn (SaveScheduler.h), about every two seconds, in one transaction with all that it has
// exchanged items with since then (SaveDependencies.h). SaveTransaction.h has the reason, and the format.
//
// The pattern for moving items or gold between a player and the shared state of all servers (storages, banks, guilds,
// mails):
//
//   if (!co_await persistence.Turn(player) || player->Gold() < amount) ...                waits for the player's turn
//   player->SetGold(player->Gold() - amount);                                        taken from the player first
//   const auto answer = co_await persistence.Ask(player, Types::RequestChangeGuildGold, {guildId, amount});
//   if (answer.code != AckCode::Success && player) player->SetGold(...);             refused: the player gets it back
//
//   co_await persistence.Ask(player, Types::RequestChangeGuildGold, {guildId, -amount},   what it gives is in the bag
//                       {.CharacterId = player->Id(), .Gold = amount});              when the answer is here
//
// Don't wait between the player's turn and the request. A request that takes nothing from a player needs no turn.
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
  void Begin(const std::string& mapName);  // resets everything. Without a name, buildings there aren't saved
  // Takes the map's lease, and loads its buildings with their content. False: another server has the lease.
  Task<bool> TakeMap(std::vector<BuildingSaveData>& buildings, std::vector<SavedStorage>& storages);
  bool HasMap() const { return !leasedMap_.empty(); }  // it has that lease
  void Add(BuildingEntity& building);                  // a new building, saved from now on

  // ---- characters come and go
  struct Loaded {
    PlayerCharacterPtr
        character;  // none: it doesn't exist, belongs to another account, or is leased by another map server
    std::vector<CharacterBuffPtr> summonBuffs;
    bool isTaken = false;  // by another map server
  };
  // Takes a character's lease, and loads it. Waits while the same one still stands here, or is leaving; for ever on a
  // server that ends.
  Task<Loaded> Take(std::string userId, std::string characterId);
  void Add(Player& player);                              // it stands in the world and is saved from now on
  Task<void> ReleaseCharacter(std::string characterId);  // for a character that was taken and never joined
  // Saves a character for the last time, and releases its lease. Until then it has to stay frozen in the world. True
  // when it was saved.
  Task<bool> Leave(Ref<Player> player);
  bool IsBusy(const std::string& characterId) const;  // a request of this character is still in flight

  // ---- what passes between two owners: characters ("character:ID") and buildings ("building:ID")
  void PassedOn(const std::string& owner, const std::string& otherOwner);
  // Mails the content of a destroyed building to its builder. False: this building isn't saved.
  bool SendToBuilder(const BuildingEntity& building, const std::vector<CharacterItemPtr>& items);

  // ---- requests that change shared state. Once sent, a request is retried until it has a response, however long the
  // database is unreachable. Meanwhile no new request begins, and those that wait for their turn are refused.
  bool IsReady() const;
  UITextKeys ErrorOrUnavailable(UITextKeys reason) const;  // that reason, or that the database is unavailable
  // Waits until no request is in flight for this player, or for anyone who has traded with the player since the last
  // save, and it is the player's turn. False: the player has left, has too many waiting requests, or the database can't
  // save.
  Task<bool> Turn(Ref<Player> player);
  // Sends a request, with what has to be saved with it; without a player, the request alone. It is executed once. A
  // refusal has a code other than Success, and the reason in the record.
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

  // Before the server ends: from then on nothing more is saved. Releases all leases, so that the next server needn't
  // wait until they run out. False: the database is unreachable.
  Task<bool> SaveAll();
  engine::Event<Player&> onTaken;  // another map server has this player's character: disconnect the player, unsaved
  engine::Event<> onMapTaken;      // another map server has the whole map

  static std::string OwnerOf(const Player& player);
  static std::string OwnerOf(const BaseGameEntity& entity);  // "loot:ID" for what lies on the ground

  static void Describe(ClassBuilder<MapPersistence>& persistence);
  void Awake() override;
  void Update() override;

 private:
  static constexpr std::string_view CHARACTER = "character:", BUILDING = "building:", LOOT = "loot:";
  static std::string OwnerOfCharacter(const std::string& id);
  static std::string OwnerOfBuilding(const std::string& id);

  struct Stored {                        // the saved state of an owner
    size_t number = 0;                   // a hash of it; 0: nothing
    std::vector<uint8_t> record, items;  // of a building
    bool hasSummonBuffs = true;          // as far as is known
  };
  struct Owner;
  using Turns = std::multimap<double, std::pair<const std::string, Owner>*>;  // by time
  // A character or a building that is saved here. Items on the ground aren't: they only link owners.
  struct Owner {
    Ref<Player> player;
    Ref<BuildingEntity> building;
    Stored stored;
    ReturnedItems forBuilder;       // the content of a destroyed building
    std::vector<int64_t> received;  // requests whose PendingGrant the character has received since it was last saved
    double nextSave = 0;            // on the unscaled clock
    double restsUntil = 0;          // at the longest
    Turns::iterator turn;           // its own in turns_
    bool wasRefused = false;        // its last request was refused, so it wasn't saved
    bool isGone = false;            // or leaving: a player who disconnects, a destroyed building
  };
  Owner& Remember(const std::string& owner);  // the one that is known, or a new one
  void Forget(const std::string& owner);

  bool IsConnected() const { return database && database->IsReady(); }
  enum class RetryPolicy : uint8_t { UntilItFails, Endless };
  Task<bool> WaitForTurn(Ref<Player> player, RetryPolicy policy);

  // ---- saved in turn
  static bool IsSaved(const std::string& key, const Owner& owner);
  static bool Rests(const Owner& owner);
  Task<void> Save(std::string owner);
  Task<void> SendHeartbeat();

  // ---- requests in flight (MapPersistence_Requests.cpp)
  struct Part {  // what a request saves of one owner
    Ref<Player> player;
    Stored stored;  // the owner's saved state afterwards
    std::vector<int64_t> received;
    bool isGone = false;
  };
  struct Sending {
    int64_t number = 0;
    uint64_t moment = 0;  // later deals aren't in it
    std::map<std::string, Part> parts;
    bool isEmpty = true;            // it has nothing that the database doesn't have
    std::vector<uint8_t> together;  // its save transaction, unchanged until it has a response
    SaveResult answer;
  };
  using SendingPtr = std::shared_ptr<Sending>;

  SendingPtr Write(const std::string& owner, SaveTransaction together);
  // Adds what has changed since the last save to the request.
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
  void MarkSaved(const Sending& sending);
  void Deliver(const Sending& sending);
  Owner* FindAgain(const std::string& key, const Part& part);  // none when it is gone, even if it has come again
  Task<void> Free(SendingPtr sending);
  void SendAwayTaken(const std::vector<std::string>& taken);
  void RestoreBuilding(const Owner& owner);

  std::map<std::string, Owner> owners_;
  Turns turns_;                    // all of them, at the time of their next save
  SaveDependencies dependencies_;  // between owners, and with what lies on the ground
  SaveScheduler scheduler_{dependencies_};
  std::string session_;
  std::string mapName_, leasedMap_;  // the map played here; the same once this server has its lease
  int64_t lastNumber_ = 0;
  std::set<int64_t> underWay_, failing_;  // requests in flight, and those of them that failed at the last try
  double nextHeartbeat_ = 0;
  bool isHeartbeatSent_ = false;
  bool hasEnded_ = true;
};

}  // namespace Kalvora::MMO
