#include "core/PhysicUtils.h"

#include <array>

#include "core/GenericUtils.h"
#include "engine/physics/Colliders3D.h"
#include "tests/kit/TestGame.h"

using namespace Kalvora;

namespace {

engine::BoxCollider& MakeBox(const Vector3& position, const Vector3& size, GameObject* parent = nullptr) {
  GameObject& object = engine::CreateObject("Box", parent);
  object.transform.SetPosition(position);
  auto& box = object.AddComponent<engine::BoxCollider>();
  box.SetSize(size);
  return box;
}

}  // namespace

TEST(PhysicUtils, TheNearestGroundAboveOrBelow) {
  TestGame game;
  std::array<engine::PhysicsHit, 10> buffer;
  Vector3 found;
  const auto isFound = [&](GameObject* except = nullptr) {
    return PhysicUtils::FindGroundedPosition({0, 0, 0}, buffer, 100, -1, found, except);
  };
  MakeBox({0, -61, 0}, {10, 2, 10});
  EXPECT_FALSE(isFound()) << "it looks half the distance each way";
  EXPECT_EQ(found, Vector3());
  MakeBox({0, -31, 0}, {10, 2, 10});
  EXPECT_TRUE(isFound());
  EXPECT_NEAR(found.y, -30, 1e-4f);
  GameObject& roof = *MakeBox({0, 0.5f, 0}, {10, 1, 10}).gameObject;
  EXPECT_TRUE(isFound());
  EXPECT_NEAR(found.y, 1, 1e-4f);
  EXPECT_TRUE(isFound(&MakeBox({50, 0, 0}, {1, 1, 1}, &roof).gameObject->Root())) << "nothing stands on itself";
  EXPECT_NEAR(found.y, -30, 1e-4f);
}

TEST(PhysicUtils, NobodyFallsBetweenThePlanksOfABridge) {
  TestGame game;
  std::array<engine::PhysicsHit, 10> buffer;
  MakeBox({0, -3, 0}, {20, 2, 20});
  GameObject& bridge = engine::CreateObject("Bridge");
  for (const float plank : {-0.53f, 0.53f, 1.83f}) MakeBox({plank, -0.1f, 0}, {1, 0.2f, 4}, &bridge);
  for (const float turned : {0.0f, 90.0f}) {
    const Quaternion turn = Quaternion::Euler(0, turned, 0);
    bridge.transform.SetRotation(turn);
    for (const auto& [x, height, where] :
         {std::tuple(0.0f, 0.0f, "a crack"), {1.18f, -2.0f, "a hole"}, {-1.08f, -2.0f, "beside the bridge"}})
      EXPECT_NEAR(PhysicUtils::FindGroundedPosition(turn * Vector3{x, 0.15f, 0}, buffer, 10, -1).y, height, 1e-4f)
          << where << " " << turned;
  }
}

TEST(PhysicUtils, NearestFirst) {
  TestGame game;
  for (const float x : {6.0f, 2.0f, 4.0f}) MakeBox({x, 0, 0}, {1, 1, 1});
  std::array<engine::PhysicsHit, 5> hits;
  ASSERT_EQ(PhysicUtils::SortedRaycastNonAlloc3D({}, {1, 0, 0}, hits, 10, -1), 3u);
  std::array<Ref<engine::Collider>, 5> colliders;
  ASSERT_EQ(PhysicUtils::SortedOverlapSphereNonAlloc({}, 10, colliders, -1), 3u);
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_NEAR(hits[i].distance, 1.5f + 2 * static_cast<float>(i), 1e-4f);
    EXPECT_EQ(colliders[i]->transform->Position().x, 2 + 2 * static_cast<float>(i));
  }
}

// Used to test whether a new wall reaches into others. The box is a little smaller than the wall.
TEST(GenericUtils, CollidersIntersectByTheTurnedBox) {
  TestGame game;
  engine::BoxCollider &wall = MakeBox({0, 0, 0}, {10, 1, 1}), &post = MakeBox({0, 0, 5}, {1, 1, 1});
  EXPECT_FALSE(GenericUtils::ColliderIntersect(wall, post, 1));
  wall.transform->SetRotation(Quaternion::Euler(0, 90, 0));
  EXPECT_TRUE(GenericUtils::ColliderIntersect(wall, post, 1));
  EXPECT_FALSE(GenericUtils::ColliderIntersect(wall, post, 0.8f));
  const auto [size, corners] = GenericUtils::GetActualSizeBoundsPoints(wall);
  EXPECT_EQ(size, Vector3(10, 1, 1));
  EXPECT_NEAR(std::abs(corners[7].z - corners[0].z), 10, 1e-4f);
  post.SetEnabled(false);
  EXPECT_FALSE(GenericUtils::ColliderIntersect(wall, post, 1));
}
