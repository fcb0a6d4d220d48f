#include "engine/view/Texture.h"

#include <stb/stb_image.h>

#include <atomic>

#include "engine/base/Log.h"
#include "engine/object/App.h"

namespace engine {

static const Register<Texture> registered;

uint32_t Texture::NextVersion() {
  static std::atomic<uint32_t> last = 0;
  return ++last;
}

static std::vector<uint8_t> DecodePicture(std::string_view content, int& width, int& height) {
  // A small file may claim to be a huge picture.
  static constexpr int64_t MAX_PIXELS = 8192 * 4096;
  int channels;
  if (!stbi_info_from_memory(reinterpret_cast<const stbi_uc*>(content.data()), static_cast<int>(content.size()), &width,
                             &height, &channels) ||
      static_cast<int64_t>(width) * height > MAX_PIXELS)
    return {};
  stbi_uc* decoded = stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(content.data()),
                                           static_cast<int>(content.size()), &width, &height, &channels, 4);
  if (!decoded) return {};
  std::vector<uint8_t> pixels(decoded, decoded + static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  stbi_image_free(decoded);
  return pixels;
}

void Texture::Describe(ClassBuilder<Texture>& texture) { texture.Fields<&Texture::cameraSize>(); }

void Texture::Measure() const {
  measured_ = true;
  if (IsTarget()) {
    width_ = cameraSize.x;
    height_ = std::max(1, cameraSize.y);
    return;
  }
  if (File().empty()) return;
  const auto content = App::Current().assets.ReadContent(File());
  int channels;
  if (!content || !stbi_info_from_memory(reinterpret_cast<const stbi_uc*>(content->data()),
                                         static_cast<int>(content->size()), &width_, &height_, &channels)) {
    width_ = height_ = 0;
    LogError("Assets", Str(File(), " is no picture"));
  }
}

const std::vector<uint8_t>& Texture::Pixels() const {
  if (!decoded_ && !File().empty()) {
    decoded_ = measured_ = true;
    if (const auto content = App::Current().assets.ReadContent(File()))
      pixels_ = DecodePicture(*content, width_, height_);
    if (pixels_.empty()) {
      width_ = height_ = 0;
      LogError("Assets", Str(File(), " is no picture"));
    }
  }
  return pixels_;
}

bool Texture::SetFile(std::string_view content) {
  int width, height;
  std::vector<uint8_t> pixels = DecodePicture(content, width, height);
  if (pixels.empty()) return false;
  SetPixels(width, height, std::move(pixels));
  return true;
}

void Texture::SetPixels(int32_t width, int32_t height, std::vector<uint8_t> pixels) {
  assert(pixels.size() == static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  width_ = width;
  height_ = height;
  pixels_ = std::move(pixels);
  measured_ = decoded_ = true;
  cameraSize = {};
  version_ = NextVersion();
}

void Texture::MakeTarget(int32_t width, int32_t height) {
  cameraSize = {width, height};
  width_ = width;
  height_ = height;
  pixels_.clear();
  measured_ = decoded_ = true;
  version_ = NextVersion();
}

}  // namespace engine
