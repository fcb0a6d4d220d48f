// One line makes an App for a test; a test may have several. Its assets are written in the test itself, its clock moves
// only by Frames and Seconds, and its work takes no time: so it does the same however busy the machine is.
//
//   TestApp app({{"items/Sword", R"({ "class": "Item", "maxStack": 1 })"}});
//   app.Seconds(2);
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"

// A temporary folder, deleted with this object.
class TestFolder {
 public:
  TestFolder() : path(std::filesystem::temp_directory_path() / engine::Str("kalvora-test-", engine::SecureBits())) {
    std::filesystem::create_directories(path);
  }
  ~TestFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
  }
  TestFolder(const TestFolder&) = delete;
  const std::filesystem::path path;
};

using TestFiles = std::vector<std::pair<std::string, std::string>>;  // asset path, JSON

class TestApp : private TestFolder, public engine::App {
 public:
  explicit TestApp(const TestFiles& files = {}, engine::AppOptions options = {})
      : engine::App(WithFiles(std::move(options), TestFolder::path, files)) {}

  void Frame(double seconds = 1.0 / 60) { Step(seconds); }
  void Frames(int count, double seconds = 1.0 / 60) {
    while (count-- > 0) Step(seconds);
  }
  void Seconds(double seconds) { Frames(engine::RoundToInt(seconds * 60)); }

  std::optional<engine::SimulatedWork> work{std::in_place};  // reset: it takes as long as it does

 private:
  static engine::AppOptions WithFiles(engine::AppOptions options, const std::filesystem::path& folder,
                                      const TestFiles& files) {
    if (!files.empty() || options.assets == "assets") options.assets = folder;
    for (const auto& [path, json] : files) engine::ReplaceFile(folder / (path + ".json"), json);
    return options;
  }
};
