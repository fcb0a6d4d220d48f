#include "device/Painter.h"

#include <epoxy/gl.h>
#include <stb/stb_image_write.h>

#include <vector>

#include "engine/base/Files.h"

namespace device {

void Painter::Draw(int width, int height) {
  glViewport(0, 0, width, height);
  glClearColor(0.55f, 0.74f, 0.9f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

bool Painter::SavePicture(const std::filesystem::path& path, int width, int height) const {
  std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;  // the window's own alpha means nothing
  std::string file;
  const auto append = [](void* to, void* data, int size) { static_cast<std::string*>(to)->append(static_cast<char*>(data), static_cast<size_t>(size)); };
  const int row = width * 4;  // from the last one up: OpenGL begins below
  return stbi_write_png_to_func(append, &file, width, height, 4, pixels.data() + static_cast<size_t>(row) * static_cast<size_t>(height - 1), -row) != 0 &&
         engine::ReplaceFile(path, file);
}

}  // namespace device
