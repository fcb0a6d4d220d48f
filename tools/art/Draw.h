// Draws our models without a graphics card, for icons, sprites and contact sheets.
#pragma once
#include "Model.h"
#include "Picture.h"

namespace art {
struct View {
  vec3 from{1, 0.7f, 2};  // direction from the picture's middle to the viewer
  vec3 middle{0};
  float height = 2;  // metres that the picture shows from top to bottom; there is no perspective
  vec3 sun{0.5f, 1.f, 0.6f};
  float ambient = 0.6f;
  float rim = 0;    // brightness of a line along the outline
  int samples = 4;  // samples per pixel in each direction
};
Picture Draw(const Surface& surface, int width, int height, const View& view);
// The view that shows the whole surface.
View Fit(const Surface& surface, View view, float aspect = 1, float margin = 1.08f);
}  // namespace art
