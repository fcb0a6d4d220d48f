// This player's character, for the headers of views: GameInstance includes half the game.
#pragma once

#include "core/Names.h"

namespace Kalvora {

IPlayerCharacterData* PlayingCharacter();             // record or entity; none outside a game
BasePlayerCharacterEntity* PlayingCharacterEntity();  // once it stands in the world

// Whether another player is out of sight, or has walked or ridden away from what the two were about to do.
bool HasLeft(const BasePlayerCharacterEntity* other);

}  // namespace Kalvora
