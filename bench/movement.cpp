// A server's frame with 200 characters that walk over hills among obstacles, with all that this takes, against one
// plain Bullet sweep for each of them in the same world.
#include "bench/BareWorld.h"
#include "bench/Bench.h"
#include "engine/physics/Colliders3D.h"
#include "entities/movement/RigidBodyEntityMovement.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

constexpr int CHARACTERS = 200, OBSTACLES = 400, POINTS = 129;
constexpr float SIDE = 256, RADIUS = 0.4f, HEIGHT = 1.8f, SPEED = 4, FRAME = 1.0f / 60;

class Rambler : public Described<Rambler, BaseGameEntity> {
 public:
  bool CanMove() const override { return true; }
  float GetMoveSpeed() const override { return SPEED; }
};

const Benchmark movement("movement", [] {
  TestGame game;
  auto& terrain = game.Make<engine::Terrain>("Hills");
  engine::Random random(1);
  std::vector<float> heights;
  for (int i = 0; i < POINTS * POINTS; ++i)
    heights.push_back(0.5f + 0.5f * std::sin(static_cast<float>(i % POINTS) * 0.2f) *
                                 std::sin(static_cast<float>(i / POINTS) * 0.15f));
  terrain.SetHeights({SIDE, 12, SIDE}, heights);
  engine::CreateObject("Ground").AddComponent<engine::TerrainCollider>().SetTerrain(&terrain);
  BareWorld bare;
  for (float& height : heights) height *= 12;
  bare.AddTerrain(heights, POINTS, SIDE, 12);

  const auto place = [&] {
    const float x = random.Range(20.0f, SIDE - 20), z = random.Range(20.0f, SIDE - 20);
    return Vector3{x, terrain.HeightAt(x, z), z};
  };
  for (int i = 0; i < OBSTACLES; ++i) {
    GameObject& obstacle = engine::CreateObject("Obstacle");
    obstacle.transform.SetPosition(place());
    obstacle.AddComponent<engine::BoxCollider>().SetSize({3, 4, 3});
    bare.Add(std::make_unique<btBoxShape>(btVector3(1.5f, 2, 1.5f)), obstacle.transform.Position());
  }

  std::vector<BaseGameEntity*> ramblers;
  std::vector<Vector3> ways;
  for (int i = 0; i < CHARACTERS; ++i) {
    GameObject& object = engine::CreateObject("Rambler");
    object.SetActive(false);
    object.transform.SetPosition(place());
    auto& body = object.AddComponent<engine::CapsuleCollider>();
    body.SetRadius(RADIUS), body.SetHeight(HEIGHT), body.SetCenter({0, HEIGHT / 2, 0});
    object.AddComponent<RigidBodyEntityMovement>();
    auto& rambler = object.AddComponent<Rambler>();
    rambler.movementSecure = MovementSecure::ServerAuthoritative;
    object.SetActive(true);
    Host().Spawn(rambler.Identity());
    ramblers.push_back(&rambler);
    ways.push_back(Quaternion::Euler(0, random.Range(0.0f, 360.0f), 0) * Vector3{0, 0, 1});
  }

  // They turn round now and then, so that they stay on the terrain.
  int frames = 0;
  const auto walk = [&] {
    if (frames++ % 180 == 0)
      for (size_t i = 0; i < ramblers.size(); ++i)
        ramblers[i]->KeyMovement(ways[i] * (frames / 180 % 2 ? -1.0f : 1.0f), MovementState::Forward);
    game.Step(FRAME);
  };
  for (int i = 0; i < 100; ++i) walk();
  btCapsuleShape capsule(RADIUS, HEIGHT - 2 * RADIUS);
  for (const BaseGameEntity* rambler : ramblers)
    bare.Add(std::make_unique<btCapsuleShape>(RADIUS, HEIGHT - 2 * RADIUS),
             rambler->transform->Position() + Vector3{0, HEIGHT / 2, 0});
  const auto sweep = [&] {
    for (size_t i = 0; i < ramblers.size(); ++i)
      Keep(bare.Sweep(capsule, ramblers[i]->transform->Position() + Vector3{0, HEIGHT / 2 + 0.05f, 0},
                      ways[i] * (SPEED * FRAME)));
  };
  Report("movement", Measure(walk, sweep), "µs a frame of 200 characters");
});

}  // namespace
