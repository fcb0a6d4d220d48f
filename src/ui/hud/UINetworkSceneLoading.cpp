#include "ui/hud/UINetworkSceneLoading.h"

#include "engine/nav/NavMesh.h"
#include "engine/object/App.h"
#include "net/manager/BaseGameNetworkManager.h"
#include "ui/character/PlayingCharacter.h"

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
  completion_ = Finish();
}

static bool IsHeroExpected() {
  const BaseGameNetworkManager* game = BaseGameNetworkManager::Singleton();
  return game && game->IsClient() && !PlayingCharacterEntity();
}

// Waits for the player's hero: the camera comes with it, and until then the map is dark.
engine::Task<> UINetworkSceneLoading::Finish() {
  constexpr double PATIENCE = 5;  // seconds; then the player may see that something is wrong
  const engine::Time& time = engine::App::Current().time;
  const double end = time.realTime + PATIENCE;
  co_await ShowCompletion();
  while (IsHeroExpected() && time.realTime < end) co_await engine::NextFrame();
  // The first query builds the navigation mesh, which takes a tenth of a second: better behind the loading screen.
  Vector3 ground;
  engine::NavMesh::Current().FindNearest({}, 1, ground);
  Show(false);
}

}  // namespace Kalvora
