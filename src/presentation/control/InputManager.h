// What the player wants to do, by name. On phones and tablets the controls on the screen say it, elsewhere keyboard and
// mouse.
#pragma once

namespace Kalvora {

class InputManager {
 public:
  // The controls on the screen are used although there is a keyboard: for trying them out. Off when the program starts.
  static bool& UseMobileInputOnNonMobile();
};

}  // namespace Kalvora
