// What shiny surfaces mirror: the surroundings of the nearest ReflectionProbe, as a cube map. One side is drawn in each
// frame, into a second cube, which takes the place of the first when it is complete.
#pragma once

#include <optional>

#include "device/Gl.h"
#include "device/Pass.h"
#include "engine/view/RenderView.h"

namespace device {

class Reflections {
 public:
  // The side to draw in this frame; none while the cube is good as it is. With Quality::reflectionProbes it never is as
  // long as something shiny is to be seen.
  std::optional<engine::RenderView> NextSide(const engine::Vector3& eye, const PassBlock& light, bool isSeen);
  int BeginSide();  // draws into it from here on; says how many pixels it is wide and high
  void EndSide();

  GLuint Cube() const { return shown_.texture; }
  const engine::Vector4& Place() const { return shown_.place; }  // of the probe; w: its range, 0 while there is none

 private:
  struct EnvironmentMap {
    EnvironmentMap() { Resize(8); }
    void Resize(int pixels);
    GlTexture texture;
    int size = 0;
    int32_t probe = 0;  // its instance id
    engine::Vector4 place;
    engine::Vector3 light;  // in which they were drawn
  };

  EnvironmentMap shown_, next_;
  int side_ = 0;  // of the next ones
  GlFramebuffer framebuffer_ = GlFramebuffer::Make();
  GlRenderbuffer depth_;
  int depthSize_ = 0;
};

}  // namespace device
