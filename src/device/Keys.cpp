#include "device/Keys.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "engine/base/Utf8.h"
#include "engine/input/Input.h"

namespace device {

using engine::KeyCode;

namespace {

constexpr struct {
  SDL_Keycode key;
  KeyCode code;
} KEYS[] = {{SDLK_KP_0, KeyCode::Keypad0},
            {SDLK_KP_PERIOD, KeyCode::KeypadPeriod},
            {SDLK_KP_DIVIDE, KeyCode::KeypadDivide},
            {SDLK_KP_MULTIPLY, KeyCode::KeypadMultiply},
            {SDLK_KP_MINUS, KeyCode::KeypadMinus},
            {SDLK_KP_PLUS, KeyCode::KeypadPlus},
            {SDLK_KP_ENTER, KeyCode::KeypadEnter},
            {SDLK_KP_EQUALS, KeyCode::KeypadEquals},
            {SDLK_UP, KeyCode::UpArrow},
            {SDLK_DOWN, KeyCode::DownArrow},
            {SDLK_LEFT, KeyCode::LeftArrow},
            {SDLK_RIGHT, KeyCode::RightArrow},
            {SDLK_INSERT, KeyCode::Insert},
            {SDLK_DELETE, KeyCode::Delete},
            {SDLK_HOME, KeyCode::Home},
            {SDLK_END, KeyCode::End},
            {SDLK_PAGEUP, KeyCode::PageUp},
            {SDLK_PAGEDOWN, KeyCode::PageDown},
            {SDLK_SPACE, KeyCode::Space},
            {SDLK_RETURN, KeyCode::Return},
            {SDLK_ESCAPE, KeyCode::Escape},
            {SDLK_AC_BACK, KeyCode::Escape},
            {SDLK_TAB, KeyCode::Tab},
            {SDLK_BACKSPACE, KeyCode::Backspace},
            {SDLK_PRINTSCREEN, KeyCode::Print},
            {SDLK_SCROLLLOCK, KeyCode::ScrollLock},
            {SDLK_PAUSE, KeyCode::Pause},
            {SDLK_CAPSLOCK, KeyCode::CapsLock},
            {SDLK_NUMLOCKCLEAR, KeyCode::NumLock},
            {SDLK_APPLICATION, KeyCode::Menu},
            {SDLK_MENU, KeyCode::Menu},
            {SDLK_LSHIFT, KeyCode::LeftShift},
            {SDLK_RSHIFT, KeyCode::RightShift},
            {SDLK_LCTRL, KeyCode::LeftControl},
            {SDLK_RCTRL, KeyCode::RightControl},
            {SDLK_LALT, KeyCode::LeftAlt},
            {SDLK_RALT, KeyCode::RightAlt},
            {SDLK_MODE, KeyCode::RightAlt},
            {SDLK_LGUI, KeyCode::LeftMeta},
            {SDLK_RGUI, KeyCode::RightMeta},
            {SDLK_MINUS, KeyCode::Minus},
            {SDLK_EQUALS, KeyCode::Equals},
            {SDLK_LEFTBRACKET, KeyCode::LeftBracket},
            {SDLK_RIGHTBRACKET, KeyCode::RightBracket},
            {SDLK_BACKSLASH, KeyCode::Backslash},
            {SDLK_SEMICOLON, KeyCode::Semicolon},
            {SDLK_QUOTE, KeyCode::Quote},
            {SDLK_BACKQUOTE, KeyCode::BackQuote},
            {SDLK_COMMA, KeyCode::Comma},
            {SDLK_PERIOD, KeyCode::Period},
            {SDLK_SLASH, KeyCode::Slash}};

KeyCode Next(KeyCode first, int steps) { return static_cast<KeyCode>(static_cast<int>(first) + steps); }

KeyCode ByLetter(SDL_Keycode key) {
  if (key >= SDLK_a && key <= SDLK_z) return Next(KeyCode::A, key - SDLK_a);
  if (key >= SDLK_0 && key <= SDLK_9) return Next(KeyCode::Alpha0, key - SDLK_0);
  if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return Next(KeyCode::Keypad1, key - SDLK_KP_1);
  if (key >= SDLK_F1 && key <= SDLK_F12) return Next(KeyCode::F1, key - SDLK_F1);
  if (key >= SDLK_F13 && key <= SDLK_F15) return Next(KeyCode::F13, key - SDLK_F13);
  for (const auto& known : KEYS)
    if (known.key == key) return known.code;
  return KeyCode::None;
}

// On an American keyboard.
KeyCode ByPlace(SDL_Scancode place) {
  if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return Next(KeyCode::A, place - SDL_SCANCODE_A);
  constexpr SDL_Keycode DIGITS[] = {SDLK_1, SDLK_2, SDLK_3, SDLK_4, SDLK_5, SDLK_6, SDLK_7, SDLK_8, SDLK_9, SDLK_0};
  if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_0) return ByLetter(DIGITS[place - SDL_SCANCODE_1]);
  constexpr SDL_Keycode SIGNS[] = {SDLK_MINUS, SDLK_EQUALS, SDLK_LEFTBRACKET, SDLK_RIGHTBRACKET, SDLK_BACKSLASH};
  if (place >= SDL_SCANCODE_MINUS && place <= SDL_SCANCODE_BACKSLASH)
    return ByLetter(SIGNS[place - SDL_SCANCODE_MINUS]);
  constexpr SDL_Keycode FURTHER_SIGNS[] = {SDLK_SEMICOLON, SDLK_QUOTE,  SDLK_BACKQUOTE,
                                           SDLK_COMMA,     SDLK_PERIOD, SDLK_SLASH};
  if (place >= SDL_SCANCODE_SEMICOLON && place <= SDL_SCANCODE_SLASH)
    return ByLetter(FURTHER_SIGNS[place - SDL_SCANCODE_SEMICOLON]);
  return KeyCode::None;
}

}  // namespace

Keyboard::Keyboard(Layout layout) {
  for (size_t i = 0; i < letters_.size(); ++i) {
    const auto place = static_cast<SDL_Scancode>(i);
    const bool isDigit = place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_0;  // on some, only with Shift
    letters_[i] = isDigit ? KeyCode::None : ByLetter(layout(place));
    if (letters_[i] != KeyCode::None) continue;
    letters_[i] = ByPlace(place);
    const SDL_Keycode typed = layout(place);
    const bool isSign = place >= SDL_SCANCODE_MINUS && place <= SDL_SCANCODE_SLASH;  // letters have two alphabets
    if (isSign && typed > SDLK_SPACE && typed < SDLK_SCANCODE_MASK)
      engine::AppendUtf8(signs_[letters_[i]], static_cast<char32_t>(u_toupper(typed)));
  }
  for (size_t i = 0; i < letters_.size(); ++i)  // another key may type what this one does elsewhere
    signs_.erase(ByLetter(layout(static_cast<SDL_Scancode>(i))));
  keys_ = letters_;
  const engine::Input& input = engine::Input::Current();
  for (size_t place = SDL_SCANCODE_A; place <= SDL_SCANCODE_Z; ++place) {
    const KeyCode key = ByPlace(static_cast<SDL_Scancode>(place));
    if (keys_[place] == key || !input.MovesAxis(key)) continue;
    std::ranges::replace(keys_, key, keys_[place]);  // the key that types this letter makes up for the one taken
    keys_[place] = key;
  }
}

std::unordered_map<KeyCode, KeyCode> Keyboard::Printed() const {
  std::unordered_map<KeyCode, KeyCode> printed;
  for (size_t place = 0; place < keys_.size(); ++place)
    if (keys_[place] != letters_[place]) printed[keys_[place]] = letters_[place];
  return printed;
}

}  // namespace device
