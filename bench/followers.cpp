// 500 names that follow moving heads, against only computing and storing their places on the screen.
#include "bench/Bench.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/view/Camera.h"
#include "ui/framework/UIFollowWorldPosition.h"

using namespace engine;

static const Benchmark followers("followers", [] {
  App app;
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  GameObject& screen = CreateObject("Screen");
  screen.AddComponent<Canvas>();
  std::vector<Kalvora::UIFollowWorldPosition*> labels;
  std::vector<Transform*> plain;
  for (int i = 0; i < 500; ++i) {
    labels.push_back(&CreateObject("Label", &screen).AddComponent<Kalvora::UIFollowWorldPosition>());
    plain.push_back(&CreateObject("Plain", &screen).transform);
  }
  app.Step(1.0 / 60);
  float time = 0;
  const auto place = [&](size_t i) {
    return Vector3{std::sin(time + static_cast<float>(i)), static_cast<float>(i % 9), 20};
  };
  const auto ours = [&] {
    time += 0.01f;
    for (size_t i = 0; i < labels.size(); ++i) labels[i]->targetPosition = place(i);
    app.At(Stage::NetworkOut).Raise();
  };
  const auto written = [&] {
    time += 0.01f;
    for (size_t i = 0; i < plain.size(); ++i) plain[i]->SetPosition(camera.WorldToScreenPoint(place(i)).XY());
  };
  Report("followers", Measure(ours, written), "µs a frame");
});
