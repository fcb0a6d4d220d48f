// Draws a frame: what each camera sees, shadows first, and the interface over it.
#pragma once

#include <filesystem>

#include "device/Images.h"
#include "device/Pass.h"
#include "device/Quads.h"
#include "device/Reflections.h"
#include "device/Shapes.h"
#include "engine/view/QuadRenderer.h"

namespace device {

class FrameRenderer {
 public:
  FrameRenderer();

  void Draw(int width, int height);  // into the window
  bool SavePicture(const std::filesystem::path& path, int width, int height) const;

 private:
  struct Picture {  // a camera's
    engine::Camera* camera;
    std::vector<engine::DrawCall> calls;
  };

  void ChooseCameras();
  void ResizeShadowMap(int size);
  void DrawShadows();
  void DrawReflections();
  void DrawPicture(const Picture& picture, int width, int height);
  void DrawBeside(const Picture& picture, std::span<engine::IImageEffect* const> effects, const Area& area);
  void DrawWorld(const Picture& picture, const Area& area, Target* into);  // none: the window
  bool ParticlesFade() const;
  void DrawWorldCanvases(const engine::RenderView& view);
  void DrawSky(const engine::Matrix4x4& viewProjection);
  void DrawInterface(int width, int height);
  void SetPass(const engine::Matrix4x4& viewProjection, float width, float height);

  Textures textures_;
  Images images_{textures_};
  Shapes shapes_;
  Quads quads_;
  Program sky_;
  GlVertexArray nothing_;
  GlBuffer passBuffer_;
  PassBlock pass_;

  bool hasDrawn_ = false;  // what only refines the picture, and needs more programs, comes after the first frame

  engine::RenderQueue queue_;
  std::vector<Picture> pictures_;
  engine::QuadList worldQuads_;
  std::vector<engine::DrawCall> shadowCalls_;
  std::optional<engine::RenderView> shadowView_;
  std::vector<engine::DrawCall> reflectedCalls_;
  std::optional<engine::RenderView> reflectedView_;  // what is drawn anew for shiny surfaces in this frame
  Reflections reflections_;
  GlFramebuffer shadowFramebuffer_;
  GlTexture shadowMap_;
  int shadowMapSize_ = 0;
  engine::Vector3 shadowGrid_;
  engine::Texture beside_[2];  // drawn into first where the window itself won't do
};

}  // namespace device
