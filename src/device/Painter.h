// Draws a frame with OpenGL ES 3.
#pragma once

#include <filesystem>

namespace device {

class Painter {
 public:
  void Draw(int width, int height);
  bool SavePicture(const std::filesystem::path& path, int width, int height) const;
};

}  // namespace device
