#include "engine/view/Camera.h"

#include <gtest/gtest.h>

#include "engine/view/Texture.h"
#include "tests/kit/TestApp.h"

using namespace engine;

namespace {

Camera& MakeCamera() {
  auto& camera = CreateObject("Camera").AddComponent<Camera>();
  camera.transform->SetPose({3, 4, -5}, Quaternion::Euler(20, 30, 0));
  return camera;
}

void ExpectNear(const Vector3& a, const Vector3& b, float error = 0.01f) {
  EXPECT_NEAR(a.x, b.x, error);
  EXPECT_NEAR(a.y, b.y, error);
  EXPECT_NEAR(a.z, b.z, error);
}

}  // namespace

TEST(CameraTest, ScreenPointsAndTheWorldLeadToEachOther) {
  const TestApp app;  // its screen is 1280 x 720
  Camera& camera = MakeCamera();
  for (const bool orthographic : {false, true}) {
    camera.orthographic = orthographic;
    const Vector3 ahead = camera.transform->Position() + camera.transform->Forward() * 7;
    ExpectNear(camera.WorldToScreenPoint(ahead), {640, 360, 7});
    ExpectNear(camera.ScreenToWorldPoint({640, 360, 7}), ahead);

    const Vector3 aside = ahead + camera.transform->Right() * 1.5f + camera.transform->Up() * 0.5f;
    const Vector3 seen = camera.WorldToScreenPoint(aside);
    EXPECT_GT(seen.x, 640) << "right is right, and up is up";
    EXPECT_GT(seen.y, 360);
    ExpectNear(camera.ScreenToWorldPoint(seen), aside);
    const Ray ray = camera.ScreenPointToRay({seen.x, seen.y});
    EXPECT_LT(Cross(aside - ray.origin, ray.direction).Magnitude(), 0.001f);

    const Vector3 drawn = camera.GetRenderView().viewProjection.MultiplyPoint(aside);
    EXPECT_NEAR(drawn.x, seen.x / 640 - 1, 0.001f) << "what is drawn is where rays go";
    EXPECT_NEAR(drawn.y, seen.y / 360 - 1, 0.001f);
  }
  EXPECT_LT(camera.WorldToScreenPoint(camera.transform->Position() - camera.transform->Forward()).z, 0);
}

TEST(CameraTest, AViewportAndATextureHaveTheirOwnAspect) {
  TestApp app;
  Camera& camera = MakeCamera();
  camera.viewport = {0.5f, 0, 0.5f, 1};
  EXPECT_FLOAT_EQ(camera.Aspect(), 640.0f / 720);
  ExpectNear(camera.WorldToScreenPoint(camera.transform->Position() + camera.transform->Forward()), {960, 360, 1});
  Texture& map = app.assets.Create<Texture>("Map");
  map.MakeTarget(200, 100);
  camera.SetTargetTexture(&map);
  EXPECT_FLOAT_EQ(camera.Aspect(), 1);
  camera.SetAspect(3);
  EXPECT_FLOAT_EQ(camera.Aspect(), 3);
}

TEST(CameraTest, TheMainOneIsTaggedAndDrawsToTheScreen) {
  TestApp app({{"scenes/Two", R"({ "objects": [
    { "name": "Plain", "Camera": {} },
    { "name": "Map", "tag": "MainCamera", "Camera": { "targetTexture": "Map" } },
    { "name": "Main", "tag": "MainCamera", "Camera": { "cullingMask": ["!Water"] } } ] })"},
               {"Map", R"({ "class": "Texture" })"}});
  EXPECT_EQ(Camera::Main(), nullptr);
  ASSERT_TRUE(app.scenes.LoadNow("Two"));
  EXPECT_EQ(Camera::Main()->Name(), "Main");
  EXPECT_EQ(Camera::Main()->cullingMask.value, ~(1 << Layers::WATER));
  Camera::Main()->gameObject->SetActive(false);
  EXPECT_EQ(Camera::Main()->Name(), "Plain");
}

TEST(CameraTest, SharpEdgesOfShadowsStandStillWhileTheCameraMoves) {
  const TestApp app;
  Camera& camera = MakeCamera();
  const Vector3 sun = Vector3{0.4f, 1, 0.3f}.Normalized(), thing{3, 0, 2};
  Vector3 grid;
  const auto texel = [&] { return ShadowView(camera, sun, 40, 2048, grid).viewProjection.MultiplyPoint(thing) * 1024; };
  const Vector3 before = texel();
  camera.transform->SetPose({13.7f, 4.1f, -14.2f}, Quaternion::Euler(10, 350, 0));
  const Vector3 moved = texel() - before;
  EXPECT_NEAR(moved.x, std::round(moved.x), 0.02f);
  EXPECT_NEAR(moved.y, std::round(moved.y), 0.02f);
  EXPECT_LT(std::abs(texel().x), 1024) << "it stays on the map";
}

TEST(CameraTest, SharpEdgesOfShadowsHardlyCrawlWhileTheSunMoves) {
  constexpr float DEGREES_A_FRAME = 0.005f;
  const TestApp app;
  Camera& camera = MakeCamera();
  camera.transform->SetPosition({-90, 5, 120});
  const Vector3 thing = camera.transform->Position() + Vector3{3, -2, 4}, sun = Vector3{0.4f, 1, 0.3f}.Normalized();
  Vector3 grid;
  const auto texel = [&](int frame) {
    const Vector3 way = Quaternion::Euler(DEGREES_A_FRAME * static_cast<float>(frame), 0, 0) * sun;
    return ShadowView(camera, way, 40, 2048, grid).viewProjection.MultiplyPoint(thing) * 1024;
  };
  float crawled = 0;  // texels
  for (int frame = 0; frame < 10; ++frame) {
    const Vector3 moved = texel(frame + 1) - texel(frame);
    crawled += std::abs(moved.x - std::round(moved.x)) + std::abs(moved.y - std::round(moved.y));
  }
  EXPECT_LT(crawled, 1);
}
