// One atomic save for several owners: the state of characters and buildings that a map server has in memory. It follows
// the record of a request: the service does the request and saves all of this in one transaction, or neither. So an
// item that passes from one owner to another is never duplicated or lost, whatever crashes in between.
//
//   - What passes between two characters on one map is saved with both: the map server sends both characters together.
//   - What a character gives to a guild, a storage, a mail: the map server takes it out of the bag first, then asks
//     with the character as it is now. When the service refuses, it goes back into the bag.
//   - What a request gives to a character (Due) waits in the database under the request's number, until the character
//     is saved with it. A map server that loads the character before that finds it in the bag.
//
// Requests are idempotent: one without a response is sent again unchanged, and by its number the service knows what it
// has done already, and answers the same. (Only a save is answered without the character: the map server has it.)
#pragma once

#include "online/database/DatabaseRecords.h"

namespace Kalvora::MMO {

// What a request grants to a character. Where only the service knows what that is, it fills in the rest:
//   - UpdateClaimMailItemsState  the mail's gold, items and currencies; its cash goes to the account at once
//   - MoveItemToStorage,         their Inventory holds only what has been taken out of the bag for this, and their
//     MoveItemFromStorage        inventory index and amount speak of that list. All in it after the move is given.
// The service checks whether the character can carry it, in the state sent with the request (Characters).
struct PendingGrant {
  std::string CharacterId;  // none: the request grants nothing
  int32_t Gold = 0;
  std::vector<CharacterItemPtr> Items;
  std::vector<CharacterCurrencyPtr> Currencies;
  int32_t Slot = -1;  // of the bag: the first item goes there if it is free. Known to the map server only
  auto WireFields() { return std::tie(CharacterId, Gold, Items, Currencies); }
};

void PutInto(IPlayerCharacterData& character, const PendingGrant& due);  // into the bag, whether or not there is room

struct SavedSummonBuffs {
  std::string CharacterId;
  std::vector<CharacterBuffPtr> SummonBuffs;
  auto WireFields() { return std::tie(CharacterId, SummonBuffs); }
};

// What is in a building.
struct SavedStorage {
  std::string BuildingId;
  std::vector<CharacterItemPtr> Items;
  auto WireFields() { return std::tie(BuildingId, Items); }
};

// The content of a destroyed building. It is mailed to the building's creator.
struct ReturnedItems {
  std::string CharacterId, BuildingTitle;
  std::vector<CharacterItemPtr> Items;
  auto WireFields() { return std::tie(CharacterId, BuildingTitle, Items); }
};

struct SaveTransaction {
  std::string Session;        // this run of the map server; a secret that no other program knows
  int64_t Number = 0;         // of the request: 1, 2, 3 ...
  int64_t AnsweredBelow = 0;  // all lower numbers have been answered; the service may forget their responses

  // Leases: only one map server at a time may save a character, or a map with its buildings: the one that took it last.
  // Another one can take it when it was released, or when its server has sent no heartbeat for TAKEN_SECONDS.
  std::vector<std::string> Takes, Leaves;  // characters
  std::string TakesMap;
  bool LeavesAll = false;  // this run of the map server ends: all leases that it still has

  std::vector<PlayerCharacterPtr> Characters;
  std::vector<SavedSummonBuffs> SummonBuffs;
  std::string MapName;  // of the buildings
  std::vector<BuildingSaveData> Buildings;
  std::vector<std::string> GoneBuildings;  // with what was in them
  std::vector<SavedStorage> Storages;
  std::vector<ReturnedItems> ForOwners;

  PendingGrant Gives;
  std::vector<int64_t> Received;  // numbers of earlier requests whose Due is in these characters now

  bool OnlySaves() const {  // characters as they are now
    return Takes.empty() && Leaves.empty() && TakesMap.empty() && !LeavesAll && Buildings.empty() &&
           GoneBuildings.empty() && Storages.empty() && ForOwners.empty() && Gives.CharacterId.empty() &&
           Received.empty();
  }
  bool ChangesNothing() const {  // only a heartbeat of the map server
    return OnlySaves() && Characters.empty() && SummonBuffs.empty();
  }

  auto WireFields() {
    return WireTie(Session, Packed(Number), Packed(AnsweredBelow), Takes, Leaves, TakesMap, Characters, SummonBuffs,
                   MapName, Buildings, GoneBuildings, Storages, ForOwners, Gives, Received, LeavesAll);
  }
};
inline constexpr int TAKEN_SECONDS = 5;

// Follows each response to such a request.
struct SaveResult {
  enum class Result : uint8_t {
    Committed,
    Refused,  // by the request's own rule; the response has the reason. Nothing has changed
    Taken,    // by another map server: this one's state of those characters (or the map) is obsolete
    NotNow,   // the database can't save now: ask again
  };
  Result result = Result::NotNow;
  std::vector<std::string> taken;  // "character:ID", "map:NAME"
  PendingGrant given;              // all that the request has given
  auto WireFields() { return std::tie(result, taken, given); }
};

}  // namespace Kalvora::MMO
