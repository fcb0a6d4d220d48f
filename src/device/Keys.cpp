#include "device/Keys.h"

namespace device {

using engine::KeyCode;

static KeyCode Next(KeyCode first, int steps) { return static_cast<KeyCode>(static_cast<int>(first) + steps); }

static KeyCode ByLetter(SDL_Keycode key) {
  if (key >= SDLK_a && key <= SDLK_z) return Next(KeyCode::A, key - SDLK_a);
  if (key >= SDLK_0 && key <= SDLK_9) return Next(KeyCode::Alpha0, key - SDLK_0);
  if (key >= SDLK_KP_1 && key <= SDLK_KP_9) return Next(KeyCode::Keypad1, key - SDLK_KP_1);
  if (key >= SDLK_F1 && key <= SDLK_F12) return Next(KeyCode::F1, key - SDLK_F1);
  if (key >= SDLK_F13 && key <= SDLK_F15) return Next(KeyCode::F13, key - SDLK_F13);
  switch (key) {
    case SDLK_KP_0: return KeyCode::Keypad0;
    case SDLK_KP_PERIOD: return KeyCode::KeypadPeriod;
    case SDLK_KP_DIVIDE: return KeyCode::KeypadDivide;
    case SDLK_KP_MULTIPLY: return KeyCode::KeypadMultiply;
    case SDLK_KP_MINUS: return KeyCode::KeypadMinus;
    case SDLK_KP_PLUS: return KeyCode::KeypadPlus;
    case SDLK_KP_ENTER: return KeyCode::KeypadEnter;
    case SDLK_KP_EQUALS: return KeyCode::KeypadEquals;
    case SDLK_UP: return KeyCode::UpArrow;
    case SDLK_DOWN: return KeyCode::DownArrow;
    case SDLK_LEFT: return KeyCode::LeftArrow;
    case SDLK_RIGHT: return KeyCode::RightArrow;
    case SDLK_INSERT: return KeyCode::Insert;
    case SDLK_DELETE: return KeyCode::Delete;
    case SDLK_HOME: return KeyCode::Home;
    case SDLK_END: return KeyCode::End;
    case SDLK_PAGEUP: return KeyCode::PageUp;
    case SDLK_PAGEDOWN: return KeyCode::PageDown;
    case SDLK_SPACE: return KeyCode::Space;
    case SDLK_RETURN: return KeyCode::Return;
    case SDLK_ESCAPE: return KeyCode::Escape;
    case SDLK_TAB: return KeyCode::Tab;
    case SDLK_BACKSPACE: return KeyCode::Backspace;
    case SDLK_PRINTSCREEN: return KeyCode::Print;
    case SDLK_SCROLLLOCK: return KeyCode::ScrollLock;
    case SDLK_PAUSE: return KeyCode::Pause;
    case SDLK_CAPSLOCK: return KeyCode::CapsLock;
    case SDLK_NUMLOCKCLEAR: return KeyCode::NumLock;
    case SDLK_APPLICATION: case SDLK_MENU: return KeyCode::Menu;
    case SDLK_LSHIFT: return KeyCode::LeftShift;
    case SDLK_RSHIFT: return KeyCode::RightShift;
    case SDLK_LCTRL: return KeyCode::LeftControl;
    case SDLK_RCTRL: return KeyCode::RightControl;
    case SDLK_LALT: return KeyCode::LeftAlt;
    case SDLK_RALT: case SDLK_MODE: return KeyCode::RightAlt;
    case SDLK_LGUI: return KeyCode::LeftMeta;
    case SDLK_RGUI: return KeyCode::RightMeta;
    case SDLK_MINUS: return KeyCode::Minus;
    case SDLK_EQUALS: return KeyCode::Equals;
    case SDLK_LEFTBRACKET: return KeyCode::LeftBracket;
    case SDLK_RIGHTBRACKET: return KeyCode::RightBracket;
    case SDLK_BACKSLASH: return KeyCode::Backslash;
    case SDLK_SEMICOLON: return KeyCode::Semicolon;
    case SDLK_QUOTE: return KeyCode::Quote;
    case SDLK_BACKQUOTE: return KeyCode::BackQuote;
    case SDLK_COMMA: return KeyCode::Comma;
    case SDLK_PERIOD: return KeyCode::Period;
    case SDLK_SLASH: return KeyCode::Slash;
    default: return KeyCode::None;
  }
}

// Keys whose letter isn't known here (digits on some keyboards need Shift) go by their place.
static KeyCode ByPlace(SDL_Scancode place) {
  if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return Next(KeyCode::A, place - SDL_SCANCODE_A);
  if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9) return Next(KeyCode::Alpha1, place - SDL_SCANCODE_1);
  switch (place) {
    case SDL_SCANCODE_0: return KeyCode::Alpha0;
    case SDL_SCANCODE_MINUS: return KeyCode::Minus;
    case SDL_SCANCODE_EQUALS: return KeyCode::Equals;
    case SDL_SCANCODE_LEFTBRACKET: return KeyCode::LeftBracket;
    case SDL_SCANCODE_RIGHTBRACKET: return KeyCode::RightBracket;
    case SDL_SCANCODE_BACKSLASH: return KeyCode::Backslash;
    case SDL_SCANCODE_SEMICOLON: return KeyCode::Semicolon;
    case SDL_SCANCODE_APOSTROPHE: return KeyCode::Quote;
    case SDL_SCANCODE_GRAVE: return KeyCode::BackQuote;
    case SDL_SCANCODE_COMMA: return KeyCode::Comma;
    case SDL_SCANCODE_PERIOD: return KeyCode::Period;
    case SDL_SCANCODE_SLASH: return KeyCode::Slash;
    default: return KeyCode::None;
  }
}

KeyCode KeyOf(const SDL_Keysym& key) {
  const KeyCode known = ByLetter(key.sym);
  return known == KeyCode::None ? ByPlace(key.scancode) : known;
}

}  // namespace device
