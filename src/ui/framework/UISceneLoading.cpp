#include "ui/framework/UISceneLoading.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UISceneLoading> registered;

constexpr int64_t COMPLETE_FOR_MS = 250;  // so that players see that it was all

void UISceneLoading::Describe(ClassBuilder<UISceneLoading>& screen) {
  screen.Fields<&UISceneLoading::rootObject, &UISceneLoading::uiTextProgress, &UISceneLoading::imageGage>();
}

UISceneLoading* UISceneLoading::Singleton() { return engine::Live<UISceneLoading>(); }

void UISceneLoading::Awake() {
  if (engine::Live<UISceneLoading>()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<UISceneLoading>() = this;
  Show(false);
}

void UISceneLoading::Show(bool visible) {
  if (rootObject) rootObject->SetActive(visible);
}
void UISceneLoading::ShowProgress(float progress) {
  if (uiTextProgress) uiTextProgress->SetText(engine::FormatNumber(progress * 100, "N0") + "%");
  if (imageGage) imageGage->SetFill(progress);
}

engine::Task<> UISceneLoading::LoadSceneRoutine(std::string sceneName) {
  engine::Scenes& scenes = engine::App::Current().scenes;
  if (scenes.Active().Name() == sceneName) co_return;
  Show(true);
  ShowProgress(0);
  co_await engine::NextFrame();
  const engine::Task<bool> load = scenes.Load(sceneName);
  while (!load.IsDone()) {
    ShowProgress(scenes.Progress());
    co_await engine::NextFrame();
  }
  if (!load.Succeeded() || !load.Result()) co_return Show(false);
  co_await engine::NextFrame();
  ShowProgress(1);
  co_await engine::Delay(COMPLETE_FOR_MS, engine::Clock::Real);
  Show(false);
}

}  // namespace Kalvora
