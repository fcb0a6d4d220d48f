// What is kept whole in one column of a database: a character, the items of a storage, a building.
//
// Such a blob lasts for years. It names its members, so that later versions can add and drop some; it holds what a
// piece of an item has, whatever designers make of the item.
#pragma once

#include "character/CharacterRecords.h"
#include "online/database/RowsReader.h"

namespace Kalvora::MMO {

// For PlayerCharacterData, BuildingSaveData, and lists (std::vector) of CharacterItemPtr, CharacterBuffPtr and
// CharacterCurrencyPtr. Any thread may call them.
template <class T>
Blob Pack(const T& value);

// Fills a new object. False, with the value in any state, for what is cut, damaged or something else.
template <class T>
[[nodiscard]] bool Unpack(const Blob& blob, T& value);

}  // namespace Kalvora::MMO
