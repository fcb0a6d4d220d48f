#include "device/FrameRenderer.h"

#include <stb/stb_image_write.h>

#include <algorithm>

#include "device/Shaders.h"
#include "engine/base/Files.h"
#include "engine/object/App.h"
#include "engine/view/Light.h"
#include "engine/view/ViewWorld.h"

namespace device {

using namespace engine;

FrameRenderer::FrameRenderer()
    : sky_("sky", SKY_VERTEX, SKY_FRAGMENT),
      nothing_(GlVertexArray::Make()),
      passBuffer_(GlBuffer::Make()),
      shadowFramebuffer_(GlFramebuffer::Make()) {
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, passBuffer_);

  glFrontFace(GL_CW);
  glCullFace(GL_BACK);
  glDepthFunc(GL_LEQUAL);
  // All colours are sRGB already. Some drivers make every window sRGB-capable, and would convert them again.
  if (epoxy_has_gl_extension("GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
}

// ---------------------------------------------------------------- a frame

void FrameRenderer::Draw(int width, int height) {
  pass_ = LightOfScene();
  ChooseCameras();
  queue_.Begin();
  const Camera* main = Camera::Main();
  const Light* sun = Light::Sun();
  const Quality& quality = Quality::Current();
  shadowCalls_.clear();
  shadowView_.reset();
  const Vector3 towards{pass_.sunWay.x, pass_.sunWay.y, pass_.sunWay.z};
  const bool isMoon = sun && Dot(towards, sun->transform->Forward()) > 0;  // its shadows are faint: drawn from Soft on
  if (main && sun && sun->castsShadows && pass_.sunLight.x + pass_.sunLight.y > 0.02f &&
      quality.shadows >= (isMoon ? ShadowQuality::Soft : ShadowQuality::Hard)) {
    ResizeShadowMap(quality.shadows == ShadowQuality::Soft ? 2048 : 1024);
    shadowView_ = ShadowView(*main, towards, quality.shadowDistance, shadowMapSize_, shadowGrid_);
    queue_.Gather(*shadowView_, DrawPass::Shadows, shadowCalls_);
  }
  reflectedCalls_.clear();
  reflectedView_.reset();
  if (main && hasDrawn_)
    reflectedView_ =
        reflections_.NextSide(main->transform->Position(), pass_, std::exchange(shapes_.hasOwnShaders, false));
  if (reflectedView_) queue_.Gather(*reflectedView_, DrawPass::Reflections, reflectedCalls_);
  for (Picture& picture : pictures_) queue_.Gather(picture.camera->GetRenderView(), DrawPass::Picture, picture.calls);
  shapes_.Upload(queue_);
  shapes_.isHurried = !hasDrawn_;
  shapes_.hasShadows = quality.shadows != ShadowQuality::Off;
  shapes_.hasLamps = pass_.groundLight.w != 0;

  if (shadowView_) DrawShadows();
  if (reflectedView_) DrawReflections();
  shapes_.probe = reflections_.Place();
  Textures::BindCube(REFLECTION_UNIT, reflections_.Cube());
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glViewport(0, 0, width, height);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  for (const Picture& picture : pictures_) DrawPicture(picture, width, height);
  DrawInterface(width, height);
  hasDrawn_ = true;
}

void FrameRenderer::ChooseCameras() {
  pictures_.clear();
  const int64_t frame = App::Current().time.frameCount;
  for (Camera* camera : ViewWorld::Current().cameras) {
    const Texture* texture = camera->TargetTexture();
    if (!texture || frame % std::max(1, camera->framesPerPicture) == 0 || !textures_.HasTarget(*texture))
      pictures_.push_back({camera, {}});
  }
  // Textures first: the others may show them.
  std::sort(pictures_.begin(), pictures_.end(), [](const Picture& a, const Picture& b) {
    return std::pair(!a.camera->TargetTexture(), a.camera->depth) <
           std::pair(!b.camera->TargetTexture(), b.camera->depth);
  });
}

void FrameRenderer::SetPass(const Matrix4x4& viewProjection, float width, float height) {
  pass_.viewProjection = viewProjection;
  pass_.pictureSize = {width, height, 1 / width, 1 / height};
  glBindBuffer(GL_UNIFORM_BUFFER, passBuffer_);
  glBufferData(GL_UNIFORM_BUFFER, sizeof pass_, &pass_, GL_STREAM_DRAW);
}

// Textures begin with their upper row, the window with its lower one.
static Matrix4x4 Flipped(const Matrix4x4& matrix, bool flip) {
  return flip ? Matrix4x4::TRS({}, {}, {1, -1, 1}) * matrix : matrix;
}

void FrameRenderer::ResizeShadowMap(int size) {
  if (std::exchange(shadowMapSize_, size) == size) return;
  shadowMap_ = GlTexture::Make();
  Textures::Bind(0, shadowMap_);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, size, size);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
  Textures::Clamp(GL_LINEAR);
  glBindFramebuffer(GL_FRAMEBUFFER, shadowFramebuffer_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadowMap_, 0);
  constexpr GLenum NONE = GL_NONE;
  glDrawBuffers(1, &NONE);
  glReadBuffer(GL_NONE);
}

void FrameRenderer::DrawShadows() {
  glBindFramebuffer(GL_FRAMEBUFFER, shadowFramebuffer_);
  glViewport(0, 0, shadowMapSize_, shadowMapSize_);
  glEnable(GL_DEPTH_TEST);
  glEnable(GL_CULL_FACE);
  glClear(GL_DEPTH_BUFFER_BIT);
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(1.5f, 2);
  const auto size = static_cast<float>(shadowMapSize_);
  SetPass(shadowView_->viewProjection, size, size);
  shapes_.Draw(shadowCalls_, DrawPass::Shadows, textures_);
  glDisable(GL_POLYGON_OFFSET_FILL);

  // From -1..1 to the map's 0..1.
  const Matrix4x4 half = Matrix4x4::TRS({0.5f, 0.5f, 0.5f}, {}, {0.5f, 0.5f, 0.5f});
  pass_.shadowMatrix = half * shadowView_->viewProjection;
  Textures::Bind(SHADOW_UNIT, shadowMap_);
  shapes_.shadowSoftness = Quality::Current().shadows == ShadowQuality::Soft ? 1.5f : 0;
}

// Without shadows: they are only known where the camera looks.
void FrameRenderer::DrawReflections() {
  const int size = reflections_.BeginSide();
  glViewport(0, 0, size, size);
  glFrontFace(GL_CCW);
  glClear(GL_DEPTH_BUFFER_BIT);
  glEnable(GL_DEPTH_TEST);
  pass_.eye = {reflectedView_->eye.x, reflectedView_->eye.y, reflectedView_->eye.z, pass_.eye.w};
  pass_.sunWay.w = 0;
  const Matrix4x4 viewProjection = Flipped(reflectedView_->viewProjection, true);
  SetPass(viewProjection, static_cast<float>(size), static_cast<float>(size));
  shapes_.Draw(reflectedCalls_, DrawPass::Picture, textures_);
  DrawSky(viewProjection);
  glFrontFace(GL_CW);
  reflections_.EndSide();
}

// ---------------------------------------------------------------- a camera

static int Pixels(float part, int whole) { return RoundToInt(static_cast<double>(part * static_cast<float>(whole))); }
static Area AreaOf(const Camera& camera, int width, int height) {
  const auto& part = camera.viewport;
  return {Pixels(part.x, width), Pixels(part.y, height), std::max(1, Pixels(part.width, width)),
          std::max(1, Pixels(part.height, height))};
}

static std::vector<IImageEffect*> EffectsOf(const Camera& camera) {
  std::vector<IImageEffect*> effects;
  for (const auto& component : camera.gameObject->Components())
    if (auto* effect = Cast<IImageEffect>(component.get()); effect && component->IsActiveAndEnabled())
      effects.push_back(effect);
  return effects;
}

void FrameRenderer::DrawPicture(const Picture& picture, int width, int height) {
  const Camera& camera = *picture.camera;
  const Texture* texture = camera.TargetTexture();
  const std::vector<IImageEffect*> effects = EffectsOf(camera);
  worldQuads_.Clear();
  GatherQuads(camera.GetRenderView(), worldQuads_);

  const Area area = texture ? Area{0, 0, texture->Width(), texture->Height()} : AreaOf(camera, width, height);
  if (!effects.empty() || (!texture && camera.background != CameraBackground::Keep))
    return DrawBeside(picture, effects, area);
  if (!texture) {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    return DrawWorld(picture, area, nullptr);
  }
  Target& target = textures_.Prepare(*texture, Quality::Current().multisampling);
  target.Bind();
  DrawWorld(picture, AreaOf(camera, target.width, target.height), &target);
  target.Resolve();
}

// Even where the window itself would do: each program is then translated for one kind of target only, which is what a
// software driver's first frame waits for.
void FrameRenderer::DrawBeside(const Picture& picture, std::span<IImageEffect* const> effects, const Area& area) {
  const Camera& camera = *picture.camera;
  const Quality& quality = Quality::Current();
  const Texture* texture = camera.TargetTexture();
  const float factor = texture ? 1 : std::clamp(quality.resolutionFactor, 0.1f, 2.0f);
  const int wide = std::max(1, Pixels(factor, area.width)), high = std::max(1, Pixels(factor, area.height));
  for (Texture& one : beside_)
    if (one.Width() != wide || one.Height() != high) one.MakeTarget(wide, high);
  Target& target = textures_.Prepare(beside_[0], quality.multisampling);
  target.Bind();
  DrawWorld(picture, {0, 0, wide, high}, &target);
  target.Resolve();
  images_.depth = camera.needsDepthTexture && !effects.empty() ? target.CopyDepth({0, 0, wide, high}) : 0;
  size_t at = 0;
  for (size_t i = 0; i < effects.size(); ++i) {
    const Texture& into = texture && i + 1 == effects.size() ? *texture : beside_[1 - at];
    effects[i]->OnRenderImage(beside_[at], into, images_);
    at = 1 - at;
  }
  if (!texture) images_.CopyToWindow(beside_[at], area);
}

// How Camera::Projection turns metres along the view into depth, the other way round.
static Vector4 DepthToMetres(const Camera& camera) {
  const float near = camera.nearClipPlane, far = camera.farClipPlane;
  return camera.orthographic ? Vector4{near, far - near, 1, 0} : Vector4{near * far, 0, far, near - far};
}

// The part of a picture that soft quads cover: a fire in the distance needs the depth of little.
static Area SoftPart(const DrawList& list, const Matrix4x4& viewProjection, const Area& whole) {
  const float* m = viewProjection.m;
  Vector2 least{1, 1}, most{-1, -1};
  for (const DrawCommand& command : list.commands) {
    if (command.softness <= 0) continue;
    for (size_t i = command.firstQuad * 4; i < (command.firstQuad + command.quadCount) * 4; ++i) {
      const InterfaceVertex& v = list.vertices[i];
      const float w = m[3] * v.x + m[7] * v.y + m[11] * v.z + m[15];
      if (w < 0.01f) return whole;  // beside the eye
      const Vector2 at =
          Vector2{m[0] * v.x + m[4] * v.y + m[8] * v.z + m[12], m[1] * v.x + m[5] * v.y + m[9] * v.z + m[13]} / w;
      least = {std::min(least.x, at.x), std::min(least.y, at.y)};
      most = {std::max(most.x, at.x), std::max(most.y, at.y)};
    }
  }
  const auto pixel = [](float part, int size) { return ToInt((Clamp01(part / 2 + 0.5f)) * static_cast<float>(size)); };
  const int left = pixel(least.x, whole.width), bottom = pixel(least.y, whole.height);
  const int right = std::min(pixel(most.x, whole.width) + 1, whole.width);
  const int top = std::min(pixel(most.y, whole.height) + 1, whole.height);
  return {whole.x + left, whole.y + bottom, std::max(0, right - left), std::max(0, top - bottom)};
}

void FrameRenderer::DrawWorld(const Picture& picture, const Area& area, Target* into) {
  const Camera& camera = *picture.camera;
  glViewport(area.x, area.y, area.width, area.height);
  glFrontFace(into ? GL_CCW : GL_CW);
  glEnable(GL_SCISSOR_TEST);
  glScissor(area.x, area.y, area.width, area.height);
  const Color& behind = camera.backgroundColor;
  glClearColor(behind.r, behind.g, behind.b, behind.a);
  glClear(camera.background == CameraBackground::Color ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT
                                                       : GL_DEPTH_BUFFER_BIT);
  glDisable(GL_SCISSOR_TEST);
  glEnable(GL_DEPTH_TEST);

  const RenderView view = camera.GetRenderView();
  const float time = pass_.eye.w;
  pass_.eye = {view.eye.x, view.eye.y, view.eye.z, time};
  pass_.sunWay.w = shadowView_ && camera.showsShadows ? 1 : 0;
  const Matrix4x4 viewProjection = Flipped(view.viewProjection, into != nullptr);
  SetPass(viewProjection, static_cast<float>(area.width), static_cast<float>(area.height));

  // The sky goes behind what is solid, before what it shines through.
  const auto firstFading = std::ranges::find_if(picture.calls, [](const DrawCall& call) { return call.visibility; });
  const auto firstBlended = std::find_if(picture.calls.begin(), firstFading, [](const DrawCall& call) {
    return call.look->material->blend != MaterialBlend::Opaque;
  });
  shapes_.Draw({picture.calls.begin(), firstBlended}, DrawPass::Picture, textures_);
  if (camera.background == CameraBackground::Sky) DrawSky(viewProjection);
  shapes_.Draw({firstBlended, firstFading}, DrawPass::Picture, textures_);

  SceneDepth scene;
  if (into && ParticlesFade())
    scene = {into->CopyDepth(SoftPart(worldQuads_.List(), viewProjection, area)), DepthToMetres(camera)};
  quads_.Draw(worldQuads_.List(), worldQuads_.List().commands, textures_, scene);
  DrawWorldCanvases(view);
  shapes_.DrawFading({firstFading, picture.calls.end()}, textures_);  // flames and names are seen through it, too
  glFrontFace(GL_CW);
}

bool FrameRenderer::ParticlesFade() const {
  return hasDrawn_ && Quality::Current().softParticles && worldQuads_.HasSoftOnes();
}

// Windows that stand in the world: the far ones first.
void FrameRenderer::DrawWorldCanvases(const RenderView& view) {
  InterfaceFrame& frame = App::Current().Shared<InterfaceFrame>();
  DrawList& canvases = frame.world;
  if (canvases.commands.empty()) return;
  quads_.TakeAtlas(frame.atlas);
  const Vector3 forward = view.rotation * Vector3::Forward();
  std::vector<DrawCommand> commands;
  for (const DrawCommand& command : canvases.commands)
    if (view.layers.Has(command.layer)) commands.push_back(command);
  std::sort(commands.begin(), commands.end(), [&](const DrawCommand& a, const DrawCommand& b) {
    return std::pair(-Dot(a.center, forward), a.firstQuad) < std::pair(-Dot(b.center, forward), b.firstQuad);
  });
  quads_.Draw(canvases, commands, textures_);
}

void FrameRenderer::DrawSky(const Matrix4x4& viewProjection) {
  sky_.Use();
  const Matrix4x4 back = viewProjection.Inverse();
  glUniformMatrix4fv(sky_.Uniform("unproject"), 1, GL_FALSE, back.m);
  glDisable(GL_CULL_FACE);
  glDepthMask(GL_FALSE);
  glBindVertexArray(nothing_);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glBindVertexArray(0);
  glDepthMask(GL_TRUE);
}

void FrameRenderer::DrawInterface(int width, int height) {
  InterfaceFrame& frame = App::Current().Shared<InterfaceFrame>();
  quads_.TakeAtlas(frame.atlas);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glViewport(0, 0, width, height);
  const auto wide = static_cast<float>(width), high = static_cast<float>(height);
  // In front of everything, so that the depth test may stay on: software drivers translate a program anew without it.
  SetPass(Matrix4x4::TRS({-1, -1, -1}, {}, {2 / wide, 2 / high, 1}), wide, high);
  glEnable(GL_DEPTH_TEST);
  quads_.Draw(frame.screen, frame.screen.commands, textures_);
}

// ---------------------------------------------------------------- for people without a screen

bool FrameRenderer::SavePicture(const std::filesystem::path& path, int width, int height) const {
  std::vector<uint8_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;  // the window's own alpha means nothing
  std::string file;
  const auto append = [](void* to, void* data, int size) {
    static_cast<std::string*>(to)->append(static_cast<char*>(data), static_cast<size_t>(size));
  };
  const int row = width * 4;  // from the last one up: OpenGL begins below
  const uint8_t* top = pixels.data() + static_cast<size_t>(row) * static_cast<size_t>(height - 1);
  return stbi_write_png_to_func(append, &file, width, height, 4, top, -row) != 0 && ReplaceFile(path, file);
}

}  // namespace device
