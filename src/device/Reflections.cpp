#include "device/Reflections.h"

#include <algorithm>

#include "device/Textures.h"
#include "engine/view/ReflectionProbe.h"

namespace device {

using namespace engine;

void Reflections::EnvironmentMap::Resize(int pixels) {
  if (std::exchange(size, pixels) == pixels) return;
  texture = GlTexture::Make();
  Textures::BindCube(MAIN_UNIT, texture);
  glTexStorage2D(GL_TEXTURE_CUBE_MAP, 1, GL_RGBA8, size, size);
  for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_CUBE_MAP, filter, GL_LINEAR);
}

std::optional<RenderView> Reflections::NextSide(const Vector3& eye, const PassBlock& light, bool isSeen) {
  const ReflectionProbe* probe = ReflectionProbe::Nearest(eye);
  if (!probe) {
    shown_.probe = 0;
    shown_.place = {};
    return {};
  }
  if (next_.probe != probe->InstanceId()) side_ = 0;
  if (side_ > 0) return probe->ViewOf(side_);

  const auto sum = [](const auto&... lights) { return Vector3{(lights.x + ...), (lights.y + ...), (lights.z + ...)}; };
  const Vector3 now = sum(light.sunLight, light.skyLight, light.horizon);
  constexpr float VISIBLE = 0.1f;  // a smaller change of the light is lost in the waves
  const bool isGood = shown_.probe == probe->InstanceId() && Distance(shown_.light, now) < VISIBLE;
  if (isGood && !(isSeen && Quality::Current().reflectionProbes)) return {};
  const Vector3 place = probe->transform->Position();
  next_.Resize(std::clamp(probe->resolution, 8, 1024));
  next_.probe = probe->InstanceId();
  next_.place = {place.x, place.y, place.z, std::max(probe->range, 0.1f)};
  next_.light = now;
  return probe->ViewOf(0);
}

int Reflections::BeginSide() {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
  if (std::exchange(depthSize_, next_.size) != next_.size) {
    depth_ = GlRenderbuffer::Make();
    glBindRenderbuffer(GL_RENDERBUFFER, depth_);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, next_.size, next_.size);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth_);
  }
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                         GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(side_), next_.texture, 0);
  return next_.size;
}

void Reflections::EndSide() {
  if (++side_ < 6) return;
  side_ = 0;
  std::swap(shown_, next_);
}

}  // namespace device
