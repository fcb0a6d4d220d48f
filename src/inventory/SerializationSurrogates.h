// How the game's records stand in save files, member by member. One list of members serves writing and reading, so a
// new member is one line; files of older versions lack it, so it is an Optional one.
#pragma once

#include <memory>
#include <string>

#include "core/Names.h"
#include "engine/data/SaveRecords.h"

namespace Kalvora {

// The members of one kind of record. Add-ons store more of a player's character with
// engine::Hook<SerializationSurrogate<PlayerCharacterData>>: "GetObjectData" and "SetObjectData" (character,
// SaveRecord).
template <class Record>
struct SerializationSurrogate {};

// For PlayerCharacterData, WorldSaveData, StorageSaveData, SummonBuffsSaveData and PeopleSaveData. All but characters
// may be turned into save records on any thread.
template <class Record>
std::shared_ptr<engine::SaveRecord> ToSaveRecord(const Record& object);
// Fills a new object; says why it can't, or nothing.
template <class Record>
std::string FromSaveRecord(const engine::SaveRecord& saved, Record& object);

// Files of early versions name types without their namespace.
class PlayerCharacterDataTypeBinder {
 public:
  // The full name of such a type; empty for any other, which is named as it stands.
  static std::string BindToType(std::string_view typeName);
};

}  // namespace Kalvora
