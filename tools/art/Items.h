// Things that players carry but that don't lie about in the world: made only to be drawn as icons.
#pragma once
#include <string>

#include "Mesh.h"

namespace art {
struct Item {
  std::string name;
  Mesh mesh;
  vec3 from{0.55f, 0.5f, 1};  // the eye
  float roll = 0;             // degrees, turned in the picture
};
std::vector<Item> Items();
}  // namespace art
