#include "engine/view/Camera.h"
#include "tests/kit/TestWindow.h"
#include "ui/framework/UIFollowWorldPosition.h"

using namespace Kalvora;
using engine::Camera;
using engine::CreateObject;

namespace {

// A label that follows a point in the world, and a camera that looks at the point ten metres ahead.
class Followers : public testing::Test {
 protected:
  Followers() : window(R"({ "name": "Label", "size": [40, 20], "UIFollowWorldObject": {} })") {}

  Vector2 Place() const { return label.transform->Position().XY(); }
  void ExpectSeenAt(const Vector3& point) const {
    const Vector3 seen = camera.WorldToScreenPoint(point);
    EXPECT_NEAR(Place().x, seen.x, 0.01f);
    EXPECT_NEAR(Place().y, seen.y, 0.01f);
  }

  TestWindow window;
  Camera& camera = CreateObject("Camera").AddComponent<Camera>();
  UIFollowWorldPosition& label = window.Get<UIFollowWorldPosition>("Label");
  static constexpr Vector3 AHEAD{1, 0.5f, 10};
};

}  // namespace

TEST_F(Followers, StandWhereThePointIsSeenInEveryWindow) {
  for (const Vector2 size : {Vector2{1280, 720}, Vector2{1920, 1080}, Vector2{800, 900}}) {
    window.Shared<engine::Input>().Feed(engine::WindowResized{engine::ToInt(size.x), engine::ToInt(size.y)});
    window.Frame();
    label.SetTargetPosition(AHEAD);
    ExpectSeenAt(AHEAD);  // in the same frame
    window.Frames(2);
    ExpectSeenAt(AHEAD);
  }
}

TEST_F(Followers, EaseTowardsTheirPlaceAndJumpWhenItIsFar) {
  label.SetTargetPosition(AHEAD);
  const Vector2 from = Place();
  const auto aside = [&](float pixels) {
    const Vector3 seen = camera.WorldToScreenPoint(AHEAD);
    return camera.ScreenToWorldPoint({seen.x + pixels, seen.y, seen.z});
  };
  label.targetPosition = aside(60);
  window.Frame();
  EXPECT_NEAR(Place().x - from.x, 5, 0.05f);  // a twelfth of the way
  label.targetPosition = aside(160);
  window.Frame();
  ExpectSeenAt(aside(160));

  label.damping = 0;
  label.targetPosition = AHEAD;
  window.Frame();
  label.targetPosition = aside(30);
  window.Frame();
  ExpectSeenAt(aside(30));
}

TEST_F(Followers, AreNotShownForWhatIsBehindTheCamera) {
  label.SetTargetPosition(AHEAD);
  label.snapDistance = 1e9f;
  label.targetPosition = {1, 0.5f, -10};
  window.Frame();
  EXPECT_FALSE((engine::Rect{0, 0, 1280, 720}.Contains(Place())));
  label.targetPosition = AHEAD;
  window.Frame();
  ExpectSeenAt(AHEAD);  // jumps there instead of moving in
}

// An object that moves in LateUpdate, after most others.
class Carried : public Described<Carried, Component> {
 public:
  void LateUpdate() override { transform->Translate({0.1f, 0, 0}); }
};

TEST_F(Followers, GoWithAnObjectAsItIsDrawn) {
  GameObject& wolf = CreateObject("Wolf");
  wolf.transform.SetPosition(AHEAD);
  wolf.AddComponent<Carried>();
  label.damping = 0;
  window.Get<UIFollowWorldObject>("Label").SetTargetObject(&wolf);
  window.Frames(3);
  ExpectSeenAt(wolf.transform.Position());

  const Vector2 last = Place();
  engine::Destroy(wolf);
  window.Frames(2);
  EXPECT_EQ(Place(), last);
  engine::Destroy(*camera.gameObject);
  window.Frames(2);  // without a camera it stays
  EXPECT_EQ(Place(), last);
}
