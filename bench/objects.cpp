// 10,000 components that are updated in each frame, against virtual calls in a plain vector; and components without an
// update.
#include <memory>
#include <vector>

#include "bench/Bench.h"
#include "engine/object/App.h"

using namespace engine;

namespace {

class Mover : public Described<Mover, Component> {
 public:
  void Update() override { position += speed; }
  float position = 0, speed = 1;
};
class Still : public Described<Still, Component> {};

struct Plain {
  virtual ~Plain() = default;
  virtual void Update() = 0;
};
struct PlainMover : Plain {
  void Update() override { position += speed; }
  float position = 0, speed = 1;
};

constexpr int COUNT = 10'000;

const Benchmark objects("objects", [] {
  App app;
  for (int i = 0; i < COUNT; ++i) CreateObject("mover").AddComponent<Mover>();
  app.Step(0);
  std::vector<std::unique_ptr<Plain>> plain;
  for (int i = 0; i < COUNT; ++i) plain.push_back(std::make_unique<PlainMover>());
  Report("objects",
         Measure([&] { app.Step(0); },
                 [&] {
                   for (const auto& each : plain) each->Update();
                 }),
         "µs a frame");

  App quiet, empty;
  {
    const App::Use use(quiet);
    for (int i = 0; i < COUNT; ++i) CreateObject("still").AddComponent<Still>();
  }
  quiet.Step(0);
  empty.Step(0);
  Report("objects without an update", Measure([&] { quiet.Step(0); }, [&] { empty.Step(0); }), "µs a frame");
});

}  // namespace
