#include "engine/base/Math.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

constexpr float INF = std::numeric_limits<float>::infinity(), NOT_A_NUMBER = std::numeric_limits<float>::quiet_NaN();

MATCHER_P(IsNear, expected, "") {
  *result_listener << "is (" << arg.x << ", " << arg.y << ", " << arg.z << ")";
  return Distance(arg, expected) < 1e-3f;
}
constexpr Vector3 RIGHT = Vector3::Right(), UP = Vector3::Up(), FORWARD = Vector3::Forward();

TEST(Numbers, ConversionsAreNeverUndefined) {
  EXPECT_EQ(ToInt(-2.9), -2);
  EXPECT_EQ(ToInt(1e10), INT32_MAX);
  EXPECT_EQ(ToInt(-INF), INT32_MIN);
  EXPECT_EQ(ToInt(NOT_A_NUMBER), 0);
  EXPECT_EQ(TruncateTo<int64_t>(9.3e18), INT64_MAX);
  EXPECT_EQ(TruncateTo<uint8_t>(-3.0), 0);
  EXPECT_EQ(TruncateTo<uint8_t>(255.9), 255);
  EXPECT_EQ(SaturateTo<int16_t>(40000), INT16_MAX);
  EXPECT_EQ(SaturateTo<int32_t>(INT64_MIN), INT32_MIN);
  EXPECT_EQ(SaturateTo<uint64_t>(-1), 0u);
  EXPECT_EQ(SaturateTo<uint64_t>(INT64_MAX), uint64_t{INT64_MAX});
}

TEST(Numbers, RoundHalvesToTheEvenNeighbour) {
  const std::pair<double, int> cases[] = {{0.5, 0},   {1.5, 2},  {2.5, 2},    {-0.5, 0},        {-1.5, -2},
                                          {-2.5, -2}, {2.51, 3}, {-2.49, -2}, {1e12, INT32_MAX}};
  for (const auto& [value, rounded] : cases) EXPECT_EQ(RoundToInt(value), rounded) << value;
}

TEST(Numbers, AnglesTakeTheShorterWay) {
  EXPECT_FLOAT_EQ(Repeat(-30, 360), 330);
  EXPECT_FLOAT_EQ(Repeat(725, 360), 5);
  EXPECT_FLOAT_EQ(DeltaAngle(350, 10), 20);
  EXPECT_FLOAT_EQ(DeltaAngle(10, 350), -20);
  EXPECT_FLOAT_EQ(LerpAngle(350, 10, 0.5f), 360);
  EXPECT_FLOAT_EQ(MoveTowardsAngle(10, 350, 5), 5);
  EXPECT_FLOAT_EQ(MoveTowardsAngle(10, 350, 50), 350);
}

TEST(Numbers, MovesAndBlendsStopAtTheirEnds) {
  EXPECT_EQ(MoveTowards(1, 5, 3), 4);
  EXPECT_EQ(MoveTowards(5, 1, 3), 2);
  EXPECT_EQ(MoveTowards(1, 5, 9), 5);
  EXPECT_EQ(Lerp(2, 4, 7), 4);
  EXPECT_EQ(Lerp(2, 4, NOT_A_NUMBER), 2);
  EXPECT_EQ(InverseLerp(3, 3, 3), 0);
  EXPECT_THAT(MoveTowards(Vector3{}, Vector3{0, 3, 4}, 2.5f), IsNear(Vector3{0, 1.5f, 2}));
  EXPECT_EQ(MoveTowards(Vector3{}, Vector3{0, 3, 4}, 5), (Vector3{0, 3, 4}));
  EXPECT_EQ(MoveTowards(UP, UP, 0), UP);
}

TEST(Numbers, SmoothDampArrivesWithoutOvershootAndKeepsTheSpeedLimit) {
  Vector3 at, velocity;
  const Vector3 goal{3, 4, 12};
  for (int i = 0; i < 400; ++i) {
    const Vector3 next = SmoothDamp(at, goal, velocity, 0.2f, 10, 0.02f);
    EXPECT_LE(Distance(at, next), 10 * 0.02f * 1.001f);
    EXPECT_LE(Distance(next, goal), Distance(at, goal));
    at = next;
  }
  EXPECT_THAT(at, IsNear(goal));
}

TEST(Vectors, ZeroStaysZero) {
  EXPECT_EQ(Vector3{}.Normalized(), Vector3{});
  EXPECT_EQ(Vector2{}.Normalized(), Vector2{});
  EXPECT_EQ(Angle(Vector3{}, UP), 0);
  EXPECT_FLOAT_EQ(Angle(UP, UP * -2), 180);
  EXPECT_THAT(ProjectOnPlane({1, 2, 3}, UP * 2), IsNear(Vector3{1, 0, 3}));
}

TEST(Rotations, FollowTheGamesAxes) {
  EXPECT_THAT(Quaternion::Euler(0, 90, 0) * FORWARD, IsNear(RIGHT));
  EXPECT_THAT(Quaternion::Euler(90, 0, 0) * FORWARD, IsNear(-UP));  // positive pitch looks down
  EXPECT_THAT(Quaternion::Euler(0, 0, 90) * RIGHT, IsNear(UP));
  EXPECT_THAT(Quaternion::Euler(90, 90, 0) * UP, IsNear(RIGHT));  // pitch first, then yaw
  const Quaternion a = Quaternion::Euler(10, 20, 30), b = Quaternion::Euler(-40, 50, 160);
  EXPECT_THAT((a * b) * Vector3(1, 2, 3), IsNear(a * (b * Vector3(1, 2, 3))));
  EXPECT_THAT(a.Inverse() * (a * Vector3(1, 2, 3)), IsNear(Vector3{1, 2, 3}));
}

TEST(Rotations, EulerAnglesReadBack) {
  const Vector3 cases[] = {{0, 0, 0},     {10, 20, 30},  {0, 180, 0},   {0, 270, 0},
                           {350, 359, 1}, {271, 5, 200}, {89, 120, 240}};
  for (const Vector3& degrees : cases) {
    const Vector3 read = Quaternion::Euler(degrees).EulerAngles();
    for (size_t i = 0; i < 3; ++i) {
      EXPECT_NEAR(DeltaAngle(read[i], degrees[i]), 0, 0.02f) << degrees.x << ' ' << degrees.y << ' ' << degrees.z;
      EXPECT_TRUE(read[i] >= 0 && read[i] < 360) << read[i];
    }
  }
  // Other angles are returned as the same rotation, from 0 to 360 degrees.
  EXPECT_THAT(Quaternion::Euler(-30, -90, 400).EulerAngles(), IsNear(Vector3{330, 270, 40}));
  // When looking straight up or down, yaw and roll can't be told apart: the angles may differ, the rotation may not.
  for (float pitch : {90.0f, -90.0f}) {
    const Quaternion q = Quaternion::Euler(pitch, 50, 20);
    const Quaternion again = Quaternion::Euler(q.EulerAngles());
    EXPECT_THAT(again * FORWARD, IsNear(q * FORWARD));
    EXPECT_THAT(again * UP, IsNear(q * UP));
  }
}

TEST(Rotations, LookAlongForwardWithUpAbove) {
  const Vector3 all[] = {FORWARD, -FORWARD, RIGHT, -RIGHT, {1, 2, 3}, {-3, 1, -2}, {0.1f, -5, 0}, UP, -UP};
  for (const Vector3& forward : all)
    for (const Vector3& up : all) {
      const Quaternion q = Quaternion::LookRotation(forward, up);
      EXPECT_THAT(q * FORWARD, IsNear(forward.Normalized()));
      EXPECT_GE(Dot(q * UP, up), -1e-3f * up.Magnitude()) << "upside down";
      EXPECT_NEAR(Dot(q * RIGHT, up) * (Cross(forward, up).Magnitude() > 1e-3f), 0, 2e-3f) << "leaning";
    }
  EXPECT_EQ(Quaternion::LookRotation({}), Quaternion::Identity());
}

TEST(Rotations, TurnTheShorterWayWithALimit) {
  const Quaternion from = Quaternion::Euler(0, 350, 0), to = Quaternion::Euler(0, 30, 0);
  EXPECT_NEAR(Angle(from, to), 40, 0.01f);
  EXPECT_THAT(RotateTowards(from, to, 10) * FORWARD, IsNear(Vector3{0, 0, 1}));
  EXPECT_EQ(RotateTowards(from, to, 41), to);
  EXPECT_THAT(Slerp(from, to, 0.25f) * FORWARD, IsNear(Vector3{0, 0, 1}));
  EXPECT_THAT(Slerp(from, to, 2) * FORWARD, IsNear(to * FORWARD));
  for (const Vector3& target : {RIGHT, -FORWARD, -UP, Vector3{1, 2, 3}})
    for (const Vector3& start : {FORWARD, UP, RIGHT})
      EXPECT_THAT(Quaternion::FromToRotation(start, target) * start, IsNear(target.Normalized()));
}

TEST(Boxes, GrowAndAnswer) {
  Bounds box = Bounds::FromMinMax({0, 0, 0}, {2, 2, 2});
  EXPECT_TRUE(box.Contains({2, 0, 1}));
  EXPECT_TRUE(box.Intersects(Bounds::FromMinMax({2, 2, 2}, {3, 3, 3})));
  EXPECT_FALSE(box.Intersects(Bounds::FromMinMax({2.1f, 0, 0}, {3, 3, 3})));
  EXPECT_EQ(box.ClosestPoint({5, 1, -1}), (Vector3{2, 1, 0}));
  box.Encapsulate({-2, 1, 1});
  EXPECT_EQ(box, Bounds::FromMinMax({-2, 0, 0}, {2, 2, 2}));
}

TEST(Matrices, PlaceUndoAndProject) {
  const Quaternion turn = Quaternion::Euler(20, 130, 40);
  const Matrix4x4 place = Matrix4x4::TRS({1, 2, 3}, turn, {2, 3, 0.5f});
  const Vector3 point{4, -5, 6};
  EXPECT_THAT(place.MultiplyPoint3x4(point), IsNear(turn * Scale(point, {2, 3, 0.5f}) + Vector3{1, 2, 3}));
  EXPECT_THAT(place.Inverse().MultiplyPoint(place.MultiplyPoint(point)), IsNear(point));
  EXPECT_THAT((place * place).MultiplyPoint(point), IsNear(place.MultiplyPoint(place.MultiplyPoint(point))));
  EXPECT_EQ(Matrix4x4::TRS({}, {}, {0, 1, 1}).Inverse(), Matrix4x4{});

  const Matrix4x4 lens = Matrix4x4::Perspective(90, 2, 0.5f, 100);
  EXPECT_THAT(lens.MultiplyPoint({0, 0, 0.5f}), IsNear(Vector3{0, 0, -1}));
  EXPECT_THAT(lens.MultiplyPoint({200, 100, 100}), IsNear(Vector3{1, 1, 1}));
  EXPECT_THAT(Matrix4x4::Orthographic(5, 2, 1, 9).MultiplyPoint({-10, 5, 5}), IsNear(Vector3{-1, 1, 0}));
}

}  // namespace
}  // namespace engine
