#include <gtest/gtest.h>

#include "combat/BaseMonsterCharacterEntity.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Colliders3D.h"
#include "presentation/control/camera/CameraRotationSpeedScaleSetting.h"
#include "presentation/control/camera/DefaultMinimapCameraController.h"
#include "presentation/control/camera/MinimapRotationSetting.h"
#include "presentation/control/camera/ResponsiveCamera.h"
#include "presentation/control/camera/ShooterGameplayCameraController.h"
#include "tests/kit/TestGame.h"
#include "world/player/BasePlayerCharacterEntity.h"

using namespace Kalvora;
using Mode = MinimapRotationSetting::ECameraRotationMode;

static FollowCameraControls& MakeTemplate(engine::App& app) {
  GameObject& object = app.assets.CreateTemplate("Camera");
  object.AddComponent<engine::Camera>();
  object.SetActive(true);
  return object.AddComponent<FollowCameraControls>();
}

TEST(CameraControllers, MakeOneCameraThatFollowsAndGoesWithThem) {
  TestApp app;
  auto& controller = engine::CreateObject("Controller").AddComponent<DefaultGameplayCameraController>();
  controller.gameplayCameraPrefab = &MakeTemplate(app);
  controller.gameplayCameraPrefab->rotationSpeedScale = 3;
  controller.InitialCameraControls();
  const Ref<FollowCameraControls> camera = controller.CameraControls();
  ASSERT_TRUE(camera);
  GameObject& hero = engine::CreateObject("Hero");
  hero.transform.SetPosition({3, 0, 0});
  controller.SetFollowingEntityTransform(&hero);
  app.preferences.SetFloat("DEFAULT_CAMERA_ROTATION_SPEED_SCALE", 0.5f);
  app.Frames(2);
  EXPECT_EQ(camera->rotationSpeedScale, 1.5f) << "half as fast as designed";
  EXPECT_EQ(app.scenes.FindAll<FollowCameraControls>().size(), 1u);
  EXPECT_EQ(controller.CameraTransform()->transform.Position().x, 3);
  controller.SetMaxZoomDistance(12);
  EXPECT_EQ(camera->maxZoomDistance, 12);
  Destroy(*controller.gameObject);
  app.Frame();
  EXPECT_FALSE(camera);
}

TEST(CameraControllers, WithoutATemplateThereIsNoCamera) {
  TestApp app;
  const engine::LogCapture log;
  auto& gameplay = engine::CreateObject("Gameplay").AddComponent<ShooterGameplayCameraController>();
  auto& minimap = engine::CreateObject("Minimap").AddComponent<DefaultMinimapCameraController>();
  app.Frames(2);
  EXPECT_TRUE(!gameplay.IsEnabled() && !minimap.IsEnabled());
  gameplay.SetCurrentZoomDistance(4);
  gameplay.Recoil(1, 1);
  EXPECT_EQ(gameplay.CurrentZoomDistance(), 0);
  EXPECT_TRUE(!gameplay.Camera() && !minimap.Camera());
}

TEST(CameraControllers, TheMapTurnsAsThePlayerWants) {
  TestApp app;
  auto& controller = engine::CreateObject("Controller").AddComponent<DefaultMinimapCameraController>();
  controller.minimapCameraPrefab = &MakeTemplate(app);
  GameObject &hero = engine::CreateObject("Hero"), &eye = engine::CreateObject("Eye");
  hero.transform.SetRotation(Quaternion::Euler(0, 30, 0));
  eye.transform.SetRotation(Quaternion::Euler(20, 200, 0));
  controller.SetFollowingEntityTransform(&hero);
  controller.SetFollowingGameplayCameraTransform(&eye);
  MinimapRotationSetting::SetLockYRotation(90);
  const std::pair<Mode, float> cases[] = {
      {Mode::LockRotation, 90}, {Mode::FollowCharacterRotation, 30}, {Mode::FollowGameplayCameraRotation, 200}};
  for (const auto& [mode, yaw] : cases) {
    MinimapRotationSetting::SetCameraRotationMode(mode);
    app.Frames(2);
    EXPECT_NEAR(controller.CameraTransform()->transform.EulerAngles().y, yaw, 0.1f);
  }
}

TEST(CameraSettings, AToggleShowsWhetherItsModeHolds) {
  TestApp app;
  const auto add = [](Mode mode, int32_t yaw) -> engine::Toggle& {
    GameObject& object = engine::CreateObject("Toggle");
    auto& setting = object.AddComponent<MinimapRotationSetting>();
    setting.cameraRotationMode = mode;
    setting.lockYRotation = yaw;
    setting.toggle = &object.AddComponent<engine::Toggle>();
    return *setting.toggle;
  };
  MinimapRotationSetting::SetCameraRotationMode(Mode::FollowCharacterRotation);
  engine::Toggle &same = add(Mode::FollowCharacterRotation, 0), &otherYaw = add(Mode::FollowCharacterRotation, 90),
                 &locked = add(Mode::LockRotation, 45);
  app.Frame();
  EXPECT_TRUE(same.IsOn() && !otherYaw.IsOn() && !locked.IsOn());
  locked.SetOn(true);
  EXPECT_EQ(MinimapRotationSetting::CameraRotationMode(), Mode::LockRotation);
  EXPECT_EQ(MinimapRotationSetting::LockYRotation(), 45);
}

TEST(CameraSettings, SlidersOfOneKeyShareItsSpeed) {
  TestApp app;
  using Setting = CameraRotationSpeedScaleSetting;
  const auto add = []() -> engine::Slider& {
    GameObject& object = engine::CreateObject("Slider");
    auto& setting = object.AddComponent<Setting>();
    setting.slider = &object.AddComponent<engine::Slider>();
    return *setting.slider;
  };
  engine::Slider& first = add();
  app.Frame();
  EXPECT_EQ(first.Value(), 1);
  first.SetValue(0.4f);
  engine::Slider& second = add();
  app.Frame();
  EXPECT_EQ(second.Value(), 0.4f);
  EXPECT_EQ(Setting::GetCameraRotationSpeedScaleByKey("DEFAULT_CAMERA_ROTATION_SPEED_SCALE", 1), 0.4f);
  EXPECT_EQ(Setting::GetCameraRotationSpeedScaleByKey("", 0.7f), 0.7f);
}

TEST(ResponsiveCameraTest, KeepsItsShapeBetweenBars) {
  const struct {
    float width, height;
    engine::Rect viewport;
  } cases[] = {{16, 9, {0, 0, 1, 1}}, {8, 9, {0.25f, 0, 0.5f, 1}}, {32, 9, {0, 0.25f, 1, 0.5f}}, {0, 9, {0, 0, 1, 1}}};
  for (const auto& c : cases) {
    TestApp app;
    engine::Input::Current().Feed(engine::WindowResized{1600, 900});
    auto& camera = engine::CreateObject("Camera").AddComponent<engine::Camera>();
    auto& responsive = camera.gameObject->AddComponent<ResponsiveCamera>();
    responsive.targetWidth = c.width;
    responsive.targetHeight = c.height;
    app.Frame();
    EXPECT_EQ(camera.viewport, c.viewport) << c.width;
  }
}

// ---------------------------------------------------------------- the shooter's

TEST(ShooterCamera, HelpsToAimOnlyAtWhatTheCharacterMayHurt) {
  TestGame game;
  auto& hero = game.Spawn<BasePlayerCharacterEntity>("Hero");
  auto& monster = game.Spawn<BaseMonsterCharacterEntity>("Monster");
  auto& dead = game.Spawn<BaseMonsterCharacterEntity>("Dead");
  auto& scenery = engine::CreateObject("Rock");
  hero.SetCurrentHp(10);
  monster.SetCurrentHp(10);
  dead.SetCurrentHp(0);
  auto& camera = engine::CreateObject("Controller").AddComponent<ShooterGameplayCameraController>();
  camera.gameplayCameraPrefab = &MakeTemplate(game);
  hero.SetLookRotation(Quaternion::Euler(0, 120, 0));
  hero.transform->SetRotation(Quaternion::Euler(0, 120, 0));
  camera.InitialCameraControls();
  camera.Setup(&hero);
  EXPECT_EQ(camera.CameraControls()->aimAssistAvoidanceListener.Get(), &camera);

  const auto avoids = [&](GameObject& object) {
    engine::PhysicsHit hit;
    hit.collider = &object.AddComponent<engine::SphereCollider>();
    return camera.AvoidAimAssist(hit);
  };
  EXPECT_TRUE(avoids(*hero.gameObject));
  EXPECT_TRUE(avoids(*dead.gameObject));
  EXPECT_TRUE(avoids(scenery));
  EXPECT_FALSE(avoids(*monster.gameObject));
  EXPECT_EQ(camera.GetAimAssistLayerMask(), game.instance.characterLayer.Mask());

  game.Frame();
  EXPECT_NEAR(camera.CameraControls()->yRotation, 120, 0.1f) << "it begins behind the character";
}
