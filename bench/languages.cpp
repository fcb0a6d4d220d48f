// 5,000 translated texts in frames without a change of language, against comparing as many keys in a plain loop.
#include <string>
#include <vector>

#include "bench/Bench.h"
#include "core/localisation/LanguageManager.h"
#include "engine/object/App.h"
#include "ui/framework/localisation/TextSetters.h"

using namespace engine;
using namespace Kalvora;

namespace {

const Benchmark languages("languages", [] {
  App app;
  CreateObject("Languages").AddComponent<LanguageManager>();
  GameObject& texts = CreateObject("Texts");
  for (int i = 0; i < 5000; ++i) {
    GameObject& object = CreateObject("Text", &texts);
    object.AddComponent<TextWrapper>();
    object.AddComponent<TextSetterByLocaleKey>().textKey = "UI_LABEL_SETTINGS";
  }
  app.Step(0.016);

  const std::string current = LanguageManager::CurrentLanguageKey();
  const std::vector<std::string> written(5000, current);
  bool same = true;
  Report("languages",
         Measure([&] { app.Step(0); },
                 [&] {
                   for (const std::string& key : written) same &= key == current;
                   Keep(same);
                 }),
         "µs a frame");
});

}  // namespace
