#include "ui/framework/UIBlockController.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UIBlockController> registered;

struct ControllerBlockers {
  std::unordered_set<GameObject*> enabled;
};
std::unordered_set<GameObject*>& UIBlockController::EnabledControllerBlockers() {
  return engine::App::Current().Shared<ControllerBlockers>().enabled;
}

}  // namespace Kalvora
