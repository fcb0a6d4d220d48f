#include "engine/object/Bundle.h"

#include <gtest/gtest.h>

#include "tests/kit/TestApp.h"

using namespace engine;

TEST(BundleTest, PacksFetchesAndMounts) {
  TestFolder folder;
  ReplaceFile(folder.path / "source/maps/scenes/Cave.json", R"({ "objects": [ { "name": "Bat" } ] })");
  ReplaceFile(folder.path / "source/maps/dependencies.json", R"(["core"])");
  ReplaceFile(folder.path / "source/core/readme.json", "{}");
  ASSERT_TRUE(WriteBundles(folder.path / "source", folder.path / "Linux"));

  TestApp app;
  const auto fetch = [&](const std::string& name, const std::string& version) {
    auto request =
        std::make_shared<BundleRequest>((folder.path / "Linux" / name).string(), version, folder.path / "cache");
    const Task<> run = BundleRequest::Run(request);
    for (int i = 0; i < 100 && !run.IsDone(); ++i) app.Frame();
    return request;
  };
  const auto manifest = BundleManifest::Read(*fetch("Linux", "")->Get());
  ASSERT_TRUE(manifest) << manifest.error();
  ASSERT_EQ(manifest->bundles.size(), 2u);
  EXPECT_EQ(manifest->bundles[1].name, "maps");
  EXPECT_EQ(manifest->bundles[1].dependencies, std::vector<std::string>{"core"});

  const auto maps = fetch("maps", manifest->bundles[1].version);
  ASSERT_EQ(maps->Result(), DownloadResult::Success) << maps->Error();
  app.assets.Mount(maps->Get());
  ASSERT_TRUE(app.scenes.LoadNow("Cave"));
  EXPECT_TRUE(app.scenes.FindByName("Bat"));

  EXPECT_EQ(fetch("maps", Md5("another version"))->Result(), DownloadResult::DataProcessingError);
  EXPECT_EQ(fetch("nothing", "")->Result(), DownloadResult::ConnectionError);
}

TEST(BundleTest, RefusesWhatIsCutOrReachesOutside) {
  const auto read = [](std::string_view text) {
    return Bundle::Read({reinterpret_cast<const uint8_t*>(text.data()), text.size()}).has_value();
  };
  const std::string whole("KVB1\1\0\0\0\1\0\0\0a\1\0\0\0x", 18);
  EXPECT_TRUE(read(whole));
  for (size_t cut = 0; cut < whole.size(); ++cut) EXPECT_FALSE(read(whole.substr(0, cut))) << cut;
  EXPECT_FALSE(read(std::string("KVB1\1\0\0\0\4\0\0\0../a\1\0\0\0x", 21)));
}
