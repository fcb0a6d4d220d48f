#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/RigidBody.h"
#include "entities/movement/LegacyRigidBodyEntityMovement.h"
#include "tests/entities/MovementNet.h"

using namespace Kalvora;

namespace {

constexpr auto FORWARD = MovementState::Forward, GROUNDED = MovementState::IsGrounded;

GameObject& MakeBox(const Vector3& center, const Vector3& size) {
  GameObject& box = engine::CreateObject("Box");
  box.transform.SetPosition(center);
  box.AddComponent<engine::BoxCollider>().SetSize(size);
  return box;
}

struct LegacyMovement : testing::Test {
  TestGame game;
  GameObject& ground = MakeBox({0, -1, 0}, {100, 2, 100});
  LegacyRigidBodyEntityMovement* legs = nullptr;
  Walker* hero = nullptr;
  const Vector3& At() const { return hero->transform->Position(); }

  void Make(const Vector3& position) {
    GameObject& object = engine::CreateObject("Hero");
    object.SetActive(false);
    object.transform.SetPosition(position);
    object.layer = game.instance.characterLayer;
    auto& capsule = object.AddComponent<engine::CapsuleCollider>();
    capsule.SetCenter({0, 1, 0});
    capsule.SetRadius(0.35f);  // thinner than the mesh expects
    legs = &object.AddComponent<LegacyRigidBodyEntityMovement>();
    hero = &object.AddComponent<Walker>();
    hero->movementSecure = MovementSecure::ServerAuthoritative;
    object.SetActive(true);
    Host().Spawn(hero->Identity());
    game.Seconds(0.5);
  }
};

}  // namespace

TEST_F(LegacyMovement, WalksSlowerBackwardsAndRests) {
  Make({});
  EXPECT_EQ(hero->MovementState(), GROUNDED);
  EXPECT_TRUE(hero->gameObject->GetComponent<engine::RigidBody>()->IsSleeping());
  hero->KeyMovement({0, 0, 3}, FORWARD);
  game.Seconds(1);
  EXPECT_NEAR(At().z, 5, 0.2f);
  EXPECT_EQ(hero->MovementState(), GROUNDED | FORWARD);
  const float there = At().z;
  hero->KeyMovement({0, 0, -1}, MovementState::Backward);
  game.Seconds(1);
  EXPECT_NEAR(At().z, there - 3.75f, 0.2f);
  hero->KeyMovement({}, MovementState::None);
  game.Seconds(0.2);
  EXPECT_NEAR(At().y, 0, 0.05f);
  EXPECT_TRUE(hero->gameObject->GetComponent<engine::RigidBody>()->IsSleeping());
  ground.transform.SetPosition({0, -20, 0});
  game.Seconds(1);
  EXPECT_LT(At().y, -2) << "it sleeps in the air";
}

TEST_F(LegacyMovement, JumpsTwoMetresAfterStandingStill) {
  Make({});
  legs->applyJumpForceMode = ApplyJumpForceMode::ApplyAfterFixedDuration;
  legs->applyJumpForceFixedDuration = 0.4f;
  hero->KeyMovement({0, 0, 1}, FORWARD | MovementState::IsJump);
  game.Frames(3);
  hero->KeyMovement({0, 0, 1}, FORWARD);
  const float start = At().z;
  game.Seconds(0.3);
  EXPECT_NEAR(At().z, start, 0.05f);
  float highest = 0;
  for (int frame = 0; frame < 60; ++frame) {
    game.Frames(1);
    highest = std::max(highest, At().y);
  }
  EXPECT_NEAR(highest, 2, 0.15f);
  EXPECT_EQ(hero->MovementState(), FORWARD);
  game.Seconds(0.7);
  EXPECT_EQ(hero->MovementState(), FORWARD | GROUNDED);
}

TEST_F(LegacyMovement, FollowsSlopesUpAndDown) {
  GameObject& ramp = MakeBox({0, 0, 10}, {10, 1, 10});
  ramp.transform.SetRotation(Quaternion::Euler(-20, 0, 0));
  Make({0, 0, 2});
  hero->KeyMovement({0, 0, 1}, FORWARD);
  game.Seconds(2);
  EXPECT_GT(At().y, 1);
  hero->KeyMovement({0, 0, -1}, FORWARD);
  hero->SetLookRotation(Quaternion::Euler(0, 180, 0));
  int inTheAir = 0;
  for (int frame = 0; frame < 100; ++frame) {
    game.Frames(1);
    inTheAir += !Has(hero->MovementState(), GROUNDED);
  }
  EXPECT_LT(inTheAir, 5);
  EXPECT_LT(At().y, 0.5f);
}

TEST_F(LegacyMovement, SwimsUpToTheSurfaceAndDownAgain) {
  ground.transform.SetPosition({0, -11, 0});
  GameObject& lake = MakeBox({0, -5, 0}, {50, 10, 50});
  lake.layer = engine::Layers::WATER;
  lake.GetComponent<engine::BoxCollider>()->SetTrigger(true);
  Make({0, -8, 0});
  EXPECT_TRUE(Has(hero->MovementState(), MovementState::IsUnderWater));
  const float deep = At().y;
  game.Seconds(0.5);
  EXPECT_NEAR(At().y, deep, 0.01f);
  hero->KeyMovement({0, 1, 0}, FORWARD);
  game.Seconds(3);
  EXPECT_NEAR(At().y, -1.5f, 0.05f);
  hero->KeyMovement({0, -1, 0}, FORWARD);
  game.Seconds(1);
  EXPECT_NEAR(At().y, -6.5f, 0.3f);
}

TEST_F(LegacyMovement, FindsItsWayRoundAWall) {
  MakeBox({0, 1, 5}, {10, 4, 1});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
  Make({});
  hero->PointClickMovement({0, 0, 10});
  hero->PointClickMovement({0, 0, 500});  // no way leads there
  EXPECT_TRUE(legs->HasNavPaths());
  game.Seconds(5);
  EXPECT_LT(Distance(At(), {0, 0, 10}), 0.3f);
  EXPECT_FALSE(legs->HasNavPaths());
  hero->PointClickMovement({});
  game.Seconds(0.5);
  hero->StopMove();
  const Vector3 stopped = At();
  game.Seconds(0.5);
  EXPECT_LT(Distance(At(), stopped), 0.1f);
}

TEST(LegacyMovementNet, IsSeenAlikeByEverybody) {
  for (const MovementSecure secure : {MovementSecure::NotSecure, MovementSecure::ServerAuthoritative}) {
    WalkerNet net(
        Walkers("LegacyRigidBodyEntityMovement", secure,
                {.clients = 2, .line = {.delayMs = 30}, .prepare = [](auto&) { MakeBox({0, -1, 0}, {200, 2, 200}); }}));
    Walker& mine = WalkerOf(net, 0);
    const uint32_t id = mine.ObjectId();
    ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[1], id) != nullptr; }));
    Walker &server = *WalkerIn(net.host, id), &other = *WalkerIn(*net.clients[1], id);
    float highest = 0;
    for (int frame = 0; frame < 150; ++frame) {
      net.clients[0]->Run(
          [&] { mine.KeyMovement({0, 0, 1}, frame == 50 ? FORWARD | MovementState::IsJump : FORWARD); });
      net.Frame();
      highest = std::max(highest, other.transform->Position().y);
    }
    net.clients[0]->Run([&] { mine.KeyMovement({}, MovementState::None); });
    net.Seconds(1);
    EXPECT_GT(highest, 1) << "nobody else has seen it jump";
    for (const Walker* each : {&server, &other})
      EXPECT_LT(Distance(each->transform->Position(), mine.transform->Position()), 0.4f);
    net.host.Run([&] { server.Teleport({-40, 0, -40}, {}); });
    net.Seconds(1);
    for (const Walker* each : {&server, &other, &mine})
      EXPECT_LT(Distance(each->transform->Position(), {-40, 0, -40}), 0.2f);
  }
}
