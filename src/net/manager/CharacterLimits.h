// What a character from another program may have, so that it can be played with. A guest's character comes from a
// program that its player may have changed; at home it comes back from the host's. Values that no game would make are
// brought into their range, and lists are cut to what a character can have. Whatever items the character owns it keeps,
// also those that this program doesn't know.
#pragma once

#include "character/CharacterData.h"

namespace Kalvora {

void ClampCharacter(PlayerCharacterData& character);
void KeepUsable(std::vector<CharacterItemPtr>& items);  // in its storage
void KeepWhatCreaturesCanHave(std::vector<CharacterBuffPtr>& summonBuffs);

}  // namespace Kalvora
