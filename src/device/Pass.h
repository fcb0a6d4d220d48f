// What every shader knows of the pass it draws: where from, and in what light.
#pragma once

#include "device/Gl.h"
#include "engine/view/Camera.h"

namespace device {

// As the shaders' block "Pass" has it.
struct PassBlock {
  static constexpr size_t MAX_LAMPS = 12;
  engine::Matrix4x4 viewProjection, shadowMatrix;
  engine::Vector4 eye, sunWay, sunLight, skyLight, groundLight, zenith, horizon, glow, pictureSize;
  engine::Vector4 lampPlaces[MAX_LAMPS], lampLights[MAX_LAMPS];
};

// The light of the scene as it is now, without shadows; seen from nowhere yet.
PassBlock LightOfScene();

}  // namespace device
