// One transaction for several owners: what a map server has in its memory and wants kept. It travels behind the record
// of a request: the service does what is asked and keeps all of this, or neither. So nothing that passes from one owner
// to another is ever kept with both, or with none, whatever dies in between.
//
//   - What passes between two on one map is kept with both: the map server sends both characters together.
//   - What a character gives to a guild, a storage, a mail: the map server takes it out of the bag first, then asks
//     with the character as it is now. When the service refuses, it goes back into the bag.
//   - What a request gives to a character (Due) waits in the database under the request's number, until the character
//     is kept with it. A map server that loads the character before that finds it in the bag.
//
// A request that was not answered is sent again, word for word: by its number the service knows what it has done
// already, and answers the same. (Only a save is answered without the character: the map server has it.)
#pragma once

#include "online/database/DatabaseRecords.h"

namespace Kalvora::MMO {

// What a request gives to a character. Where only the service knows what that is, it fills in the rest:
//   - UpdateClaimMailItemsState  the mail's gold, items and currencies; its cash goes to the account at once
//   - MoveItemToStorage,         their Inventory holds only what has been taken out of the bag for this, and their
//     MoveItemFromStorage        inventory index and amount speak of that list. All in it after the move is given.
// Whether the character can carry it, the service looks up in the one that is sent with the request (Characters).
struct PendingGrant {
  std::string CharacterId;  // none: the request gives nothing
  int32_t Gold = 0;
  std::vector<CharacterItemPtr> Items;
  std::vector<CharacterCurrencyPtr> Currencies;
  auto WireFields() { return std::tie(CharacterId, Gold, Items, Currencies); }
};

void PutInto(IPlayerCharacterData& character, const PendingGrant& due);  // into the bag, whether or not there is room

struct KeptSummonBuffs {
  std::string CharacterId;
  std::vector<CharacterBuffPtr> SummonBuffs;
  auto WireFields() { return std::tie(CharacterId, SummonBuffs); }
};

// What is in a building.
struct KeptStorage {
  std::string BuildingId;
  std::vector<CharacterItemPtr> Items;
  auto WireFields() { return std::tie(BuildingId, Items); }
};

// What was in a building that is gone. Letters bring it to the building's creator.
struct KeptForOwner {
  std::string CharacterId, BuildingTitle;
  std::vector<CharacterItemPtr> Items;
  auto WireFields() { return std::tie(CharacterId, BuildingTitle, Items); }
};

struct SaveTransaction {
  std::string Session;        // this map server, from its start to its end; no other program can know it
  int64_t Number = 0;         // of the request: 1, 2, 3 ...
  int64_t AnsweredBelow = 0;  // whatever had a lower number has been answered; the service may forget how

  // Only one map server at a time keeps a character, and a map with its buildings: the one that took it last. Another
  // one can take it when it was left, or when its server has been silent for TAKEN_SECONDS.
  std::vector<std::string> Takes, Leaves;  // characters
  std::string TakesMap;

  std::vector<PlayerCharacterPtr> Characters;
  std::vector<KeptSummonBuffs> SummonBuffs;
  std::string MapName;  // of the buildings
  std::vector<BuildingSaveData> Buildings;
  std::vector<std::string> GoneBuildings;  // with what was in them
  std::vector<KeptStorage> Storages;
  std::vector<KeptForOwner> ForOwners;

  PendingGrant Gives;
  std::vector<int64_t> Received;  // numbers of earlier requests whose Due is in these characters now

  bool OnlySaves() const {  // characters as they are now
    return Takes.empty() && Leaves.empty() && TakesMap.empty() && Buildings.empty() && GoneBuildings.empty() &&
           Storages.empty() && ForOwners.empty() && Gives.CharacterId.empty() && Received.empty();
  }
  bool ChangesNothing() const {  // it only says that the map server lives
    return OnlySaves() && Characters.empty() && SummonBuffs.empty();
  }

  auto WireFields() {
    return WireTie(Session, Packed(Number), Packed(AnsweredBelow), Takes, Leaves, TakesMap, Characters, SummonBuffs,
                   MapName, Buildings, GoneBuildings, Storages, ForOwners, Gives, Received);
  }
};
inline constexpr int TAKEN_SECONDS = 5;

// Behind each answer to such a request.
struct SaveResult {
  enum class Result : uint8_t {
    Kept,
    Refused,  // by the request's own rule; the answer says why. Nothing has changed
    Taken,    // by another map server: what those characters (or the map) are in this one's memory counts no more
    NotNow,   // the database can't: ask again
  };
  Result result = Result::NotNow;
  std::vector<std::string> taken;  // "character:ID", "map:NAME"
  PendingGrant given;              // all that the request has given
  auto WireFields() { return std::tie(result, taken, given); }
};

}  // namespace Kalvora::MMO
