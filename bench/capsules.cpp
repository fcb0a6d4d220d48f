// 1,000 characters walk over a terrain with 400 obstacles, against one plain Bullet sweep for each of them in the same
// world.
#include "bench/BareWorld.h"
#include "bench/Bench.h"
#include "engine/object/App.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Physics.h"

using namespace engine;

namespace {

constexpr int CHARACTERS = 1000, OBSTACLES = 400, POINTS = 129;
constexpr float SIDE = 256, RADIUS = 0.4f, HEIGHT = 1.8f, STEP = 4.0f / 50;  // 4 m/s

const Benchmark capsules("capsules", [] {
  App app;
  auto& terrain = app.assets.Create<Terrain>("Hills");
  Random random(1);
  std::vector<float> heights;
  for (int i = 0; i < POINTS * POINTS; ++i)
    heights.push_back(0.5f + 0.5f * std::sin(static_cast<float>(i % POINTS) * 0.2f) *
                                 std::sin(static_cast<float>(i / POINTS) * 0.15f));
  terrain.SetHeights({SIDE, 12, SIDE}, heights);
  CreateObject("Ground").AddComponent<TerrainCollider>().SetTerrain(&terrain);

  BareWorld bare;
  for (float& height : heights) height *= 12;
  bare.AddTerrain(heights, POINTS, SIDE, 12);

  const auto place = [&] {
    const float x = random.Range(2.0f, SIDE - 2), z = random.Range(2.0f, SIDE - 2);
    return Vector3{x, terrain.HeightAt(x, z), z};
  };
  for (int i = 0; i < OBSTACLES; ++i) {
    GameObject& obstacle = CreateObject("Obstacle");
    obstacle.transform.SetPosition(place());
    obstacle.AddComponent<BoxCollider>().SetSize({3, 4, 3});
    bare.Add(std::make_unique<btBoxShape>(btVector3(1.5f, 2, 1.5f)), obstacle.transform.Position());
  }

  std::vector<CapsuleMover*> movers;
  std::vector<Vector3> ways;
  btCapsuleShape capsule(RADIUS, HEIGHT - 2 * RADIUS);
  for (int i = 0; i < CHARACTERS; ++i) {
    GameObject& character = CreateObject("Character");
    character.transform.SetPosition(place());
    auto& mover = character.AddComponent<CapsuleMover>();
    mover.SetSize(RADIUS, HEIGHT, {0, HEIGHT / 2, 0});
    movers.push_back(&mover);
    ways.push_back(Quaternion::Euler(0, random.Range(0.0f, 360.0f), 0) * Vector3{0, 0, STEP});
  }
  app.Step(0.02);

  // They turn round now and then, so that they stay on the terrain.
  int steps = 0;
  size_t grounded = 0;
  const auto walk = [&] {
    const float way = ++steps / 50 % 2 ? -1.0f : 1.0f;
    grounded = 0;
    for (size_t i = 0; i < movers.size(); ++i) {
      movers[i]->Move(ways[i] * way + Vector3{0, movers[i]->IsGrounded() ? 0 : -0.1f, 0});
      grounded += movers[i]->IsGrounded();
    }
  };
  for (int i = 0; i < 100; ++i) walk();
  for (const CapsuleMover* mover : movers)
    bare.Add(std::make_unique<btCapsuleShape>(RADIUS, HEIGHT - 2 * RADIUS),
             mover->transform->Position() + Vector3{0, HEIGHT / 2, 0});
  const auto sweep = [&] {
    for (size_t i = 0; i < movers.size(); ++i) {
      const Vector3 from = movers[i]->transform->Position() + Vector3{0, HEIGHT / 2 + 0.05f, 0};
      Keep(bare.Sweep(capsule, from, ways[i]));
    }
  };
  Pair times = Measure(walk, sweep);
  times.ours /= CHARACTERS;
  times.plain /= CHARACTERS;
  Report("capsules", times, "µs a character and step");
  if (grounded < CHARACTERS * 9 / 10) std::printf("capsules: only %zu stand on the ground!\n", grounded);
});

}  // namespace
