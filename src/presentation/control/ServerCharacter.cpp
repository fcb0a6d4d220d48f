#include "presentation/control/ServerCharacter.h"

#include "engine/object/App.h"
#include "engine/physics/Physics.h"
#include "presentation/control/input/InputManager.h"

namespace Kalvora {

static const engine::Register<ServerCharacter> registered;

void ServerCharacter::Describe(ClassBuilder<ServerCharacter>& character) {
  character
      .Fields<&ServerCharacter::controlCamera, &ServerCharacter::groundingDistance, &ServerCharacter::jumpHeight,
              &ServerCharacter::gravityRate, &ServerCharacter::angularSpeed, &ServerCharacter::moveSpeed>()
      .Needs<engine::RigidBody>();
}

void ServerCharacter::Awake() {
  body_ = gameObject->GetComponent<engine::RigidBody>();
  body_->useGravity = false;  // its own rate applies
  body_->onContact.Add(this, &ServerCharacter::OnContact);
}

void ServerCharacter::OnContact(const engine::BodyContact& contact) {
  if (contact.impulse.y > 0) isGrounded_ = true;
}

void ServerCharacter::Update() {
  moveDirection_ = {};
  if (controlCamera) {
    const engine::Transform& eye = *controlCamera->transform;
    moveDirection_ = eye.Forward() * InputManager::GetAxis("Vertical", false) +
                     eye.Right() * InputManager::GetAxis("Horizontal", false);
    moveDirection_.y = 0;
    moveDirection_ = moveDirection_.Normalized();
  }
  if (moveDirection_ == Vector3{} && isGrounded_) body_->velocity = {0, body_->velocity.y, 0};
  if (!isJumping_) isJumping_ = isGrounded_ && InputManager::GetButtonDown("Jump");
}

void ServerCharacter::FixedUpdate() {
  const float gravity = engine::Physics3D().gravity.y * gravityRate;
  const float rising = body_->velocity.y;
  if (moveDirection_ != Vector3{}) {
    const auto faster = [&](float wanted, float now) {
      return now + std::clamp(wanted * moveSpeed - now, -moveSpeed, moveSpeed);
    };
    body_->velocity.x = faster(moveDirection_.x, body_->velocity.x);
    body_->velocity.z = faster(moveDirection_.z, body_->velocity.z);
    transform->SetRotation(engine::RotateTowards(transform->Rotation(), Quaternion::LookRotation(moveDirection_),
                                                 angularSpeed * engine::App::Current().time.fixedDeltaTime));
  }
  if (isGrounded_ && std::exchange(isJumping_, false))
    body_->velocity.y = std::sqrt(std::max(0.0f, -2 * gravity * jumpHeight));
  if (std::abs(rising) > groundingDistance) isGrounded_ = false;
  body_->AddForce({0, gravity * body_->mass, 0});
}

}  // namespace Kalvora
