// Two components to try the controls on the screen with a keyboard at hand: one writes what is pressed into the log,
// one walks a figure about.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/view/Camera.h"

namespace Kalvora {

class TestInputScript : public Described<TestInputScript, Component> {
 protected:
  void Start() override;
  void Update() override;
};

class CameraAndInputDemo : public Described<CameraAndInputDemo, Component> {
 public:
  static void Describe(ClassBuilder<CameraAndInputDemo>& demo);
  Ref<engine::CapsuleMover> character;
  Ref<engine::Camera> controlleringCamera;
  float moveSpeed = 5;

 protected:
  void Start() override;
  void Update() override;

 private:
  float fallSpeed_ = 0;
};

}  // namespace Kalvora
