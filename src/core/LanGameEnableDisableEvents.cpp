#include "core/LanGameEnableDisableEvents.h"

#include "net/manager/BaseGameNetworkManager.h"

namespace Kalvora {

static const engine::Register<LanGameEnableDisableEvents> registered;

void LanGameEnableDisableEvents::Describe(ClassBuilder<LanGameEnableDisableEvents>& events) {
  events.Fields<&LanGameEnableDisableEvents::onEnable, &LanGameEnableDisableEvents::onDisable>();
}

static bool IsLanGame() {
  const BaseGameNetworkManager* network = BaseGameNetworkManager::Singleton();
  return network && network->IsLanGame();
}
void LanGameEnableDisableEvents::OnEnable() {
  if (IsLanGame()) onEnable.Raise();
}
void LanGameEnableDisableEvents::OnDisable() {
  if (IsLanGame()) onDisable.Raise();
}

}  // namespace Kalvora
