// Keeps its camera's picture in one shape, between bars where the screen has another: 16 by 9, say.
//
//   { "Camera": {}, "ResponsiveCamera": { "targetWidth": 16, "targetHeight": 9 } }
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"
#include "engine/view/Camera.h"

namespace Kalvora {

class ResponsiveCamera : public Described<ResponsiveCamera, Component> {
 public:
  static void Describe(ClassBuilder<ResponsiveCamera>& camera);
  float targetWidth = 0, targetHeight = 0;  // while one is 0, the camera keeps what it has

 protected:
  void LateUpdate() override;

 private:
  Ref<engine::Camera> tempCamera_;
};

}  // namespace Kalvora
