// Whom the player of this program plays, for the headers of views: GameInstance brings half the game along.
#pragma once

#include <functional>

#include "core/Names.h"

namespace Kalvora {

IPlayerCharacterData* PlayingCharacter();             // record or entity; none outside a game
BasePlayerCharacterEntity* PlayingCharacterEntity();  // once it stands in the world

// Runs it when all changes of this frame have come: before the player clicks on what isn't there any more, and before
// he sees it.
void AfterAllChanges(const engine::Object& view, std::function<void()> show);

}  // namespace Kalvora
