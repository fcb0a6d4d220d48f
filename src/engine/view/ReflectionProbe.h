// What shiny things mirror: water, and whatever a shader asks Reflection() for (assets/shaders/Metal.frag). The device
// draws the surroundings of the probe into a small cube of pictures, a side each frame: again and again with
// Quality::reflectionProbes, or else only when the light has changed.
//
//   { "name": "Pond", "position": [62, 2.5, 60], "ReflectionProbe": { "range": 16 } }
//
// Where several stand, the one nearest to the main camera counts. Without any, shiny things mirror a plain sky.
#pragma once

#include "engine/object/GameObject.h"
#include "engine/view/RenderView.h"

namespace engine {

class ReflectionProbe : public Described<ReflectionProbe, Component> {
 public:
  static void Describe(ClassBuilder<ReflectionProbe>& probe);
  static ReflectionProbe* Nearest(const Vector3& eye);  // null at none

  float range = 20;          // metres to the trees and hills that are to be seen in it
  int32_t resolution = 128;  // pixels along each side of the cube

  // Looks through one of the cube's sides, 0..5, as cube maps have them: +x, -x, +y, -y, +z, -z.
  RenderView ViewOf(int side) const;

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

}  // namespace engine
