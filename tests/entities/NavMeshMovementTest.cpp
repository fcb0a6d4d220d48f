#include "engine/nav/NavMeshSurface.h"
#include "engine/physics/Colliders3D.h"
#include "entities/movement/NavMeshEntityMovement.h"
#include "tests/entities/MovementNet.h"

using namespace Kalvora;

namespace {

constexpr auto GROUNDED = MovementState::IsGrounded, WALKING = MovementState::IsGrounded | MovementState::Forward;

void MakeBox(const Vector3& center, const Vector3& size) {
  GameObject& box = engine::CreateObject("Box");
  box.transform.SetPosition(center);
  box.AddComponent<engine::BoxCollider>().SetSize(size);
}
// A wide ground at height 0, with a wall across the middle.
void MakeWorld() {
  MakeBox({0, -1, 0}, {100, 2, 100});
  MakeBox({0, 1, 10}, {8, 4, 0.2f});
  engine::CreateObject("Ways").AddComponent<engine::NavMeshSurface>();
}

// A character that the server moves.
struct NavMeshMovement : testing::Test {
  TestGame game;
  NavMeshEntityMovement* legs = nullptr;
  Walker& hero = Make();
  const Vector3& At() const { return hero.transform->Position(); }

  Walker& Make() {
    MakeWorld();
    GameObject& object = engine::CreateObject("Hero");
    object.SetActive(false);
    object.AddComponent<engine::CapsuleCollider>().SetCenter({0, 1, 0});
    legs = &object.AddComponent<NavMeshEntityMovement>();
    auto& walker = object.AddComponent<Walker>();
    walker.movementSecure = MovementSecure::ServerAuthoritative;
    object.SetActive(true);
    Host().Spawn(walker.Identity());
    return walker;
  }
};

}  // namespace

TEST_F(NavMeshMovement, FindsItsWayAndForgetsItWhenToldToStop) {
  game.Frames(2);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  hero.PointClickMovement({0, 0, 15});
  game.Seconds(1);
  EXPECT_EQ(hero.MovementState(), WALKING);
  EXPECT_GT(std::abs(At().x), 1) << "the wall is in the way";
  hero.PointClickMovement({0, 0, 500});  // no way leads there
  game.Seconds(3.5);
  EXPECT_LT(Distance(At(), {0, 0, 15}), 0.3f);
  EXPECT_EQ(hero.MovementState(), GROUNDED);

  hero.PointClickMovement({20, 0, 15});
  game.Seconds(0.5);
  hero.StopMove();
  const Vector3 stopped = At();
  hero.PointClickMovement({0, 0, 500});
  game.Seconds(0.5);
  EXPECT_EQ(At(), stopped);
  EXPECT_EQ(hero.MovementState(), GROUNDED);

  // It doesn't move where there is no ground.
  hero.transform->SetPosition({0, 40, 0});
  hero.PointClickMovement({0, 0, 15});
  game.Seconds(0.5);
  EXPECT_EQ(At(), Vector3(0, 40, 0));
}

TEST_F(NavMeshMovement, AKeyLeadsAStepAheadAndNeverAroundAWall) {
  game.Frames(2);
  for (int i = 0; i < 60; ++i) {
    hero.KeyMovement({1, 0, 0}, MovementState::Forward);
    game.Frames(1);
  }
  const float released = At().x;
  EXPECT_NEAR(released, 5, 0.4f);
  game.Seconds(1);
  EXPECT_NEAR(At().x, released + 0.9f, 0.1f);

  hero.Teleport({0, 0, 9}, Quaternion::Euler(20, 30, 0));
  const Vector3 before = At();
  EXPECT_NEAR(hero.GetLookRotation().EulerAngles().y, 30, 0.01f);
  hero.KeyMovement({0, 0, 2}, MovementState::Forward);
  game.Seconds(0.5);
  EXPECT_EQ(At(), before);
  legs->maxPathsForKeyMovement = 0;
  hero.KeyMovement({0, 0, 2}, MovementState::Forward);
  game.Seconds(3);
  EXPECT_GT(At().z, 10.2f);
}

TEST_F(NavMeshMovement, IsAsFastAsItMayBeAtEachMoment) {
  game.Frames(2);
  hero.PointClickMovement({-40, 0, 0});
  const auto wayIn = [&](double seconds) {
    const Vector3 from = At();
    game.Seconds(seconds);
    return Distance(from, At());
  };
  wayIn(0.5);
  EXPECT_NEAR(wayIn(1), 5, 0.1f);
  hero.speed = 2;
  wayIn(0.5);
  EXPECT_NEAR(wayIn(1), 2, 0.1f);
  hero.canMove = false;
  wayIn(0.5);
  EXPECT_EQ(wayIn(1), 0);
  EXPECT_EQ(hero.MovementState(), GROUNDED);
  hero.canMove = true;
  EXPECT_GT(wayIn(1), 1.5f);
}

TEST_F(NavMeshMovement, FindsTheGroundOfTheMesh) {
  Vector3 found;
  ASSERT_TRUE(hero.FindGroundedPosition({5, 3, 5}, 100, found));
  EXPECT_LT(Distance(found, {5, 0, 5}), 0.1f);
  ASSERT_TRUE(hero.FindGroundedPosition(At(), 5, found));
  EXPECT_LT(Distance(found, At()), 0.1f) << "it counts as a wall";
  EXPECT_FALSE(hero.FindGroundedPosition({5, 30, 5}, 10, found));
  EXPECT_EQ(found, Vector3(5, 30, 5));
}

// As a passenger it would push its vehicle aside.
TEST_F(NavMeshMovement, StandsInNobodysWayWhileItIsOff) {
  const auto& body = *hero.gameObject->GetComponent<engine::CapsuleCollider>();
  auto& sensor = hero.gameObject->AddComponent<engine::SphereCollider>();
  sensor.SetTrigger(true);
  for (const bool isOn : {false, true}) {
    legs->SetEnabled(isOn);
    EXPECT_EQ(body.IsTrigger(), !isOn);
    EXPECT_TRUE(sensor.IsTrigger());
  }
}

// ---------------------------------------------------------------- seen by others

class NavMeshMovementSeen : public testing::TestWithParam<std::tuple<MovementSecure, bool>> {};

TEST_P(NavMeshMovementSeen, EverybodyAgreesWhereItIs) {
  const auto& [secure, dedicated] = GetParam();
  WalkerNet net(Walkers("NavMeshEntityMovement", secure,
                        {.clients = 2,
                         .line = {.delayMs = 50, .jitterMs = 20, .loss = 0.05f},
                         .prepare = [](auto&) { MakeWorld(); },
                         .dedicated = dedicated}));
  const uint32_t id = net.host.manager.FindPlayerCharacter(net.clients[0]->manager.ClientConnectionId())->ObjectId();
  ASSERT_TRUE(net.Until([&] { return WalkerIn(*net.clients[0], id) && WalkerIn(*net.clients[1], id); }));
  Walker& mine = *WalkerIn(*net.clients[0], id);
  Walker &server = *WalkerIn(net.host, id), &other = *WalkerIn(*net.clients[1], id);
  const auto steer = [&](const auto& what) { net.clients[0]->Run([&] { what(); }); };
  const auto allAt = [&](const Vector3& place) {
    for (const Walker* each : {&mine, &server, &other}) {
      EXPECT_LT(Distance(each->transform->Position(), place), 0.35f);
      EXPECT_EQ(each->MovementState(), GROUNDED);
    }
  };

  // Running and looking around on the way don't keep it from arriving.
  steer([&] { mine.PointClickMovement({0, 0, 15}); });
  net.Seconds(1);
  steer([&] { mine.SetExtraMovementState(ExtraMovementState::IsSprinting); });
  net.Seconds(0.5);
  EXPECT_EQ(other.MovementState(), WALKING);
  for (const Walker* each : {&server, &other}) EXPECT_EQ(each->ExtraMovementState(), ExtraMovementState::IsSprinting);
  EXPECT_EQ(server.MovementState(), WALKING);
  steer([&] { mine.SetLookRotation(Quaternion::Euler(0, 90, 0)); });
  net.Seconds(4);
  allAt({0, 0, 15});

  for (int frame = 0; frame < 90; ++frame) {
    steer([&] { mine.KeyMovement({1, 0, 0}, MovementState::Forward); });
    net.Frame();
    ASSERT_LT(Distance(mine.transform->Position(), other.transform->Position()), 3);
  }
  net.Seconds(1);
  allAt(mine.transform->Position());
  steer([&] { mine.SetLookRotation(Quaternion::Euler(0, -45, 0)); });
  net.Seconds(0.5);
  for (const Walker* each : {&server, &other})
    EXPECT_NEAR(engine::DeltaAngle(each->transform->EulerAngles().y, -45), 0, 0.5f);

  // The player stops before the server has heard of the click: the character must not set out afterwards.
  steer([&] {
    mine.PointClickMovement({-20, 0, 15});
    mine.StopMove();
  });
  const Vector3 stopped = mine.transform->Position();
  net.Seconds(1);
  allAt(stopped);

  net.host.Run([&] { WalkerIn(net.host, id)->Teleport({-30, 0, -30}, Quaternion::Euler(0, 120, 0)); });
  net.Seconds(1);
  allAt({-30, 0, -30});
}

INSTANTIATE_TEST_SUITE_P(
    Net, NavMeshMovementSeen,
    testing::Combine(testing::Values(MovementSecure::NotSecure, MovementSecure::ServerAuthoritative), testing::Bool()));
