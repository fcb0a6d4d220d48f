#include "presentation/control/InputManager.h"

#include "engine/object/App.h"

namespace Kalvora {

struct InputChoice {
  bool useMobileInputOnNonMobile = false;
};
bool& InputManager::UseMobileInputOnNonMobile() {
  return engine::App::Current().Shared<InputChoice>().useMobileInputOnNonMobile;
}

}  // namespace Kalvora
