#include "core/GameplayUtils.h"

#include "engine/physics/Colliders2D.h"
#include "engine/physics/Colliders3D.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

TEST(GameplayUtils, EightWaysToFace) {
  using enum DirectionType2D;
  const struct {
    Vector2 direction;
    DirectionType2D expected;
  } cases[] = {{{0, -1}, Down},          {{-1, -1}, DownLeft}, {{-1, 0}, Left},
               {{-1, 1}, UpLeft},        {{0, 1}, Up},         {{1, 1}, UpRight},
               {{1, 0}, Right},          {{1, -1}, DownRight}, {{-0.41f, -1}, Down},
               {{-0.42f, -1}, DownLeft}, {{0.41f, -1}, Down},  {{0, 0}, Down}};  // the border is at 22.5 degrees
  for (const auto& [direction, expected] : cases)
    EXPECT_EQ(GameplayUtils::GetDirectionTypeByVector2(direction), expected) << direction.x << " " << direction.y;
}

TEST(GameplayUtils, MovesAsSeenFromWhereItLooks) {
  using enum MovementState;
  const struct {
    float toTheLeft;  // degrees
    MovementState expected, straightly;
  } cases[] = {{0, Forward, Forward},
               {30, Forward, Forward},
               {-30, Forward, Forward},
               {31, Forward | Left, Forward},
               {60, Forward | Left, Forward},
               {90, Left, Left},
               {121, Backward | Left, Backward},
               {180, Backward, Backward},
               {-150, Backward, Backward},
               {-149, Backward | Right, Backward},
               {-90, Right, Right},
               {-31, Forward | Right, Forward}};
  for (const auto& [angle, expected, straightly] : cases) {
    const double radians = double{angle} * 3.14159265358979 / 180;
    const Vector3 move{static_cast<float>(-std::sin(radians)), 0, static_cast<float>(std::cos(radians))};
    EXPECT_EQ(GameplayUtils::GetMovementStateByDirection(move, Vector3::Forward()), expected) << angle;
    EXPECT_EQ(GameplayUtils::GetStraightlyMovementStateByDirection(move, Vector3::Forward()), straightly) << angle;
  }
  EXPECT_EQ(GameplayUtils::GetMovementStateByDirection({NAN, 0, 1}, Vector3::Forward()), None);
}

TEST(GameplayUtils, AxesPushAsTheCameraLooks) {
  TestGame game;
  engine::Transform& camera = engine::CreateObject("Camera").transform;
  camera.SetRotation(Quaternion::Euler(60, 90, 0));  // looks down and towards +x
  const Vector3 half = GameplayUtils::GetDirectionByAxes(camera, 0, 0.5f);
  EXPECT_NEAR(half.x, 0.5f, 1e-5f);
  EXPECT_NEAR(half.z, 0, 1e-5f);
  EXPECT_NEAR(GameplayUtils::GetDirectionByAxes(camera, 1, 1).Magnitude(), 1, 1e-5f);
  game.instance.dimensionType = DimensionType::Dimension2D;
  EXPECT_EQ(GameplayUtils::GetDirectionByAxes(camera, 1, 1), Vector3(1, 1));
}

TEST(GameplayUtils, Distances) {
  TestGame game;
  EXPECT_EQ(GameplayUtils::ClampPosition({1, 0, 0}, {11, 0, 0}, 4), Vector3(5, 0, 0));
  EXPECT_EQ(GameplayUtils::ClampPosition({1, 0, 0}, {3, 0, 0}, 4), Vector3(3, 0, 0));
  const engine::Bounds a{{0, 0, 0}, {2, 2, 2}}, b{{5, 0, 0}, {2, 2, 2}};
  EXPECT_EQ(GameplayUtils::BoundsDistance(a, b), 3);
  EXPECT_EQ(GameplayUtils::BoundsDistance(a, Vector3{0.5f, 0, 0}), 0);

  GameObject& object = engine::CreateObject("Object");
  EXPECT_EQ(GameplayUtils::MakeLocalBoundsByCollider(object), engine::Bounds{});
  object.transform.SetPosition({10, 0, 0});
  object.AddComponent<engine::BoxCollider>().SetCenter({0, 1, 0});
  EXPECT_EQ(GameplayUtils::MakeLocalBoundsByCollider(object), (engine::Bounds{{0, 1, 0}, {1, 1, 1}}));
}

// Seen from above, a hand is higher than the feet, and may touch a wall that the body keeps away from.
TEST(GameplayUtils, WhatFliesByAWallStaysClearOfIt) {
  TestGame game;
  game.instance.dimensionType = DimensionType::Dimension2D;
  engine::CreateObject("Wall").AddComponent<engine::BoxCollider2D>().SetSize({2, 1});
  const struct {
    Vector3 from, to;
    bool isBarred;
  } cases[] = {{{0, -1, 0}, {0, 2, 0}, true},
               {{0, -0.6f, 0}, {0, 2, 0}, true},
               {{1.01f, -0.61f, 0}, {2, 0.8f, 0}, true},
               {{1.18f, 0, 0}, {1.18f, 2, 0}, false},
               {{0, -0.6f, 0}, {0, -2, 0}, false},
               {{1.3f, -2, 0}, {1.3f, 2, 0}, false}};
  for (const auto& [from, to, isBarred] : cases)
    EXPECT_EQ(IsWallBetween(from, to, {}, 0.25f), isBarred) << from.x << " " << from.y;
}
