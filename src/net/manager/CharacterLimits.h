// Validation of characters from other programs: a guest's character comes from a client that may be modified, and
// returns home from a host that may be, too. Values are clamped to their range, and lists truncated to what a character
// can have. Whatever items the character owns it keeps, also those that this program doesn't know.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora {

void ClampCharacter(PlayerCharacterData& character);
void KeepUsable(std::vector<CharacterItemPtr>& items);  // in its storage
void KeepWhatCreaturesCanHave(std::vector<CharacterBuffPtr>& summonBuffs);

}  // namespace Kalvora
