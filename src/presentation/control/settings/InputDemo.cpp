/*
 * Two trial components that turn on the mobile input in Start and poll InputManager in every
 * Update. One writes the jump button and both axes to the log, the other turns the axes into steps
 * of a capsule.
 */
#include "presentation/control/settings/InputDemo.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "presentation/control/input/InputManager.h"

namespace Kalvora {

static const engine::Register<TestInputScript, CameraAndInputDemo> registered;

void TestInputScript::Start() { InputManager::UseMobileInputOnNonMobile() = true; }
void TestInputScript::Update() {
  const auto tell = [](std::string_view text) { engine::LogInfo("TestInputScript", text); };
  if (InputManager::GetButtonDown("Jump")) tell("Press Jump");
  if (InputManager::GetButtonUp("Jump")) tell("Release Jump");
  if (InputManager::GetButton("Jump")) tell("Hold Jump");
  const float hAxis = InputManager::GetAxis("Horizontal", false), vAxis = InputManager::GetAxis("Vertical", false);
  // Axes at rest stay out of the log, which would otherwise grow by two lines a frame.
  if (hAxis != 0) tell(engine::Str("hAxis ", hAxis));
  if (vAxis != 0) tell(engine::Str("vAxis ", vAxis));
}

void CameraAndInputDemo::Describe(ClassBuilder<CameraAndInputDemo>& demo) {
  demo.Fields<&CameraAndInputDemo::character, &CameraAndInputDemo::controlleringCamera,
              &CameraAndInputDemo::moveSpeed>();
}
void CameraAndInputDemo::Start() { InputManager::UseMobileInputOnNonMobile() = true; }
void CameraAndInputDemo::Update() {
  if (!character || !controlleringCamera) return;
  const float seconds = engine::App::Current().time.deltaTime;
  const engine::Transform& eye = *controlleringCamera->transform;
  // Directions are the camera's, not the figure's: the same key leads elsewhere once the camera
  // has turned.
  const Vector3 direction = eye.Forward() * InputManager::GetAxis("Vertical", false) +
                            eye.Right() * InputManager::GetAxis("Horizontal", false);
  const Vector3 velocity = direction * (moveSpeed * 1000 * seconds);
  // It walks on the ground: what the velocity says of up and down is left to gravity.
  fallSpeed_ = character->IsGrounded() ? 0 : fallSpeed_;
  // Gravity is added after the reset on the ground, so standing never piles up speed: at -9.8 and
  // frames of 0.02 s it stays at -0.196, while in the air each frame adds as much again.
  fallSpeed_ += engine::Physics3D().gravity.y * seconds;
  character->Move(Vector3{velocity.x, fallSpeed_, velocity.z} * seconds);
}

}  // namespace Kalvora
