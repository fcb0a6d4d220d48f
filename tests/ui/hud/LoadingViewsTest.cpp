// The loading screens: at the start of the game, and when a server sends the player to another place.
#include <gmock/gmock.h>

#include "core/AssetBundleManager.h"
#include "engine/base/Log.h"
#include "tests/kit/TestApp.h"
#include "ui/hud/UIAssetBundleLoading.h"
#include "ui/hud/UINetworkSceneLoading.h"

using namespace Kalvora;
using engine::CreateObject;

TEST(UIAssetBundleLoading, CountsTheBundlesOnceThereIsOne) {
  const TestFolder folder;
  for (const char* name : {"items", "maps", "people"})
    engine::ReplaceFile(folder.path / "source" / name / name / "Thing.json", R"({ "class": "JunkItem" })");
  engine::ReplaceFile(folder.path / "source/maps/scenes/init.json", R"({ "objects": [] })");
  engine::WriteBundles(folder.path / "source", folder.path / "StandaloneLinux64");
  const TestFolder data;
  TestApp app({}, {.data = data.path});
  auto& manager = CreateObject("Bundles").AddComponent<AssetBundleManager>();
  manager.localFolderPath = folder.path;
  GameObject& object = CreateObject("View");
  object.SurviveSceneLoads();
  auto& view = object.AddComponent<UIAssetBundleLoading>();
  view.totalRootObject = &CreateObject("Total", &object);
  view.totalRootObject->SetActive(false);
  view.textLoadedAssetBundlesCount = &CreateObject("Count", &object).AddComponent<engine::Text>();
  view.uiTextTotalProgress = &CreateObject("Progress", &object).AddComponent<engine::Text>();

  std::vector<std::string> seen;
  for (int i = 0; i < 30; ++i) {
    app.Frame();
    if (!view.totalRootObject->IsActive()) continue;
    const std::string now = view.textLoadedAssetBundlesCount->GetText() + " " + view.uiTextTotalProgress->GetText();
    if (seen.empty() || seen.back() != now) seen.push_back(now);
  }
  EXPECT_THAT(seen, testing::Contains("1/3 33.33%"));
  EXPECT_FALSE(view.totalRootObject->IsActive()) << "all are there";
  EXPECT_EQ(view.textLoadedAssetBundlesCount->GetText(), "");
}

TEST(UIAssetBundleErrorHandler, PassesFailuresOnToTheLayout) {
  const engine::LogCapture log;
  TestApp app;
  auto& manager = CreateObject("Bundles").AddComponent<AssetBundleManager>();
  manager.localFolderPath = "nowhere";
  manager.loadAssetBundleOnStart = false;
  auto& handler = CreateObject("Handler").AddComponent<UIAssetBundleErrorHandler>();
  int failures = 0;
  handler.onManifestLoadedFail.Add(nullptr, [&] { ++failures; });
  app.Frame();
  manager.LoadAssetBundle();
  app.Frames(5);
  EXPECT_EQ(failures, 1);
}

TEST(UINetworkSceneLoading, StaysForAMomentAndForTheNextLoad) {
  TestApp app;
  GameObject& object = CreateObject("Loading");
  object.SetActive(false);
  auto& screen = object.AddComponent<UINetworkSceneLoading>();
  screen.rootObject = &CreateObject("Screen", &object);
  screen.uiTextProgress = &CreateObject("Text", screen.rootObject).AddComponent<TextWrapper>();
  object.SetActive(true);
  const auto isShown = [&] { return screen.rootObject->IsActive(); };
  EXPECT_FALSE(isShown());

  screen.OnLoadSceneStart("Willowmere", true, 0);
  EXPECT_TRUE(isShown());
  screen.OnLoadSceneProgress("Willowmere", true, 0.5f);
  EXPECT_EQ(screen.uiTextProgress->GetText(), "50%");
  screen.OnLoadSceneFinish("Willowmere", true, 1);
  app.Seconds(0.2);
  EXPECT_TRUE(isShown());
  screen.OnLoadSceneStart("Neverfell", true, 0);  // the end of the first load must not hide it now
  app.Seconds(0.3);
  EXPECT_TRUE(isShown());
  screen.OnLoadSceneFinish("Neverfell", true, 1);
  app.Seconds(0.3);
  EXPECT_FALSE(isShown());
  EXPECT_FALSE(CreateObject("Second").AddComponent<UINetworkSceneLoading>().IsAlive());
}
