// What happens when a character uses an item, for every class of items that can be used so. Server only.
#pragma once

#include "core/Names.h"

namespace Kalvora::ItemUses {

// Takes one of the items at this place. False, with nothing taken, when the character may not use items now.
bool TakeOne(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& item);

// Its buff comes over the character.
void Drink(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& potion);
// Instead of the one that is out.
void CallPet(BaseCharacterEntity& character, int16_t itemIndex, const CharacterItem& pet);
// Takes nothing.
void Mount(BaseCharacterEntity& character, const CharacterItem& item, const Ref<VehicleEntity>& mount);

}  // namespace Kalvora::ItemUses
