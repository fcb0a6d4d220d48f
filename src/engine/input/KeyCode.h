// Every key and mouse button. Files name them: "keyCode": "Space". The numbers are stored in the player's settings, so they
// never change; new ones go to the end of their group.
#pragma once

#include <cstdint>

namespace engine {

enum class KeyCode : int32_t {
  None = 0,
  // Named by what a common keyboard shows; where a letter sits elsewhere, the letter counts, not the place.
  A = 1, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Alpha0 = 30, Alpha1, Alpha2, Alpha3, Alpha4, Alpha5, Alpha6, Alpha7, Alpha8, Alpha9,
  Keypad0 = 40, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
  KeypadPeriod = 50, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter, KeypadEquals,
  F1 = 60, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, F13, F14, F15,
  UpArrow = 80, DownArrow, LeftArrow, RightArrow, Insert, Delete, Home, End, PageUp, PageDown,
  Space = 100, Return, Escape, Tab, Backspace, Print, ScrollLock, Pause, CapsLock, NumLock, Menu,
  LeftShift = 120, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, LeftMeta, RightMeta,
  Minus = 140, Equals, LeftBracket, RightBracket, Backslash, Semicolon, Quote, BackQuote, Comma, Period, Slash,
  Mouse0 = 160, Mouse1, Mouse2, Mouse3, Mouse4, Mouse5, Mouse6,  // left, right, middle, further ones
  Count
};

}  // namespace engine
