#include "engine/object/Bundle.h"

#include <gtest/gtest.h>

#include "tests/kit/IdleClock.h"
#include "tests/kit/TestApp.h"
#include "tests/kit/TinyServer.h"

using namespace engine;

TEST(BundleTest, PacksFetchesAndMounts) {
  TestFolder folder;
  ReplaceFile(folder.path / "source/maps/scenes/Cave.json", R"({ "objects": [ { "name": "Bat" } ] })");
  for (const char* name : {"Bat", "Owl"})
    ReplaceFile(folder.path / "source/maps/keys" / Str(name, ".json"), R"({ "class": "InputMap" })");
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
  ReplaceFile(app.assets.Folder() / "keys/Bat.json", R"({ "class": "InputMap" })");
  app.assets.Mount(maps->Get());
  ASSERT_TRUE(app.scenes.LoadNow("Cave"));
  EXPECT_TRUE(app.scenes.FindByName("Bat"));
  EXPECT_EQ(app.assets.LoadAll<Asset>("keys").size(), 2u) << "once, wherever it stands";

  EXPECT_EQ(fetch("maps", Md5("another version"))->Result(), DownloadResult::DataProcessingError);
  EXPECT_EQ(fetch("nothing", "")->Result(), DownloadResult::ConnectionError);
}

TEST(BundleTest, ComesOverTheWebOnceAndAgainWhenItsCopyIsSpoiled) {
  const std::string bytes("KVB1\1\0\0\0\1\0\0\0a\1\0\0\0x", 18);
  const TestFolder cache;
  TestApp app;
  auto server =
      std::make_unique<TinyServer>(std::map<std::string, std::string>{{"/maps", "HTTP/1.1 200 OK\r\n\r\n" + bytes}});
  const std::string address = server->root + "/maps";
  const auto fetch = [&] {
    const auto request = std::make_shared<BundleRequest>(address, Md5(bytes), cache.path);
    const Task<> run = BundleRequest::Run(request);
    IdleClock clock;
    while (!request->IsDone() && clock.Seconds() < 10) app.Frame(), clock.Sleep(0.001);
    return request->Result();
  };
  EXPECT_EQ(fetch(), DownloadResult::Success);
  const auto copies = ListFiles(cache.path, "");
  ASSERT_EQ(copies.size(), 1u);
  ReplaceFile(cache.path / copies[0], "spoiled");
  EXPECT_EQ(fetch(), DownloadResult::Success);
  server.reset();
  EXPECT_EQ(fetch(), DownloadResult::Success) << "it is kept";
  ReplaceFile(cache.path / copies[0], "spoiled");
  EXPECT_EQ(fetch(), DownloadResult::ConnectionError);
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
