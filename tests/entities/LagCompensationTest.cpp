#include <algorithm>

#include "combat/CharacterRecoveryComponent.h"
#include "entities/DefaultLagCompensationManager.h"
#include "entities/MissileDamageEntity.h"
#include "tests/entities/Target.h"
#include "tests/kit/TestNet.h"

using namespace Kalvora;

TEST(LagCompensation, HitBoxesRememberWhereTheyWere) {
  TestGame game;
  Target& target = MakeTarget("Target", {});
  auto& hitBox = target.gameObject->AddComponent<DamageableHitBox>();  // on the moving object itself
  game.Frame();
  const auto put = [&](float x) { target.transform->SetPosition({x, 0, 0}); };
  hitBox.Rewind(300, 100);
  hitBox.Restore();
  put(0), hitBox.AddTransformHistory(100);
  put(10), hitBox.AddTransformHistory(200);
  put(20);
  const struct {
    int64_t time;
    float x;
  } cases[] = {{100, 0}, {150, 5}, {200, 10}, {250, 15}, {300, 20}, {9000, 20}, {50, 10}, {-9000, 10}};
  for (const auto& [time, x] : cases) {
    hitBox.Rewind(300, time);
    EXPECT_FLOAT_EQ(target.transform->Position().x, x) << time;
    EXPECT_FLOAT_EQ(hitBox.RewoundBy().x, x - 20);
    hitBox.Restore();
    EXPECT_EQ(target.transform->Position().x, 20);
  }
  game.Frame();
  Host().gameObject->GetComponent<DefaultLagCompensationManager>()->maxHistorySize = 0;
  game.Seconds(0.5);
}

namespace {

const engine::Register<Target, Fighter, Leaper> registered;

void MakeWorld(engine::WorldNetworkManager&) {
  GameObject& object = engine::CreateObject("GameInstance");
  object.SetActive(false);
  auto& game = object.AddComponent<GameInstance>();
  GameInstance::SetSingleton(&game);
  game.CreateMissingSettings();
  GameInstance::AddItems({game.defaultWeaponItem});
  DamageInfo& bow = game.DefaultWeaponItem()->WeaponType()->damageInfo;
  bow.damageType = DamageType::Raycast;
  bow.missileDistance = 50;
  for (const char* path : {"Runner", "Archer"}) engine::App::Current().assets.Load<GameObject>(path);
}

}  // namespace

// A runner passes an archer with a slow connection. The archer aims at what the archer's screen shows, where the runner
// was a moment ago.
TEST(LagCompensation, WhoIsBehindASlowLineHitsWhatHeSaw) {
  constexpr int DELAY_MS = 150, DELAY_FRAMES = 9;
  constexpr size_t SHOWN_FRAMES = DELAY_FRAMES + 6;  // a client shows others a moment late
  TestNet<BaseGameNetworkManager> net(
      {.line = {.delayMs = DELAY_MS},
       .files = {{"Runner", R"({ "layer": 8, "BoxCollider": {}, "Target": {} })"},
                 {"Archer", R"({ "Fighter": {} })"},
                 {"Arrow",
                  R"({ "MissileDamageEntity": {}, "SphereCollider": { "radius": 0.1, "isTrigger": true },
                       "RigidBody": { "isKinematic": true, "useGravity": false } })"},
                 {"Rocket", R"({ "template": "Arrow", "MissileDamageEntity": { "explodeDistance": 0.5 } })"}},
       .prepare = MakeWorld});
  const auto make = [&]<class T>(const char* path, engine::ConnectionId owner, T*) -> T& {
    return net.host.Run([&]() -> T& {
      engine::NetworkObject* object = net.host.manager.Instantiate(engine::NameHash(path));
      net.host.manager.Spawn(*object, owner);
      return *object->gameObject->GetComponent<T>();
    });
  };
  auto& runner = make("Runner", engine::NO_CONNECTION, static_cast<Target*>(nullptr));
  auto& archer = make("Archer", net.clients[0]->manager.ClientConnectionId(), static_cast<Fighter*>(nullptr));
  runner.SetCurrentHp(1000);
  ASSERT_TRUE(net.Until([&] { return net.clients[0]->manager.Find<Target>(runner.ObjectId()) != nullptr; }));

  // The archer's program shoots at once; the server hurts the runner, once, when it hears of the shot.
  net.host.Run([&] {
    archer.gameObject->GetComponent<CharacterRecoveryComponent>()->SetEnabled(
        false);  // or it would kill a hero without a class
    archer.SetCurrentHp(1), runner.transform->SetPosition({0, 0, 10});
  });
  net.Seconds(1);
  net.clients[0]->Run([&] {
    auto& own = *net.clients[0]->manager.Find<Fighter>(archer.ObjectId());
    own.SetCurrentHp(1);
    own.aimPosition = AimPosition::CreatePosition({0, 0, 10});
    EXPECT_TRUE(own.Attack(false));
  });
  EXPECT_EQ(runner.blows.size(), 0u);
  net.Seconds(1);
  EXPECT_EQ(runner.blows.size(), 1u);

  std::vector<Vector3> path;
  const auto run = [&](int frames) {
    for (; frames > 0; --frames) {
      path.push_back({static_cast<float>(path.size()) * 0.1f, 0, 10});  // 6 units a second, and one wide
      net.host.Run([&] { runner.transform->SetPosition(path.back()); });
      net.Frame();
    }
  };
  DamageInfo ray;
  ray.damageType = DamageType::Raycast;
  ray.missileDistance = 50;
  const DamageMap damage{{nullptr, {10, 10}}};
  DamageInfo blow;
  blow.hitDistance = 2;
  blow.hitFov = 60;
  DamageInfo shot;
  shot.damageType = DamageType::Missile;
  shot.missileDistance = 50;
  shot.missileSpeed = 300;
  const auto strike = [&](const DamageInfo& how, const Vector3& point, std::optional<int64_t> time) {
    run(DELAY_FRAMES);  // until the archer sees it
    net.host.Run([&] {
      DamageHitObjects touched;
      const AimPosition aim = AimPosition::CreatePosition(point);
      how.LaunchDamageEntity({.attacker = &archer, .damageAmounts = &damage, .aimPosition = aim, .time = time},
                             touched);
      EXPECT_EQ(runner.transform->Position(), path.back());
    });
    return runner.blows.size();
  };
  net.host.Run([] { MakeBlock("Wall", {0, 0, 31}, {1000, 20, 40}); });  // the arrow gets there in its second step
  const auto stand = [&](const Vector3& place) { net.host.Run([&] { archer.transform->SetPosition(place); }); };
  run(60);
  for (const bool saysWhen : {true, false}) {
    runner.blows.clear();
    const auto now = [&]() -> std::optional<int64_t> {
      return saysWhen ? std::optional(net.clients[0]->Run([&] { return net.clients[0]->manager.ServerTimestamp(); }))
                      : std::nullopt;
    };
    const Vector3 seen = path[path.size() - SHOWN_FRAMES];
    stand({seen.x, 0, 0});
    EXPECT_EQ(strike(ray, seen, now()), 1u);
    const Vector3 ahead = path.back() + Vector3{0.5f, 0, 0};
    EXPECT_EQ(strike(ray, ahead, now()), 1u) << "he wasn't seen there yet";

    const Vector3 passing = path[path.size() - SHOWN_FRAMES];
    stand(passing - Vector3{0, 0, 1.5f});
    EXPECT_EQ(strike(blow, passing, now()), 2u) << "by now he is out of reach and out of sight";

    for (const char* missile : {"Arrow", "Rocket"}) {
      const size_t before = runner.blows.size();
      shot.missileDamageEntity =
          net.host.Run([&] { return engine::App::Current().assets.Load<MissileDamageEntity>(missile); });
      const Vector3 shown = path[path.size() - SHOWN_FRAMES];
      stand({shown.x, 0, 0});
      strike(shot, shown, now());
      run(5);
      EXPECT_EQ(runner.blows.size(), before + 1) << missile;
    }
  }
}

class LagCompensationIn : public testing::TestWithParam<DimensionType> {};
INSTANTIATE_TEST_SUITE_P(, LagCompensationIn, testing::Values(DimensionType::Dimension3D, DimensionType::Dimension2D));

// Only targets within reach are put back in time. A blow must hit the same as if all were.
TEST_P(LagCompensationIn, WhoIsOutOfReachStaysWhereHeIs) {
  const bool is2D = GetParam() == DimensionType::Dimension2D;
  const char* runner3D = R"({ "layer": 8, "BoxCollider": { "center": [0.5, 0, 0] }, "Target": {} })";
  const char* runner2D = R"({ "layer": 8, "BoxCollider2D": { "center": [0.5, 0] }, "Target": {} })";
  TestNet<BaseGameNetworkManager> net(
      {.files = {{"Runner", is2D ? runner2D : runner3D}, {"Archer", R"({ "Fighter": {} })"}},
       .prepare = [](engine::WorldNetworkManager& manager) {
         MakeWorld(manager);
         GameInstance::Singleton()->dimensionType = GetParam();
       }});
  const engine::ConnectionId player = net.clients[0]->manager.ClientConnectionId();
  engine::Random random(3);
  const auto somewhere = [&] {
    const float x = random.Range(-20.0f, 20.0f), far = random.Range(-20.0f, 20.0f);
    return is2D ? Vector3{x, far, 0} : Vector3{x, 0, far};
  };
  std::vector<Ref<Target>> runners;
  net.host.Run([&] {
    net.host.manager.Spawn(*net.host.manager.Instantiate(engine::NameHash("Archer")), player);
    for (int i = 0; i < 60; ++i) {
      engine::NetworkObject* object = net.host.manager.Instantiate(engine::NameHash("Runner"));
      object->transform->SetPosition(somewhere());
      net.host.manager.Spawn(*object);
      runners.push_back(object->gameObject->GetComponent<Target>());
    }
  });
  ASSERT_TRUE(net.Until([&] { return net.host.manager.FindPlayer(player)->observedObjects.size() > runners.size(); }));

  auto& lag = *net.host.manager.gameObject->GetComponent<DefaultLagCompensationManager>();
  std::vector<Vector3> goals(runners.size());
  size_t met = 0, moved = 0, all = 0;
  for (int frame = 0; frame < 150; ++frame) {
    net.Frame();
    net.host.Run([&] {
      for (size_t i = 0; i < runners.size(); ++i) {
        if (frame % 40 == 0) goals[i] = somewhere() + Vector3{0, 0, is2D ? random.Range(-9.0f, 9.0f) : 0};
        engine::Transform& runner = *runners[i]->transform;
        const bool leaps = random.Range(0, 200) == 0;
        runner.SetPose(leaps ? goals[i] : engine::MoveTowards(runner.Position(), goals[i], 0.3f),
                       Quaternion::AngleAxis(random.Range(0.0f, 360.0f), is2D ? Vector3::Forward() : Vector3::Up()));
      }
      const int64_t time = net.host.manager.ServerTimestamp() - random.Range(-50, 1200);
      const Vector3 from = somewhere(), to = somewhere();
      const auto look = [&](const BlowReach& reach, size_t& count) {
        std::vector<engine::Collider*> found;
        EXPECT_TRUE(lag.SimulateHitBoxes(
            player, time,
            [&] {
              Ref<engine::Collider> around[200];
              engine::PhysicsHit ahead[200];
              const bool isRay = reach.radius == 0 || (reach.radius > 1e9f && frame % 2);
              engine::PhysicsSpace& space = is2D ? engine::Physics2D() : engine::Physics3D();
              const size_t size = isRay ? space.RaycastAll(from, to - from, Distance(from, to), ahead)
                                        : space.Overlap(engine::Shape::Sphere(from, 2), around);
              for (size_t i = 0; i < size; ++i) found.push_back(isRay ? ahead[i].collider.Get() : around[i].Get());
              for (const auto& runner : runners) count += runner->HitBoxes()[0]->RewoundBy() != Vector3();
            },
            reach));
        std::ranges::sort(found);
        return found;
      };
      const auto found = look({}, all);
      met += found.size();
      EXPECT_EQ(look(frame % 2 ? BlowReach{from, to, 0} : BlowReach{from, from, 2}, moved), found) << frame;
    });
  }
  EXPECT_GT(met, 100u);
  EXPECT_LT(moved, all / 2);
}
