#include "presentation/control/camera/FollowCameraControls.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/physics/Colliders3D.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;
using engine::KeyCode;

static FollowCameraControls& AddControls(GameObject* target = nullptr) {
  auto& controls =
      engine::CreateObject("Camera").AddComponent<engine::Camera>().gameObject->AddComponent<FollowCameraControls>();
  controls.target = target;
  return controls;
}

TEST(FollowCameraControlsTest, AShotKicksTheViewAndItComesBack) {
  TestApp app;
  FollowCameraControls& camera = AddControls();
  app.Frame();
  camera.Recoil(2, 1);
  app.Frame();
  EXPECT_FLOAT_EQ(camera.xRotation, -2);
  EXPECT_FLOAT_EQ(camera.yRotation, 1);
  app.Frame();
  EXPECT_FLOAT_EQ(camera.xRotation, -3.5f) << "a quarter less in each frame";
  EXPECT_FLOAT_EQ(camera.yRotation, 1.75f);
  app.Seconds(2);
  EXPECT_NEAR(camera.xRotation, 0, 0.05f);
  EXPECT_NEAR(camera.yRotation, 0, 0.05f);
}

TEST(FollowCameraControlsTest, AShotKicksTheViewEquallyFarAtAnyFrameRate) {
  const auto peak = [](double framesASecond) {
    TestApp app;
    FollowCameraControls& camera = AddControls();
    app.Frame();
    camera.Recoil(3, 0);
    float highest = 0;
    for (int i = 0; i < framesASecond; ++i) {
      app.Frame(1 / framesASecond);
      highest = std::max(highest, -camera.xRotation);
    }
    EXPECT_NEAR(camera.xRotation, 0, 0.1f) << framesASecond;
    return highest;
  };
  for (const double rate : {20.0, 30.0, 144.0}) EXPECT_NEAR(peak(rate), peak(60), 0.1f) << rate;
}

TEST(FollowCameraControlsTest, AnglesWrapOnceAndKeepTheirLimits) {
  const struct {
    float angle, min, max, result;
  } cases[] = {{362, -360, 360, 2}, {-365, -360, 360, -5}, {359, -360, 360, 359}, {95, -20, 80, 80}, {5, 9, 3, 9}};
  for (const auto& c : cases)
    EXPECT_EQ(FollowCameraControls::ClampAngleBetweenMinAndMax(c.angle, c.min, c.max), c.result) << c.angle;

  TestApp app;
  FollowCameraControls& camera = AddControls();
  app.Frame();
  camera.xRotation = 359;
  camera.xRotationVelocity = -3;
  camera.limitZoomDistance = true;
  camera.minZoomDistance = 2, camera.maxZoomDistance = 8;
  for (const auto& [wanted, distance] : {std::pair{99.0f, 8.0f}, {0.0f, 2.0f}}) {
    camera.zoomDistance = wanted;
    app.Frame();
    EXPECT_EQ(camera.zoomDistance, distance);
  }
  EXPECT_EQ(camera.xRotation, 2);
}

// Uses the camera and keys of the starter game.
TEST(FollowCameraControlsTest, MouseKeysAndFingersTurnItAndMoveItNearer) {
  const auto feed = [](auto event) { engine::Input::Current().Feed(event); };
  const struct {
    const char* with;
    std::function<void()> eachFrame;
  } ways[] = {
      {"mouse",
       [&] {
         feed(engine::PointerMoved{{5, 5}, {20, 10}});
         feed(engine::WheelTurned{{0, 0.1f}});
       }},
      {"keys",
       [&] {
         for (const KeyCode key : {KeyCode::PageDown, KeyCode::End, KeyCode::PageUp}) feed(engine::KeyPressed{key});
       }},
      {"fingers",
       [&] {
         engine::Input::Current().platform = engine::Platform::Mobile;
         InputManager::SetAxis("Mouse X", 0.5f);
         InputManager::SetAxis("Mouse Y", 0.25f);
         InputManager::SetAxis("Mouse ScrollWheel", -0.01f);
       }},
  };
  for (const auto& way : ways) {
    TestApp app({}, {.assets = "assets/"});
    auto& camera = Instantiate(*app.assets.Load<FollowCameraControls>("cameras/Gameplay"));
    app.Frame();
    const float pitch = camera.xRotation, yaw = camera.yRotation, distance = camera.zoomDistance;
    for (int i = 0; i < 20; ++i) {
      way.eachFrame();
      app.Frame();
    }
    EXPECT_GT(camera.yRotation, yaw + 5) << way.with;
    EXPECT_LT(camera.xRotation, pitch - 2) << way.with;
    EXPECT_LT(camera.zoomDistance, distance - 0.2f) << way.with;
  }
}

TEST(FollowCameraControlsTest, KeysAndWhatIsSmoothGoTheSameWayAtAnyFrameRate) {
  float yaws[2], pitches[2], distances[2];
  for (const int i : {0, 1}) {
    const int framesPerSecond = i == 0 ? 30 : 120;
    TestApp app({}, {.assets = "assets/"});
    auto& camera = Instantiate(*app.assets.Load<FollowCameraControls>("cameras/Gameplay"));
    app.Frame();
    camera.smoothRotateX = true;
    engine::Input::Current().Feed(engine::PointerMoved{{}, {0, 20}});
    engine::Input::Current().Feed(engine::KeyPressed{KeyCode::PageDown});
    engine::Input::Current().Feed(engine::WheelTurned{{0, 1}});
    app.Frames(framesPerSecond, 1.0 / framesPerSecond);
    yaws[i] = camera.yRotation;
    pitches[i] = camera.xRotation;
    distances[i] = camera.zoomDistance;
  }
  EXPECT_NEAR(yaws[0], yaws[1], 4);
  EXPECT_NEAR(pitches[0], pitches[1], 0.5f);
  EXPECT_NEAR(distances[0], distances[1], 0.05f);
  EXPECT_LT(distances[0], 6.5f);
}

TEST(FollowCameraControlsTest, WithASmoothingOfNothingItStandsStillAtOnce) {
  TestApp app;
  FollowCameraControls& camera = AddControls();
  camera.smoothRotateX = camera.smoothRotateY = camera.smoothZoom = true;
  camera.rotateXSmoothing = camera.rotateYSmoothing = camera.zoomSmoothing = camera.recoilSmoothing = 0;
  app.Frame();
  camera.xRotationVelocity = camera.yRotationVelocity = camera.zoomVelocity = 1;
  camera.Recoil(3, 3);
  app.Frames(30, 1.0 / 30);
  EXPECT_FLOAT_EQ(camera.xRotation, -1) << "as far as the hand has moved, at any frame rate";
  EXPECT_FLOAT_EQ(camera.yRotation, 1);
  EXPECT_NEAR(camera.zoomDistance, 1, 0.001f);
}

TEST(FollowCameraControlsTest, ThePreferencesKeepHowThePlayerLooks) {
  TestApp app;
  FollowCameraControls& camera = AddControls();
  camera.isSaveCamera = true;
  camera.savePrefsPrefix = "TEST";
  camera.startXRotation = 20;
  camera.startZoomDistance = 5;
  app.Frame();
  EXPECT_EQ(camera.xRotation, 20);
  camera.yRotation = 70;
  app.Frame();
  EXPECT_FALSE(app.preferences.Has("TEST_YRotation")) << "the disk has work with every look around";
  DestroyNow(*camera.gameObject);
  EXPECT_EQ(app.preferences.GetFloat("TEST_YRotation"), 70);
  FollowCameraControls& next = AddControls();
  next.isSaveCamera = true;
  next.savePrefsPrefix = "TEST";
  app.Frame();
  EXPECT_EQ(next.xRotation, 20);
  EXPECT_EQ(next.yRotation, 70);
  EXPECT_EQ(next.zoomDistance, 5);

  app.preferences.SetText("TEST_Place", "Another");
  FollowCameraControls& elsewhere = AddControls();
  elsewhere.isSaveCamera = true;
  elsewhere.savePrefsPrefix = "TEST";
  elsewhere.startYRotation = 180;
  app.Frame();
  EXPECT_EQ(elsewhere.xRotation, 20);
  EXPECT_EQ(elsewhere.yRotation, 180) << "where he looked there says nothing here";
}

namespace {
struct PassesOver : IAimAssistAvoidanceListener, engine::Object {
  bool AvoidAimAssist(const engine::PhysicsHit& hit) override { return hit.Object()->name == "Friend"; }
};
}  // namespace

TEST(FollowCameraControlsTest, HelpsToAimAtTheNearestThatCounts) {
  const struct {
    const char* what;
    std::vector<std::pair<const char*, Vector3>> things;
    float yaw;  // where the view turns to
  } cases[] = {
      {"an enemy almost in the middle", {{"Enemy", {0.6f, 0, 8}}}, 4.29f},
      {"a friend is passed over", {{"Friend", {-0.5f, 0, 5}}, {"Enemy", {0.6f, 0, 8}}}, 4.29f},
      {"an enemy behind a wall", {{"Wall", {0, 0, 5}}, {"Enemy", {0.6f, 0, 8}}}, 0},
      {"one in sight beside him", {{"Wall", {-0.6f, 0, 3}}, {"Enemy", {-0.8f, 0, 6}}, {"Enemy", {0.6f, 0, 8}}}, 4.29f},
      {"ground that is only grazed", {{"Wall", {0, -0.95f, 5}}, {"Enemy", {0.6f, 0, 8}}}, 4.29f},
      {"what is too close", {{"Enemy", {0.6f, 0, 2}}}, 0},
      {"what is too far", {{"Enemy", {0.6f, 0, 20}}}, 0},
  };
  for (const auto& c : cases) {
    TestApp app;
    PassesOver listener;
    GameObject& hero = engine::CreateObject("Hero");
    FollowCameraControls& camera = AddControls(&hero);
    camera.enableAimAssist = true;
    camera.aimAssistLayerMask = {1 << 8 | 1 << 0};
    camera.aimAssistObstacleLayerMask = {1 << 0};
    camera.aimAssistAvoidanceListener = &listener;
    for (const auto& [name, position] : c.things) {
      GameObject& thing = engine::CreateObject(name);
      thing.layer = std::string_view(name) == "Wall" ? 0 : 8;
      thing.transform.SetPosition(position);
      thing.AddComponent<engine::SphereCollider>();
    }
    app.Seconds(1);
    EXPECT_NEAR(camera.yRotation, c.yaw, 0.1f) << c.what;
  }
}
