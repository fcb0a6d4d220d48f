#include "presentation/control/camera/FollowCamera.h"

#include <gtest/gtest.h>

#include "engine/physics/Colliders3D.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;

namespace {

// A camera behind a hero on a wide floor.
class FollowCameraTest : public testing::Test {
 protected:
  FollowCameraTest() {
    AddBox({0, -1, 0}, {200, 2, 200});
    eye.nearClipPlane = 0.1f;
    eye.SetAspect(2);
    camera.target = &hero;
    camera.targetOffset = {0, 1.5f, 0};
    camera.zoomDistance = 6;
    camera.enableWallHitSpring = true;
  }
  static GameObject& AddBox(const Vector3& position, const Vector3& size) {
    GameObject& box = engine::CreateObject("Box");
    box.transform.SetPosition(position);
    box.AddComponent<engine::BoxCollider>().SetSize(size);
    return box;
  }
  Vector3 Eye() const { return eye.transform->Position(); }

  TestApp app;
  GameObject& hero = engine::CreateObject("Hero");
  engine::Camera& eye = engine::CreateObject("Camera").AddComponent<engine::Camera>();
  FollowCamera& camera = eye.gameObject->AddComponent<FollowCamera>();
};

}  // namespace

TEST_F(FollowCameraTest, LooksAtItsTargetFromItsPlaceOnTheOrbit) {
  hero.transform.SetPose({10, 0, 20}, Quaternion::Euler(0, 90, 0));
  const struct {
    const char* what;
    float pitch, yaw;
    Vector3 offset;
    bool useTargetYRotation;
    Vector3 eye;
  } cases[] = {
      {"from behind", 0, 0, {0, 1.5f, 0}, false, {10, 1.5f, 14}},
      {"from above", 90, 0, {0, 1.5f, 0}, false, {10, 7.5f, 20}},
      {"turned", 30, 90, {0, 1, 0}, false, {10 - 5.196f, 4, 20}},
      {"over the shoulder", 0, 0, {0.75f, 1, 2}, false, {10.75f, 1, 16}},
      {"as the hero stands", 0, 0, {0, 1.5f, 0}, true, {4, 1.5f, 20}},
  };
  for (const auto& c : cases) {
    camera.xRotation = c.pitch;
    camera.yRotation = c.yaw;
    camera.targetOffset = c.offset;
    camera.useTargetYRotation = c.useTargetYRotation;
    app.Frame();
    EXPECT_LT(Distance(Eye(), c.eye), 0.01f) << c.what << ": " << Eye().x << " " << Eye().y << " " << Eye().z;
  }
  camera.target = nullptr;
  const Vector3 before = Eye();
  app.Frames(10);
  EXPECT_EQ(Eye(), before) << "left alone, it stays";
}

TEST_F(FollowCameraTest, TheShapeOfTheScreenChoosesTheDistance) {
  camera.zoomByAspectRatio = true;
  camera.zoomByAspectRatioSettings.push_back({0, 0, 99});  // never fits
  const struct {
    float width, height, distance;
  } cases[] = {{1920, 1080, 0.0001f}, {2400, 1080, 6}, {1600, 1000, 1.75f}, {1520, 1000, 3}, {1024, 768, 5.5f}};
  for (const auto& c : cases) {
    camera.zoomDistance = 6;
    eye.SetAspect(c.width / c.height);
    app.Frame();
    EXPECT_EQ(camera.zoomDistance, c.distance) << c.width << " x " << c.height;
  }
}

TEST_F(FollowCameraTest, ComesInFrontOfAWallAtOnceAndGoesBackByAndBy) {
  app.Frame();
  EXPECT_NEAR(Eye().z, -6, 0.001f);
  GameObject& wall = AddBox({0, 0, -3}, {20, 20, 1});  // its near side is at -2.5
  app.Frame();
  EXPECT_GT(Eye().z, -2.5f + eye.nearClipPlane) << "the near plane is in front of it too";
  app.Seconds(1);
  EXPECT_NEAR(Eye().z, -2.35f, 0.1f) << "and no closer than it must";

  Destroy(wall);
  Vector3 before = Eye();
  for (int i = 0; i < 120; ++i) {
    app.Frame();
    EXPECT_LE(Eye().z, before.z + 0.001f);
    EXPECT_LT(Distance(Eye(), before), 0.25f) << "it doesn't jump";
    before = Eye();
  }
  EXPECT_NEAR(Eye().z, -6, 0.01f);
  camera.zoomDistance = 9;
  app.Frame();
  EXPECT_NEAR(Eye().z, -9, 0.01f) << "where nothing stands, the player's wish holds at once";
}

// However the player turns, the camera stays inside the hero's room and above the ground.
TEST_F(FollowCameraTest, NeverLeavesTheRoom) {
  hero.transform.SetPosition({1.5f, 0, -1.4f});  // in a corner, touching both walls
  AddBox({2.5f, 2, 0}, {1, 4, 10});
  AddBox({0, 2, -2.3f}, {10, 4, 1});
  AddBox({-4, 2, 0}, {1, 4, 10});
  AddBox({0, 3.5f, 0}, {20, 1, 20});
  for (const float aside : {0.0f, 0.75f, -0.75f}) {
    camera.targetOffset.x = aside;
    for (float yaw = 0; yaw < 360; yaw += 7) {
      for (const float pitch : {-60.0f, -20.0f, 0.0f, 20.0f, 60.0f}) {
        camera.yRotation = yaw;
        camera.xRotation = pitch;
        app.Frame();
        const Vector3 at = Eye();
        EXPECT_TRUE(at.x < 2 && at.x > -3.5f && at.z > -1.8f && at.y > 0 && at.y < 3)
            << "yaw " << yaw << " pitch " << pitch << " aside " << aside << ": " << at.x << " " << at.y << " " << at.z;
      }
    }
  }
}

TEST_F(FollowCameraTest, DoesNotJumpWhenACornerComesBetween) {
  AddBox({0, 2, -4}, {2, 4, 2});
  camera.yRotation = -90;
  app.Frame();
  Vector3 before = Eye();
  float closest = 6;
  for (; camera.yRotation < 90; camera.yRotation += 1) {  // 60 degrees a second
    app.Frame();
    EXPECT_LT(Distance(Eye(), before), 0.6f) << camera.yRotation;
    before = Eye();
    closest = std::min(closest, Distance(before, {0, 1.5f, 0}));
  }
  EXPECT_LT(closest, 3);
}

// The player turns quickly past a well. The camera must come in front of it in time and go back smoothly.
TEST_F(FollowCameraTest, SeesCornersComingInFastTurns) {
  AddBox({0, 1, -4}, {1.8f, 2, 1.5f});
  for (const float rate : {30.0f, 60.0f, 144.0f})
    for (const float speed : {60.0f, 180.0f, 360.0f}) {
      camera.yRotation = -90;
      app.Seconds(2);
      float before = 6, most = 0, closest = 6;
      for (; camera.yRotation < 90; camera.yRotation += speed / rate) {
        app.Frame(1 / rate);
        const float now = Distance(Eye(), {0, 1.5f, 0});
        most = std::max(most, std::abs(now - std::exchange(before, now)));
        closest = std::min(closest, now);
      }
      EXPECT_LT(most, 0.8f) << speed << " degrees a second, " << rate << " frames";
      EXPECT_LT(closest, 3.2f);
    }
}

// The hero would cover the crosshair with a wall at that shoulder. Whoever only goes through a door sees no change.
TEST_F(FollowCameraTest, LooksPastTheShoulderThatHasRoom) {
  camera.targetOffset = {1, 1.5f, 0};
  const auto aside = [&](float x, float seconds) {
    hero.transform.SetPosition({x, 0, 0});
    app.Seconds(seconds);
    return Eye().x - x;
  };
  EXPECT_NEAR(aside(0, 1), 1, 0.01f);
  AddBox({2.5f, 2, 0}, {1, 4, 20});
  EXPECT_LT(aside(1.6f, 0.2), 0.4f);
  EXPECT_GT(aside(1.6f, 0), 0) << "as long as it takes to pass a door";
  EXPECT_NEAR(aside(1.6f, 1), -1, 0.1f);
  EXPECT_NEAR(aside(1.1f, 1), -1, 0.1f) << "one step from the wall";
  EXPECT_NEAR(aside(-1, 1.5), 1, 0.1f);
  AddBox({0.3f, 2, 0}, {1, 4, 20});
  const float between = aside(1.4f, 1);
  for (int i = 0; i < 120; ++i) EXPECT_NEAR(aside(1.4f + (i % 2 ? 0.02f : -0.02f), 0.02), between, 0.1f);
}

TEST_F(FollowCameraTest, LooksPastTrunks) {
  engine::GameObject& tree = engine::CreateObject("Tree");
  tree.transform.SetPosition({0, 0, -3});
  tree.AddComponent<engine::CapsuleCollider>().SetHeight(6);
  app.Frames(10);
  EXPECT_NEAR(Eye().z, -6, 0.001f);
}

TEST_F(FollowCameraTest, FollowsSmoothlyButNotThroughHalfTheWorld) {
  camera.smoothFollow = true;
  camera.enableWallHitSpring = false;
  hero.transform.SetPosition({50, 0, 0});
  app.Frame();
  EXPECT_EQ(Eye().x, 50) << "it begins where the hero is";
  hero.transform.SetPosition({51, 0, 0});
  app.Frame(0.05);
  EXPECT_FLOAT_EQ(Eye().x, 50.5f);
  app.Seconds(1);
  EXPECT_NEAR(Eye().x, 51, 0.001f);
  hero.transform.SetPosition({-500, 0, 0});
  app.Frame();
  EXPECT_EQ(Eye().x, -500);
}

namespace {
// A camera behind somebody who stands beside something of the starter game.
struct StarterCamera : testing::Test {
  void Begin(const char* beside, float scale = 1) {
    Instantiate(*app.assets.Load<GameObject>(beside)).transform.SetLocalScale({scale, scale, scale});
    camera.target = &hero;
    camera.targetOffset = {0, 1.8f, 0};
    camera.xRotation = 16;
    camera.zoomDistance = 7;
    camera.enableWallHitSpring = true;
  }
  Vector3 Eye() const { return camera.transform->Position(); }

  TestApp app{{}, {.assets = KALVORA_SOURCE_DIR "/assets"}};
  GameObject& hero = engine::CreateObject("Hero");
  FollowCamera& camera =
      engine::CreateObject("Camera").AddComponent<engine::Camera>().gameObject->AddComponent<FollowCamera>();
};
}  // namespace

// The roof reaches beyond the walls. The camera must not come into the hero's head because of it.
TEST_F(StarterCamera, StaysBehindWhoWalksAlongAHouse) {
  Begin("props/House");
  for (const auto& [position, yaw] : {std::pair(Vector3(3.2f, 0, 0), 0.0f), std::pair(Vector3(0, 0, 3.15f), 90.0f)}) {
    hero.transform.SetPosition(position);
    camera.yRotation = yaw;
    app.Seconds(2);
    EXPECT_NEAR(Distance(Eye(), position + Vector3(0, 1.8f, 0)), 7, 0.1f) << yaw;
  }
}

// What lies flat hides the hero from above, however thick it is: only walls are seen through.
TEST_F(StarterCamera, StaysBelowTheRoof) {
  Begin("entities/buildings/Roof");
  camera.closest = 2.4f;
  camera.xRotation = 70;
  hero.transform.SetPosition({0, -3, 0});
  app.Seconds(2);
  EXPECT_LT(Eye().y, 0);
}

// The tops of its posts and rails are no floors that the camera must stay above.
TEST_F(StarterCamera, TurnsAroundWhoStandsBesideABridge) {
  Begin("props/Bridge", 1.7f);
  camera.closest = 2.4f;
  hero.transform.SetPosition({1.36f, 0.15f, -5.2f});
  for (const float pitch : {-20.0f, 10.0f, 40.0f}) {
    camera.xRotation = pitch;
    camera.yRotation = 0;
    app.Seconds(1);
    Vector3 before = Eye();
    for (; camera.yRotation < 360; camera.yRotation += 4) {  // 240 degrees a second
      app.Frame();
      EXPECT_GT(Distance(Eye(), hero.transform.Position() + Vector3(0, 1.8f, 0)), 2) << camera.yRotation;
      EXPECT_LT(Distance(Eye(), before), 0.9f) << camera.yRotation;
      before = Eye();
    }
  }
}
