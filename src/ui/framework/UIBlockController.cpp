#include "ui/framework/UIBlockController.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UIBlockController, UINeedsPointer> registered;

struct ControllerBlockers {
  std::unordered_set<GameObject*> enabled;
};
std::unordered_set<GameObject*>& UIBlockController::EnabledControllerBlockers() {
  return engine::App::Current().Shared<ControllerBlockers>().enabled;
}

struct OpenWindows {
  std::unordered_set<GameObject*> objects;
};
std::unordered_set<GameObject*>& UINeedsPointer::Open() { return engine::App::Current().Shared<OpenWindows>().objects; }

}  // namespace Kalvora
