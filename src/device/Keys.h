// Which KeyCode a key of the keyboard is.
#pragma once

#include <SDL.h>

#include "engine/input/KeyCode.h"

namespace device {

// None for keys the game has no name for.
engine::KeyCode KeyOf(const SDL_Keysym& key);

}  // namespace device
