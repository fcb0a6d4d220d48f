/*
 * Shows a loading screen around a change of scene. The first instance to awake registers itself,
 * outlives the scenes and starts hidden. The load routine then shows it, passes it the loader's
 * progress once per frame and hides it again, whether or not the load succeeded.
 */
#include "ui/framework/UISceneLoading.h"

#include "engine/object/App.h"

namespace Kalvora {

static const engine::Register<UISceneLoading> registered;

void BaseSceneLoading::Describe(ClassBuilder<BaseSceneLoading>& screen) {
  screen.Fields<&BaseSceneLoading::rootObject, &BaseSceneLoading::uiTextProgress, &BaseSceneLoading::imageGage>();
}

UISceneLoading* UISceneLoading::Singleton() { return engine::Live<UISceneLoading>(); }

void UISceneLoading::Awake() {
  // A second screen destroys its own object here, before it can replace the registered one.
  if (engine::Live<UISceneLoading>()) return engine::Destroy(*gameObject);
  gameObject->SurviveSceneLoads();
  engine::Live<UISceneLoading>() = this;
  Show(false);
}

void BaseSceneLoading::Show(bool visible) {
  if (rootObject) rootObject->SetActive(visible);
}
void BaseSceneLoading::ShowProgress(float progress) {
  // The text gets a percentage and the gauge the plain fraction: 0.5 becomes "50%" and a fill of
  // 0.5.
  if (uiTextProgress) uiTextProgress->SetText(engine::FormatNumber(progress * 100, "N0") + "%");
  if (imageGage) imageGage->SetFill(progress);
}

engine::Task<> BaseSceneLoading::ShowCompletion() {
  constexpr int64_t COMPLETE_FOR_MS = 250;
  ShowProgress(1);
  co_await engine::Delay(COMPLETE_FOR_MS, engine::Clock::Real);
}

engine::Task<> UISceneLoading::LoadSceneRoutine(std::string sceneName) {
  engine::Scenes& scenes = engine::App::Current().scenes;
  if (scenes.Active().Name() == sceneName) co_return;
  Show(true);
  ShowProgress(0);
  // A frame passes with the screen at 0% before the load begins.
  co_await engine::NextFrame();
  const engine::Task<bool> load = scenes.Load(sceneName);
  while (!load.IsDone()) {
    ShowProgress(scenes.Progress());
    co_await engine::NextFrame();
  }
  // A failed load skips the 100% step.
  if (!load.Succeeded() || !load.Result()) co_return Show(false);
  co_await engine::NextFrame();
  co_await ShowCompletion();
  Show(false);
}

}  // namespace Kalvora
