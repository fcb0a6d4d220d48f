// A character of the world as it is to be kept, in a file or in a database.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora::PlayerCharacterDataExtension {

// With its creatures as they are now. It shares the character's other records: write it before anything goes on.
std::shared_ptr<PlayerCharacterData> AsItIsNow(const IPlayerCharacterData& character);
// The buffs on its creatures: "2_0" is the first one of the third creature.
std::vector<CharacterBuffPtr> SummonBuffsOf(const std::vector<CharacterSummonPtr>& summons);

}  // namespace Kalvora::PlayerCharacterDataExtension
