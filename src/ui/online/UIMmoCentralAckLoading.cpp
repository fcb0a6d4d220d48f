#include "ui/online/UIMmoCentralAckLoading.h"

#include "engine/object/App.h"
#include "engine/object/GameObject.h"
#include "online/lobby/CentralNetworkManager.h"
#include "online/lobby/MMOClientInstance.h"

namespace Kalvora::MMO {

static const engine::Register<UIMmoCentralAckLoading> registered;

void UIMmoCentralAckLoading::Describe(ClassBuilder<UIMmoCentralAckLoading>& indicator) {
  indicator.Fields<&UIMmoCentralAckLoading::rootObject>();
}
UIMmoCentralAckLoading* UIMmoCentralAckLoading::Singleton() { return engine::Live<UIMmoCentralAckLoading>(); }

void UIMmoCentralAckLoading::Awake() {
  if (Singleton()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<UIMmoCentralAckLoading>() = this;
  if (rootObject) rootObject->SetActive(false);
}

void UIMmoCentralAckLoading::Update() {
  constexpr float BETWEEN = 0.5f;  // seconds
  const auto now = static_cast<float>(engine::App::Current().time.unscaledTime);
  if (now - lastUpdateTime < BETWEEN) return;
  lastUpdateTime = now;
  const MMOClientInstance* online = MMOClientInstance::Singleton();
  if (rootObject)
    rootObject->SetActive(online && online->IsConnectedToCentralServer() &&
                          online->centralNetworkManager->client.PendingRequests() > 0);
}

}  // namespace Kalvora::MMO
