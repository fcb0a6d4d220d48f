// Views write the texts that they already show into 2,000 widgets, in every frame, against comparing the same texts in
// a plain loop.
#include <string>
#include <vector>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr int COUNT = 2000;

const Benchmark widgets("widgets", [] {
  App app;
  GameObject& canvas = CreateObject("Canvas");
  canvas.AddComponent<Canvas>();
  std::vector<Text*> texts;
  std::vector<std::string> written, shown;
  for (int i = 0; i < COUNT; ++i) {
    auto& text = CreateObject("Text", &canvas).AddComponent<Text>();
    text.Rectangle().SetSize({120, 24});
    text.transform->SetLocalPosition({static_cast<float>(i % 40 * 30 - 600), static_cast<float>(i / 40 * 14 - 350), 0});
    written.push_back("Iron sword " + std::to_string(i * 7919) + " / 1,000");
    shown.push_back(written.back());
    text.SetText(written.back());
    texts.push_back(&text);
  }
  app.Step(0.016);
  app.Step(0.016);

  bool same = true;
  Report("widgets",
         Measure(
             [&] {
               for (size_t i = 0; i < COUNT; ++i) texts[i]->SetText(written[i]);
               app.Step(0);
             },
             [&] {
               for (size_t i = 0; i < COUNT; ++i) same &= written[i] == shown[i];
               Keep(same);
             }),
         "µs a frame");

  // Draws all of them again because one has moved, against filling a buffer of the same size.
  auto& frame = app.Shared<InterfaceFrame>();
  std::vector<InterfaceVertex> buffer(frame.screen.vertices.size());
  float x = 0;
  Report("widgets drawn anew",
         Measure(
             [&] {
               texts[0]->transform->SetLocalPosition({x += 0.5f, 0, 0});
               app.Step(0);
             },
             [&] {
               for (size_t i = 0; i < buffer.size(); ++i) {
                 const auto at = static_cast<float>(i);
                 buffer[i] = {at, at + 1, 0, at + 2, at + 3, static_cast<uint32_t>(i)};
               }
               Keep(buffer.front());
             }),
         "µs a frame");
});

}  // namespace
