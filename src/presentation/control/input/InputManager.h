// What the player wants to do, by name: "Jump", "Activate", "Horizontal", "Mouse X". All game code asks here instead of
// reading keys, mouse or fingers.
//
//   if (InputManager::GetButtonDown("Jump")) ...
//
// On phones and tablets the answers are what the controls on the screen have written; elsewhere they come from the keys
// the player has bound to the name (InputSettingManager) and from assets/Input.json. An undefined name reads as
// released or 0.
#pragma once

#include "core/Names.h"

namespace Kalvora {

class InputManager {
 public:
  // The controls on the screen are in use. Whatever differs between fingers and a mouse asks this, each time anew.
  static bool IsMobileInput();
  // They are used although there is a keyboard: for trying them out. Off when the program starts.
  static bool& UseMobileInputOnNonMobile();

  // Raw: -1, 0 or 1 for keys and controls on the screen, what a mouse has moved; otherwise eased.
  static float GetAxis(std::string_view name, bool raw);
  static bool GetButton(std::string_view name);
  static bool GetButtonDown(std::string_view name);  // went down in this frame; on the screen, in the last one
  static bool GetButtonUp(std::string_view name);

  // The player has keys for this name.
  static bool HasInputSetting(std::string_view keyName);
  static Vector3 MousePosition();  // pixels from the lower left corner

  // ---- for the controls on the screen
  static void SetButtonDown(std::string_view name);
  static void SetButtonUp(std::string_view name);
  static void SetAxis(std::string_view name, float value);
  static void SetAxisPositive(std::string_view name) { SetAxis(name, 1); }
  static void SetAxisNegative(std::string_view name) { SetAxis(name, -1); }
  static void SetAxisZero(std::string_view name) { SetAxis(name, 0); }
};

}  // namespace Kalvora
