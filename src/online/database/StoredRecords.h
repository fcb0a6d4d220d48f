// Serialisation of what is stored as a blob in one column: a character, the items of a storage, a building.
//
// Such a blob is read by later versions, too. It names its members, so that they can add and drop some.
#pragma once

#include "character/CharacterRecords.h"
#include "online/database/RowsReader.h"

namespace Kalvora::MMO {

// For PlayerCharacterData, BuildingSaveData, and lists (std::vector) of CharacterItemPtr, CharacterBuffPtr and
// CharacterCurrencyPtr. Any thread may call them.
template <class T>
Blob Pack(const T& value);

// Fills a new object. False, with the value in any state, for truncated, damaged or other data.
template <class T>
[[nodiscard]] bool Unpack(const Blob& blob, T& value);

}  // namespace Kalvora::MMO
