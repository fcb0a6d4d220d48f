#include "device/Textures.h"

#include <algorithm>

namespace device {

using namespace engine;

// ---------------------------------------------------------------- targets

Target::Target(int wide, int high, int wanted) : width(wide), height(high), wantedSamples(wanted) {
  GLint most = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  samples = std::min(wantedSamples, static_cast<int>(most));
  color = GlTexture::Make();
  Textures::Bind(0, color);
  // In the order of most windows, so that a software driver can copy it there as it is. Cards needn't draw into that.
  static const bool hasBgra = IsWithoutCard() && epoxy_has_gl_extension("GL_EXT_texture_format_BGRA8888");
  if (hasBgra && samples == 0)
    glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, width, height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
  else glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
  Textures::Clamp(GL_LINEAR);

  framebuffer = GlFramebuffer::Make();
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  if (samples > 0) {
    colorSamples = GlRenderbuffer::Make();
    glBindRenderbuffer(GL_RENDERBUFFER, colorSamples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, colorSamples);
  } else {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
  }
  depth = GlRenderbuffer::Make();
  glBindRenderbuffer(GL_RENDERBUFFER, depth);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
  if (samples == 0) return;
  resolved = GlFramebuffer::Make();
  glBindFramebuffer(GL_FRAMEBUFFER, resolved);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color, 0);
}

void Target::Bind() const { glBindFramebuffer(GL_FRAMEBUFFER, framebuffer); }

void Target::Resolve() const {
  if (samples == 0) return;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, resolved);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

// What is being drawn into can't be read at the same time.
GLuint Target::CopyDepth(const Area& area) {
  if (!copied_) {
    depthCopy_ = GlTexture::Make();
    Textures::Bind(0, depthCopy_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, width, height);
    Textures::Clamp(GL_NEAREST);
    copied_ = GlFramebuffer::Make();
    glBindFramebuffer(GL_FRAMEBUFFER, copied_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthCopy_, 0);
  }
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, copied_);
  const int right = area.x + area.width, top = area.y + area.height;
  glBlitFramebuffer(area.x, area.y, right, top, area.x, area.y, right, top, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
  Bind();
  return depthCopy_;
}

Target& Textures::Prepare(const Texture& texture, int samples) {
  auto& target = targets_[&texture];
  if (!target || target->width != texture.Width() || target->height != texture.Height() ||
      target->wantedSamples != samples)
    target = std::make_unique<Target>(std::max(1, texture.Width()), std::max(1, texture.Height()), samples);
  return *target;
}
Target& Textures::TargetOf(const Texture& texture) {
  const auto found = targets_.find(&texture);
  return found == targets_.end() ? Prepare(texture, 0) : *found->second;
}

// ---------------------------------------------------------------- pictures

void Textures::Bind(int unit, GLuint texture) {
  glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
  glBindTexture(GL_TEXTURE_2D, texture);
}

void Textures::BindCube(int unit, GLuint texture) {
  glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
  glBindTexture(GL_TEXTURE_CUBE_MAP, texture);
}

void Textures::Clamp(GLint filter) {
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// Half as large: each pixel is the mean of four. OpenGL could do it, but on a software driver it takes ten times as
// long.
static std::vector<uint8_t> Halved(const uint8_t* pixels, int width, int height) {
  const int halfWidth = std::max(1, width / 2), halfHeight = std::max(1, height / 2);
  std::vector<uint8_t> half;
  half.reserve(static_cast<size_t>(halfWidth) * static_cast<size_t>(halfHeight) * 4);
  for (int y = 0; y < halfHeight; ++y)
    for (int x = 0; x < halfWidth; ++x) {
      const int left = x * 2, top = y * 2, right = std::min(left + 1, width - 1),
                bottom = std::min(top + 1, height - 1);
      for (int channel = 0; channel < 4; ++channel) {
        const auto at = [&](int column, int row) { return int{pixels[(row * width + column) * 4 + channel]}; };
        half.push_back(
            static_cast<uint8_t>((at(left, top) + at(right, top) + at(left, bottom) + at(right, bottom) + 2) / 4));
      }
    }
  return half;
}

// Into the texture that is bound, with all its smaller sizes.
static void Upload(int width, int height, const uint8_t* pixels) {
  int levels = 1;
  while (std::max(width, height) >> levels) ++levels;
  glTexStorage2D(GL_TEXTURE_2D, levels, GL_RGBA8, width, height);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  std::vector<uint8_t> smaller;
  for (int level = 0; level < levels; ++level) {
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    smaller = Halved(pixels, width, height);
    pixels = smaller.data();
    width = std::max(1, width / 2);
    height = std::max(1, height / 2);
  }
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
}

void Textures::Bind(int unit, const Texture* texture) {
  if (texture && texture->IsTarget()) return Bind(unit, TargetOf(*texture).color);
  Copy& copy = copies_[texture];
  const bool isOld = !copy.texture || (texture && copy.version != texture->Version());
  if (isOld) copy = {.texture = GlTexture::Make(), .version = texture ? texture->Version() : 0};
  Bind(unit, copy.texture);
  if (isOld) {
    static constexpr uint8_t WHITE[] = {255, 255, 255, 255};
    const bool has = texture && !texture->Pixels().empty();
    Upload(has ? texture->Width() : 1, has ? texture->Height() : 1, has ? texture->Pixels().data() : WHITE);
  }
  const Quality& quality = Quality::Current();
  if (copy.skippedLevels != quality.textureLimit)
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, copy.skippedLevels = quality.textureLimit);
  if (copy.anisotropy != quality.anisotropy) {
    copy.anisotropy = quality.anisotropy;
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, copy.anisotropy == Anisotropy::Off ? 1.0f : 8.0f);
  }
}

}  // namespace device
