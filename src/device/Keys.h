// The player's keyboard: which KeyCode each key is.
//
// A key is known by what it types; one that types nothing the game has a name for, as a Cyrillic letter, by its place
// on an American keyboard. Letters that move axes (assets/Input.json) go by place on every keyboard, so that W, A, S
// and D lie together. What was bound to such a key moves to the one that has become free: on a French keyboard, where Z
// lies in the place of W, Z walks and W crawls.
#pragma once

#include <SDL2/SDL.h>

#include <array>
#include <string>
#include <unordered_map>

#include "engine/input/KeyCode.h"

namespace device {

class Keyboard {
 public:
  using Layout = SDL_Keycode (*)(SDL_Scancode);  // what the key in this place types
  explicit Keyboard(Layout layout = SDL_GetKeyFromScancode);

  // None for keys the game has no name for.
  engine::KeyCode KeyAt(SDL_Scancode place) const { return keys_[place]; }
  engine::KeyCode LetterAt(SDL_Scancode place) const { return letters_[place]; }
  std::unordered_map<engine::KeyCode, engine::KeyCode> Printed() const;  // see Input
  const std::unordered_map<engine::KeyCode, std::string>& Signs() const { return signs_; }

 private:
  std::array<engine::KeyCode, SDL_NUM_SCANCODES> letters_, keys_;
  std::unordered_map<engine::KeyCode, std::string> signs_;
};

}  // namespace device
