// What comes from somebody else's program may be overloaded with thousands of records, each of which counts, and costs
// time for as long as the character is played. Of what this game knows he has as many as one can have; of what only the
// other one knows a hundred are kept for him.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class PlayerCharacterData;

inline constexpr size_t MOST_THINGS = 6000;  // in a bag, or in a storage: all are saved again every two seconds

void KeepWhatOneCanHave(PlayerCharacterData& character);
void KeepWhatOneCanHave(RecordList<CharacterBuffPtr>& buffs);
// Empty places say where the things between them lie. Thousands would cost the host more time than all of these.
void KeepSomeRoom(std::vector<CharacterItemPtr>& items);
// Others may get it from him, and what they find later comes onto the same stack: no gift makes that useless for good.
void MakeUsable(CharacterItem& item);

}  // namespace Kalvora
