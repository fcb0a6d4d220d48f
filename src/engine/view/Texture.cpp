#include "engine/view/Texture.h"

namespace engine {

static const Register<Texture> registered;

void Texture::SetPixels(int32_t width, int32_t height, std::vector<uint8_t> pixels) {
  assert(pixels.size() == static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  width_ = width;
  height_ = height;
  pixels_ = std::move(pixels);
  decode_ = target_ = false;
  ++version_;
}

void Texture::MakeTarget(int32_t width, int32_t height) {
  width_ = width;
  height_ = height;
  pixels_.clear();
  decode_ = false;
  target_ = true;
  ++version_;
}

}  // namespace engine
