#include "ui/hud/UINetworkSceneLoading.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UINetworkSceneLoading> registered;

void UINetworkSceneLoading::Describe(ClassBuilder<UINetworkSceneLoading>& screen) {
  screen.Methods<&UINetworkSceneLoading::OnLoadSceneStart, &UINetworkSceneLoading::OnLoadSceneProgress,
                 &UINetworkSceneLoading::OnLoadSceneFinish>();
}

UINetworkSceneLoading* UINetworkSceneLoading::Singleton() { return engine::Live<UINetworkSceneLoading>(); }

void UINetworkSceneLoading::Awake() {
  if (engine::Live<UINetworkSceneLoading>()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<UINetworkSceneLoading>() = this;
  Show(false);
}

void UINetworkSceneLoading::OnLoadSceneStart(const std::string& /*sceneName*/, bool /*isOnline*/, float /*progress*/) {
  completion_.Stop();  // of the load before
  Show(true);
  ShowProgress(0);
}
void UINetworkSceneLoading::OnLoadSceneProgress(const std::string& /*sceneName*/, bool /*isOnline*/, float progress) {
  ShowProgress(progress);
}
void UINetworkSceneLoading::OnLoadSceneFinish(const std::string& /*sceneName*/, bool /*isOnline*/, float /*progress*/) {
  completion_ = ShowCompletion();
}

}  // namespace Kalvora
