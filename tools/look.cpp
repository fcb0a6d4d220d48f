// Writes a picture of a window without a graphics card: kalvora_look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop
// [LANGUAGE]]]
#include <cstdlib>
#include <iostream>

#include "core/localisation/LanguageManager.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "tests/kit/Picture.h"

using namespace engine;

int main(int count, char** words) {
  if (count < 3) return std::cerr << "usage: tools/look LAYOUT FILE.png [WIDTH HEIGHT [phone|desktop [LANGUAGE]]]\n", 2;
  App app;
  Input& input = app.Shared<Input>();
  if (count > 4) input.Feed(WindowResized{std::atoi(words[3]), std::atoi(words[4])});
  if (count > 5 && std::string_view(words[5]) == "phone") input.platform = Platform::Mobile;
  if (count > 6) {
    CreateObject("Languages").AddComponent<Kalvora::LanguageManager>();
    Kalvora::LanguageManager::ChangeLanguage(words[6]);
  }
  app.Step(0.016);
  const GameObject* layout = app.assets.Load<GameObject>(words[1]);
  if (!layout) return 1;
  GameObject* parent = nullptr;
  if (!layout->GetComponent<Canvas>()) {
    parent = &CreateObject("Screen");
    parent->AddComponent<Canvas>();
  }
  Instantiate(*layout, {.parent = parent, .worldPose = false, .active = true});
  for (int i = 0; i < 3; ++i) app.Step(0.016);
  if (!Picture::Of(app).Save(words[2])) return std::cerr << words[2] << " can't be written\n", 1;
  return app.assets.ProblemCount() > 0 ? 1 : 0;
}
