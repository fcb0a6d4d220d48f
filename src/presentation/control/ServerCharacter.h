// An invisible observer, to move around the map at a server with a screen.
//
//   { "RigidBody": { "freezeRotation": true }, "CapsuleCollider": { ... }, "ServerCharacter": { "controlCamera": "#Eye" } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/physics/RigidBody.h"
#include "engine/view/Camera.h"

namespace Kalvora {

class ServerCharacter : public Described<ServerCharacter, Component> {
 public:
  static void Describe(ClassBuilder<ServerCharacter>& character);
  Ref<engine::Camera> controlCamera;  // forward is where it looks; without one it only falls and jumps
  float groundingDistance = 0.1f;     // rising or falling faster than this, it is in the air
  float jumpHeight = 2;
  float gravityRate = 1;     // of the world's
  float angularSpeed = 120;  // degrees a second
  float moveSpeed = 8;

  bool IsGrounded() const { return isGrounded_; }

 protected:
  void Awake() override;
  void Update() override;
  void FixedUpdate() override;

 private:
  void OnContact(const engine::BodyContact& contact);

  Ref<engine::RigidBody> body_;
  Vector3 moveDirection_;
  bool isJumping_ = false;  // at the next physics step
  bool isGrounded_ = false;
};

}  // namespace Kalvora
