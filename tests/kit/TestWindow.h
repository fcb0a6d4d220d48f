// A window on the screen of a test, written as a layout file is. The game's stock parts are there.
//
//   TestWindow window(R"({ "name": "Ask", "template": "ui/Button", "text": "Okay" })");
//   window.hand.Click("Ask");
//   window.Get<Button>("Ask") ...
#pragma once

#include <string>

#include "engine/ui/Canvas.h"
#include "tests/kit/Hand.h"
#include "tests/kit/TestApp.h"

namespace detail {
// A folder with links to the game's own assets, and the test's layout beside them.
struct LayoutFolder {
  LayoutFolder(const std::string& widgets, bool hasWords) {
    const auto link = [this](const char* name) {
      std::filesystem::create_symlink(std::filesystem::absolute(KALVORA_SOURCE_DIR) / "assets" / name,
                                      folder.path / name);
    };
    for (const char* name : {"ui", "art", "data", "effects", "colors.json"}) link(name);
    if (hasWords) link("languages");
    engine::ReplaceFile(folder.path / "Layout.json", R"({ "Canvas": {}, "children": [)" + widgets + "] }");
  }
  TestFolder folder;
};
}  // namespace detail

class TestWindow : private detail::LayoutFolder, public TestApp {
 public:
  explicit TestWindow(const std::string& widgets, bool hasWords = false)  // with the texts for a LanguageManager
      : LayoutFolder(widgets, hasWords), TestApp({}, {.assets = folder.path}), hand(*this) {
    const engine::GameObject* layout = assets.Load<engine::GameObject>("Layout");
    if (!layout || assets.ProblemCount() > 0) throw std::runtime_error("the layout has mistakes");
    canvas = &engine::Instantiate(*layout, {.active = true});
    Frame();
  }
  template <class T>
  T& Get(const std::string& name) const {
    for (T* component : canvas->GetComponentsInChildren<T>(true))
      if (component->Name() == name) return *component;
    throw std::runtime_error("there is no " + name);
  }

  Hand hand;
  engine::GameObject* canvas = nullptr;
};
