// Keeps in the database what a map server has in its memory: the characters of its players, the buildings of its map
// and what is in them. Everybody is saved in turn, about every two seconds; who has dealt with somebody since then is
// saved together with him. KeptTogether.h tells why, and what the database service makes of it.
//
// Whatever moves things between a character and what all servers share (storages, banks, guilds, mails) does it so:
//
//   player->SetGold(player->Gold() - amount);                                        taken from him first
//   const auto answer = co_await keeper.Ask(player, Types::RequestChangeGuildGold, {guildId, amount});
//   if (answer.code != AckCode::Success && player) player->SetGold(...);             refused: he gets it back
//
//   co_await keeper.Ask(player, Types::RequestChangeGuildGold, {guildId, -amount},   what it gives him is in his bag
//                       {.CharacterId = player->Id(), .Gold = amount});              when the answer is here
#pragma once

#include "engine/object/Component.h"
#include "online/database/DatabaseNetworkManager.h"

namespace Kalvora::MMO {

class MapKeeper : public engine::Described<MapKeeper, engine::Component> {
 public:
  using Player = BasePlayerCharacterEntity;
  template <class T>
  using Task = engine::Task<T>;

  Ref<DatabaseNetworkManager> database;
  float autoSaveDuration = 2;  // seconds between two saves of a character

  // ---- the map
  void Begin(const std::string& mapName);  // forgets what was before
  Task<bool> TakeMap(std::vector<BuildingSaveData>& buildings, std::vector<KeptStorage>& storages);

  // ---- characters come and go
  struct Loaded {
    PlayerCharacterPtr character;  // none: it isn't his, or there is none, or another map server keeps it
    std::vector<CharacterBuffPtr> summonBuffs;
    bool isTaken = false;  // by another map server
  };
  Task<Loaded> Take(std::string userId, std::string characterId);
  void Add(Player& player);  // he stands in the world and is saved from now on
  // Saved for the last time, as he is now; then others may take him. True when the database has it.
  Task<bool> Leave(Ref<Player> player);
  bool IsBusy(const std::string& characterId) const;  // something of his is still under way

  // ---- what passes between two owners: characters ("character:ID") and buildings ("building:ID")
  void PassedOn(const std::string& owner, const std::string& otherOwner);

  // ---- everything that changes what is shared. The answer is certain: it waits as long as the database is away.
  template <class Asked, class Record>
  Task<engine::Answer<Record>> Ask(Ref<Player> player, engine::Request<Asked, Record> request,
                                   std::type_identity_t<Asked> asked, Due gives = {});

  Task<bool> SaveAll();            // before the server ends
  engine::Event<Player&> onTaken;  // by another map server: he has to go, unsaved
};

}  // namespace Kalvora::MMO
