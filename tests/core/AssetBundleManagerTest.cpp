#include "core/AssetBundleManager.h"

#include "engine/base/Log.h"
#include "gamedata/EquipmentItems.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;

// Three bundles in a folder, made by the packing tool.
struct Bundles : testing::Test {
  Bundles() {
    const auto source = folder.path / "source";
    engine::ReplaceFile(source / "items/items/Axe.json", R"({ "class": "JunkItem" })");
    engine::ReplaceFile(source / "items/dependencies.json", R"(["maps"])");
    engine::ReplaceFile(source / "maps/scenes/init.json", R"({ "objects": [] })");
    engine::WriteBundles(source, bundles);
  }
  AssetBundleManager& Manager() {
    auto& manager = engine::CreateObject("Bundles").AddComponent<AssetBundleManager>();
    manager.localFolderPath = folder.path;
    manager.onManifestLoadedFail.Add(&manager, [this] { ++failed; });
    manager.onAssetBundlesLoadedFail.Add(&manager, [this] { ++failed; });
    manager.onAssetBundlesLoaded.Add(&manager, [this] { ++loaded; });
    return manager;
  }
  TestFolder folder;
  const std::filesystem::path bundles = folder.path / "StandaloneLinux64";  // for servers, which have no screen
  TestApp app{{}, {.data = folder.path / "data"}};
  int failed = 0, loaded = 0;
};
using LoadState = AssetBundleManager::LoadState;

TEST_F(Bundles, AreLoadedBeforeTheFirstScene) {
  AssetBundleManager& manager = Manager();
  app.Frames(20);
  EXPECT_EQ(manager.CurrentLoadState(), LoadState::Done);
  EXPECT_EQ(app.scenes.Active().Name(), "init");
  EXPECT_TRUE(app.assets.Load<JunkItem>("items/Axe"));
  EXPECT_EQ(manager.Dependencies().begin()->first, "maps");  // dependencies come first
  EXPECT_EQ(loaded, 2);
  EXPECT_EQ(manager.TotalLoadProgress(), 1);
}

TEST_F(Bundles, CanBeTriedAgainAfterAFailure) {
  const std::string items = engine::ReadFile(bundles / "items").value();
  engine::ReplaceFile(bundles / "items", "cut");
  const engine::LogCapture log;
  AssetBundleManager& manager = Manager();
  app.Frames(20);
  EXPECT_EQ(manager.CurrentLoadState(), LoadState::None);
  EXPECT_EQ(failed, 1);
  EXPECT_TRUE(log.Has("Load dependency: items from "));
  EXPECT_EQ(manager.TotalLoadProgress(), 0.5f);

  engine::ReplaceFile(bundles / "items", items);
  manager.LoadAssetBundle();
  app.Frames(20);
  EXPECT_EQ(manager.CurrentLoadState(), LoadState::Done);
  EXPECT_EQ(manager.TotalLoadProgress(), 1);
}

TEST_F(Bundles, AMissingManifestIsReported) {
  const engine::LogCapture log;
  AssetBundleManager& manager = Manager();
  manager.localFolderPath = "nowhere";
  app.Frames(5);
  EXPECT_EQ(failed, 1);
  EXPECT_EQ(manager.CurrentLoadState(), LoadState::None);
  EXPECT_TRUE(log.Has("Load manifest from "));
}
