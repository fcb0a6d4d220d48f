#include "ui/framework/UISceneLoading.h"

#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;
using engine::CreateObject;

namespace {

struct Loading : TestApp {
  Loading() : TestApp({{"scenes/A", R"({ "objects": [] })"}, {"scenes/B", R"({ "objects": [] })"}}) {
    scenes.LoadNow("A");
    GameObject& object = CreateObject("Loading");
    object.SetActive(false);
    screen = &object.AddComponent<UISceneLoading>();
    screen->rootObject = &CreateObject("Screen", &object);
    screen->uiTextProgress = &CreateObject("Text", screen->rootObject).AddComponent<TextWrapper>();
    screen->imageGage = &CreateObject("Bar", screen->rootObject).AddComponent<engine::Image>();
    object.SetActive(true);
  }
  bool IsShown() const { return screen->rootObject->IsActive(); }
  Ref<UISceneLoading> screen;
};

}  // namespace

TEST(SceneLoading, CoversTheChangeOfScenes) {
  Loading app;
  EXPECT_FALSE(app.IsShown());
  EXPECT_TRUE(app.screen->LoadScene("A").IsDone()) << "it is open already";
  EXPECT_FALSE(app.IsShown());

  app.time.timeScale = 0;
  const engine::Task<> load = app.screen->LoadScene("B");
  EXPECT_TRUE(app.IsShown());
  EXPECT_EQ(app.screen->uiTextProgress->GetText(), "0%");
  while (app.scenes.Active().Name() != "B") app.Frame();
  EXPECT_TRUE(app.IsShown());
  app.Seconds(0.2);
  EXPECT_EQ(app.screen->uiTextProgress->GetText(), "100%");
  EXPECT_EQ(app.screen->imageGage->fill, 1);
  EXPECT_TRUE(app.IsShown()) << "so that players see that it was all";
  app.Seconds(0.15);
  EXPECT_FALSE(app.IsShown());
  EXPECT_TRUE(load.Succeeded());
}

TEST(SceneLoading, UncoversTheOldSceneWhenThereIsNoNewOne) {
  Loading app;
  engine::LogCapture log;
  const engine::Task<> load = app.screen->LoadScene("Nowhere");
  app.Frames(3);
  EXPECT_TRUE(load.IsDone());
  EXPECT_FALSE(app.IsShown());
  EXPECT_TRUE(log.Has("Nowhere"));
  EXPECT_EQ(app.scenes.Active().Name(), "A");
}

TEST(SceneLoading, TheFirstScreenStays) {
  Loading app;
  EXPECT_FALSE(CreateObject("Second").AddComponent<UISceneLoading>().IsAlive());
  EXPECT_EQ(UISceneLoading::Singleton(), app.screen);
}
