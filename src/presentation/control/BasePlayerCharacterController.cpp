#include "presentation/control/BasePlayerCharacterController.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<BasePlayerCharacterController> registered;

namespace {
struct Current {
  Ref<BasePlayerCharacterController> controller;
};
}  // namespace

BasePlayerCharacterController* BasePlayerCharacterController::Singleton() {
  return engine::App::Current().Shared<Current>().controller;
}
void BasePlayerCharacterController::Awake() { engine::App::Current().Shared<Current>().controller = this; }
AimPosition BasePlayerCharacterController::UpdateBuildAimControls(const Vector2&, Ref<BuildingEntity>) { return {}; }
void BasePlayerCharacterController::FinishBuildAimControls(bool) {}

}  // namespace Kalvora
