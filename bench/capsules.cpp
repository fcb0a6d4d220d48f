// 1,000 characters walk over a terrain among 400 obstacles, against one bare Bullet sweep for each of them in the same
// world.
#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>
#include <btBulletCollisionCommon.h>

#include <memory>

#include "bench/Bench.h"
#include "engine/object/App.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/physics/Physics.h"

using namespace engine;

namespace {

constexpr int CHARACTERS = 1000, OBSTACLES = 400, POINTS = 129;
constexpr float SIDE = 256, RADIUS = 0.4f, HEIGHT = 1.8f, STEP = 4.0f / 50;  // 4 m/s

btVector3 Bullet(const Vector3& v) { return {v.x, v.y, v.z}; }
btTransform At(const Vector3& v) { return btTransform(btQuaternion::getIdentity(), Bullet(v)); }

struct BareWorld {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btCollisionWorld world{&dispatcher, &broadphase, &configuration};
  std::vector<std::unique_ptr<btCollisionShape>> shapes;
  std::vector<std::unique_ptr<btCollisionObject>> objects;

  void Add(std::unique_ptr<btCollisionShape> shape, const Vector3& position) {
    auto object = std::make_unique<btCollisionObject>();
    object->setCollisionShape(shape.get());
    object->setWorldTransform(At(position));
    world.addCollisionObject(object.get());
    shapes.push_back(std::move(shape));
    objects.push_back(std::move(object));
  }
  ~BareWorld() {
    for (const auto& object : objects) world.removeCollisionObject(object.get());
  }
};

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
  auto ground = std::make_unique<btHeightfieldTerrainShape>(POINTS, POINTS, heights.data(), 0.0f, 12.0f, 1, false);
  ground->setLocalScaling({SIDE / (POINTS - 1), 1, SIDE / (POINTS - 1)});
  bare.Add(std::move(ground), {SIDE / 2, 6, SIDE / 2});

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

  // They turn round now and then, so that all stay on the terrain.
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
      btCollisionWorld::ClosestConvexResultCallback result(Bullet(from), Bullet(from + ways[i]));
      bare.world.convexSweepTest(&capsule, At(from), At(from + ways[i]), result);
      Keep(result.m_closestHitFraction);
    }
  };
  Pair times = Measure(walk, sweep);
  times.ours /= CHARACTERS;
  times.plain /= CHARACTERS;
  Report("capsules", times, "µs a character and step");
  if (grounded < CHARACTERS * 9 / 10) std::printf("capsules: only %zu stand on the ground!\n", grounded);
});

}  // namespace
