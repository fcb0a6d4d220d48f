// The painter of our models: small, exact, without a graphics card. Icons, sprites and contact sheets come from here.
#pragma once
#include "Model.h"
#include "Picture.h"

namespace art {
struct View {
  vec3 from{1, 0.7f, 2};  // direction from the middle of the picture to the eye
  vec3 middle{0};
  float height = 2;  // metres from the lower to the upper edge: lines stay parallel
  vec3 sun{0.5f, 1.f, 0.6f};
  float ambient = 0.6f;
  float rim = 0;    // a bright line where the surface turns away
  int samples = 4;  // squared, for each pixel
};
Picture Draw(const Surface& surface, int width, int height, const View& view);
// Middle and height so that all of it fits into the picture.
View Fit(const Surface& surface, View view, float aspect = 1, float margin = 1.08f);
}  // namespace art
