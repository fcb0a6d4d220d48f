// For tests that open windows on all screens that people play on, in each language and full of long texts, and look for
// what doesn't fit.
#pragma once

#include <gmock/gmock.h>

#include <cstdlib>
#include <map>

#include "core/localisation/LanguageManager.h"
#include "engine/input/Input.h"
#include "tests/kit/Misfits.h"
#include "tests/kit/Picture.h"

struct PlayedScreen {
  const char* name;
  int32_t width, height;
  engine::Platform platform;
};
constexpr PlayedScreen PLAYED_SCREENS[] = {{"Small", 1280, 720, engine::Platform::Desktop},
                                           {"Large", 1920, 1080, engine::Platform::Desktop},
                                           {"Phone", 1920, 1080, engine::Platform::Mobile},
                                           {"LongPhone", 2340, 1080, engine::Platform::Mobile}};
constexpr const char* LANGUAGES[] = {"ENG", "DEU"};

inline const std::string WIDE_NAME = "WMWMWMWMWMWMWMWM",
                         LONG_TEXT =
                             "Whoever comes to the well of Willowmere on Friday evening brings bread, cheese and "
                             "friends.";
inline std::string WideName(int number) { return WIDE_NAME.substr(0, 14) + engine::Str(10 + number); }

// Reports each fault once, with the place where it was seen first. MISFITS=/tmp/folder saves a picture of each of these
// places, WINDOWS=/tmp/folder of every place.
class FoundMisfits {
 public:
  explicit FoundMisfits(const PlayedScreen& screen) : screen_(screen.name) {}
  void Look(engine::App& app, const std::string& window, const std::vector<const engine::GameObject*>& opened = {}) {
    const std::string place = engine::Str(screen_, ' ', Kalvora::LanguageManager::CurrentLanguageKey(), ' ', window);
    bool isNew = false;
    for (const std::string& misfit : Misfits(app, opened)) isNew |= found_.emplace(misfit, place).second;
    for (const char* folder : {std::getenv("WINDOWS"), isNew ? std::getenv("MISFITS") : nullptr})
      if (folder) Picture::Of(app).Save(engine::Str(folder, '/', place, ".png"));
  }
  std::string Lines() const {
    std::string all;
    for (const auto& [misfit, where] : found_) all += engine::Str(where, ": ", misfit, '\n');
    return all;
  }

 private:
  const char* screen_;
  std::map<std::string, std::string> found_;
};
