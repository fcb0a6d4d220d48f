#include "presentation/control/ServerCharacter.h"

#include <gtest/gtest.h>

#include "engine/physics/Colliders3D.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;

// The starter game's observer, with whom a server's host walks about the map unseen. Here it stands on a floor.
class ServerCharacterTest : public testing::Test {
 protected:
  ServerCharacterTest() {
    auto& floor = engine::CreateObject("Floor").AddComponent<engine::BoxCollider>();
    floor.SetSize({100, 1, 100});
    floor.transform->SetPosition({0, -0.5f, 0});
    InputManager::UseMobileInputOnNonMobile() = true;
    app.Seconds(1);
  }
  TestApp app{{}, {.assets = "assets/"}};
  ServerCharacter& observer =
      Instantiate(*app.assets.Load<ServerCharacter>("entities/ServerObserver"), {.position = Vector3{0, 0.2f, 0}});
  engine::RigidBody& body = *observer.gameObject->GetComponent<engine::RigidBody>();
};

TEST_F(ServerCharacterTest, WalksWhereItLooksAndStopsAtOnce) {
  EXPECT_TRUE(observer.IsGrounded());
  const Vector3 forward = observer.controlCamera->transform->Forward();
  InputManager::SetAxis("Vertical", 1);
  app.Seconds(1);
  EXPECT_NEAR(body.velocity.Magnitude(), observer.moveSpeed, 0.5f);
  EXPECT_GT(Dot(observer.transform->Position(), forward), 5);
  InputManager::SetAxis("Vertical", 0);
  app.Frames(2);
  EXPECT_NEAR(body.velocity.Magnitude(), 0, 0.3f);
}

TEST_F(ServerCharacterTest, JumpsFromTheGroundAlone) {
  const auto press = [&] {
    InputManager::SetButtonDown("Jump");
    app.Frames(2, 0.02);
    InputManager::SetButtonUp("Jump");
  };
  press();
  EXPECT_NEAR(body.velocity.y, 6.26f, 0.4f);
  app.Frames(10, 0.02);
  press();
  EXPECT_LT(body.velocity.y, 6);
  float highest = 0;
  for (int i = 0; i < 100; ++i) {
    app.Frame(0.02);
    highest = std::max(highest, observer.transform->Position().y);
  }
  EXPECT_NEAR(highest, observer.jumpHeight, 0.15f);
  EXPECT_TRUE(observer.IsGrounded());
}
