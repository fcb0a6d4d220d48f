#include "engine/base/Log.h"
#include "engine/physics/Colliders3D.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Text.h"
#include "engine/view/Camera.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/SpriteRenderer.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/utils/Commands.h"
#include "ui/framework/utils/Fades.h"
#include "ui/framework/utils/Placement.h"
#include "ui/framework/utils/Scenery.h"

using namespace Kalvora;
using engine::CreateObject;

static void ExpectNear(const Vector3& a, const Vector3& b) {
  EXPECT_NEAR(Distance(a, b), 0, 0.01f) << a.x << " " << a.y << " " << a.z << " instead of " << b.x << " " << b.y << " "
                                        << b.z;
}

TEST(WorldUtils, AWheelTurnsAllTheWayRound) {
  TestApp app;
  auto& wheel = CreateObject("Wheel").AddComponent<AutoRotate>();
  wheel.eulerAngles = {90, 0, 0};
  app.Seconds(1.5);
  ExpectNear(wheel.transform->Forward(), (Vector3{0, -1, -1}).Normalized());
  wheel.transform->SetRotation(Quaternion::Euler(0, 90, 0));  // goes on from wherever other code has turned it
  wheel.eulerAngles = {0, 90, 0};
  app.Seconds(1);
  ExpectNear(wheel.transform->Forward(), {0, 0, -1});
}

TEST(WorldUtils, ThingsKeepTheirPlaceInTheWorld) {
  TestApp app;
  GameObject& parent = CreateObject("Parent");
  parent.transform.SetLocalScale({2, 0, 4});
  GameObject& child = CreateObject("Child", &parent);
  child.AddComponent<FixScale>().scale = {3, 3, 0};
  child.AddComponent<FixRotation>().eulerAngles = {0, 90, 0};
  parent.transform.SetRotation(Quaternion::Euler(0, 45, 0));
  auto& lower = CreateObject("Lower").AddComponent<SortSpriteOrderY>();
  auto& picture = lower.gameObject->AddComponent<engine::SpriteRenderer>();
  lower.Awake();
  auto& sign = CreateObject("Sign").AddComponent<Billboard>();
  app.Frame();  // there is no camera yet
  ExpectNear(sign.transform->Forward(), Vector3::Forward());
  CreateObject("Camera").AddComponent<engine::Camera>().transform->SetRotation(Quaternion::Euler(20, 30, 0));
  const std::pair<float, int> orders[] = {{1.234f, -123}, {-0.5f, 50}};
  for (const auto& [y, order] : orders) {
    lower.transform->SetPosition({0, y, 0});
    app.Frame();
    EXPECT_EQ(picture.sortingOrder, order);
  }
  ExpectNear(child.transform.LocalScale(), {1.5f, 1, 1});
  ExpectNear(child.transform.Forward(), Vector3::Right());
  ExpectNear(sign.transform->Forward(), Quaternion::Euler(20, 30, 0) * Vector3::Forward());
}

TEST(WorldUtils, ALabelIsReadableFromNearAndFar) {
  TestApp app;
  auto& camera = CreateObject("Camera").AddComponent<engine::Camera>();
  auto& label = CreateObject("Label").AddComponent<Billboard>();
  label.transform->SetLocalScale({2, 2, 2});
  label.Awake();
  label.nearestFullSize = 8;
  label.farthestFullSize = 12;
  for (const auto& [distance, scale] :
       {std::pair{4.0f, 1.0f}, {8.0f, 2.0f}, {10.0f, 2.0f}, {12.0f, 2.0f}, {24.0f, 4.0f}}) {
    label.transform->SetPosition({3, 0, distance});  // only the depth counts
    app.Frame();
    ExpectNear(label.transform->LocalScale(), {scale, scale, scale});
  }
  label.transform->SetPosition({0, 0, -5});
  app.Frame();
  EXPECT_GT(label.transform->LocalScale().x, 0);
  camera.orthographic = true;
  label.transform->SetPosition({0, 0, 2});
  label.transform->SetLocalScale({2, 2, 2});
  app.Frame();
  ExpectNear(label.transform->LocalScale(), {2, 2, 2});
}

TEST(WorldUtils, ASignIsSeenAsAWholeOrNotAtAll) {
  TestWindow window(R"({ "name": "Bars", "anchor": "top-left", "Image": {}, "size": [300, 100] })");
  const auto& camera = CreateObject("Camera").AddComponent<engine::Camera>();
  GameObject& sign = engine::Instantiate(*window.assets.Load<GameObject>("ui/hud/labels/Label"));
  sign.FindChild("Lines/Title")->GetComponent<engine::Text>()->SetText("Graveyard (level 13)");
  sign.AddComponent<SignFade>().words = sign.FindChild("Lines/Title")->GetComponent<engine::Rectangle>();
  const struct {
    const char* what;
    Vector2 at;
    float alpha;
  } cases[] = {
      {"in the middle", {640, 360}, 1},     {"half under the bars", {320, 660}, 0},
      {"beside them", {450, 660}, 1},       {"half beyond the edge", {1270, 360}, 0},
      {"below the screen", {640, -100}, 0}, {"below the bars", {200, 520}, 1},
  };
  for (const auto& [what, at, alpha] : cases) {
    sign.transform.SetPosition(camera.ScreenToWorldPoint({at.x, at.y, 20}));
    window.Seconds(1);
    EXPECT_EQ(sign.GetComponent<engine::GroupAlpha>()->alpha, alpha) << what;
  }
}

TEST(WorldUtils, ABeamSpansTwoObjects) {
  TestApp app;
  GameObject &from = CreateObject("From"), &to = CreateObject("To");
  auto& beam = CreateObject("Beam").AddComponent<SetTransformByTwoTransforms>();
  beam.Set();
  beam.transform1 = &from;
  beam.transform2 = &to;
  to.transform.SetPosition({4, 0, 0});
  beam.Set();
  ExpectNear(beam.transform->Position(), {2, 0, 0});
  ExpectNear(beam.transform->Forward(), Vector3::Right());
  ExpectNear(beam.transform->Up(), Vector3::Forward());
}

TEST(WorldUtils, ThePlayerTurnsAFigureWithThePointer) {
  TestApp app;
  Hand hand(app);
  CreateObject("Camera").AddComponent<engine::Camera>();
  GameObject& figure = CreateObject("Figure");
  figure.transform.SetPosition({0, 0, 5});
  figure.AddComponent<engine::BoxCollider>();
  figure.AddComponent<RotateCharacter>();
  app.Frame();
  const engine::LogCapture log;
  hand.MoveTo({640, 360});
  hand.Press();
  hand.MoveTo({700, 330});  // 60 to the right, 30 down
  ExpectNear(figure.transform.Forward(), Quaternion::Euler(0, -15, 0) * Vector3::Forward());
  hand.Release();
  hand.MoveTo({800, 300});
  ExpectNear(figure.transform.Forward(), Quaternion::Euler(0, -15, 0) * Vector3::Forward());
}

TEST(WorldUtils, AnObjectFadesInMaterialsOfItsOwn) {
  TestApp app;
  auto& shared = app.assets.Create<engine::Material>("Stone");
  shared.color = {0.5f, 0.25f, 1, 1};
  shared.alphaCutoff = 0.5f;
  GameObject& stone = CreateObject("Stone");
  auto& renderer = CreateObject("Part", &stone).AddComponent<engine::MeshRenderer>();
  renderer.SetMaterials({&shared, nullptr});
  auto& fade = stone.AddComponent<SimpleFadeStandardMaterial>();
  const auto now = [&]() -> const engine::Material& { return *renderer.MaterialOf(0); };
  EXPECT_EQ(now().blend, engine::MaterialBlend::Opaque);
  EXPECT_EQ(now().alphaCutoff, 0.5f);
  fade.FadeOut();
  app.Seconds(2.5);
  EXPECT_EQ(now().blend, engine::MaterialBlend::Alpha);
  EXPECT_EQ(now().alphaCutoff, 0);
  EXPECT_EQ(now().color.g, 0.25f);
  EXPECT_NEAR(now().color.a, 0.5f, 0.01f);
  fade.FadeIn();  // goes on from where it is
  app.Seconds(2.6);
  EXPECT_EQ(now().color.a, 1);
  EXPECT_EQ(now().blend, engine::MaterialBlend::Opaque);
  EXPECT_EQ(shared.color.a, 1);
  engine::Destroy(fade);
  app.Frame();
  EXPECT_EQ(&now(), &shared);
}

TEST(WorldUtils, ScenesSayWhatGoesThroughWhat) {
  TestApp app({{"Rules", R"({ "CollisionIgnore": { "ignoreOptions": [
      { "layer1": { "layerIndex": 8 }, "layer2": { "layerIndex": 9 }, "ignore": true }, { "layer1": { "layerIndex": 8 }, "layer2": { "layerIndex": 10 } } ] } })"}});
  engine::Physics3D().SetLayersCollide(8, 10, false);
  engine::Instantiate(*app.assets.Load<GameObject>("Rules"), {.active = true});
  for (engine::PhysicsSpace* space : {&engine::Physics3D(), &engine::Physics2D()}) {
    EXPECT_FALSE(space->LayersCollide(8, 9));
    EXPECT_TRUE(space->LayersCollide(8, 10));
  }
}

TEST(WorldUtils, ButtonsLeadElsewhere) {
  TestApp app({{"scenes/03 Zezavezo Daduva", "{}"}});
  const engine::LogCapture log;
  CreateObject("Link").AddComponent<OpenURL>().Open("file:///etc/passwd");
  EXPECT_TRUE(log.Has("refused to open what is no web address"));
  CreateObject("Next").AddComponent<LoadLevel_1>().NewScene();
  app.Frames(3);
  EXPECT_EQ(app.scenes.Active().Name(), "03 Zezavezo Daduva");
  CreateObject("Quit").AddComponent<ApplicationQuit>().Quit();
  EXPECT_TRUE(app.IsQuitting());
}
