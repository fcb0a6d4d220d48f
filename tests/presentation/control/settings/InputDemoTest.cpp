#include "presentation/control/settings/InputDemo.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "presentation/control/input/InputManager.h"
#include "tests/kit/TestApp.h"

using namespace Kalvora;

TEST(TestInputScript, LogsWhatTheControlsOnTheScreenSay) {
  TestApp app;
  engine::CreateObject("Script").AddComponent<TestInputScript>();
  app.Frame();
  std::vector<std::string> told;
  const engine::LogListener listener([&](const engine::LogLine& line) { told.emplace_back(line.text); });
  InputManager::SetButtonDown("Jump");
  InputManager::SetAxis("Horizontal", 0.5f);
  app.Frame();
  InputManager::SetButtonUp("Jump");
  InputManager::SetAxisZero("Horizontal");
  app.Frame();
  EXPECT_EQ(told, (std::vector<std::string>{"Press Jump", "Hold Jump", "hAxis 0.5", "Release Jump"}));
}

TEST(CameraAndInputDemo, WalksTheFigureWhereTheCameraLooks) {
  TestApp app;
  auto& floor = engine::CreateObject("Floor").AddComponent<engine::BoxCollider>();
  floor.SetSize({500, 1, 500});
  floor.transform->SetPosition({0, -0.5f, 0});
  auto& demo = engine::CreateObject("Demo").AddComponent<CameraAndInputDemo>();
  app.Frame();
  demo.character = &engine::CreateObject("Figure").AddComponent<engine::CapsuleMover>();
  demo.character->SetPosition({0, 1.1f, 0});
  demo.controlleringCamera = &engine::CreateObject("Camera").AddComponent<engine::Camera>();
  demo.controlleringCamera->transform->SetRotation(Quaternion::Euler(0, 90, 0));
  InputManager::SetAxisPositive("Vertical");
  app.Frames(30);
  const Vector3 at = demo.character->transform->Position();
  EXPECT_GT(at.x, 1);
  EXPECT_NEAR(at.z, 0, 0.01f);
  EXPECT_TRUE(demo.character->IsGrounded());
}
