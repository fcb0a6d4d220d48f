// Copies whole pictures, through a material's shader when one is given: for image effects, and to bring what was drawn
// beside the screen onto it.
#pragma once

#include "device/Textures.h"
#include "engine/view/Camera.h"

namespace device {

class Images : public engine::IImageCopier {
 public:
  explicit Images(Textures& textures);

  void Copy(const engine::Texture& source, const engine::Texture& target, const engine::Material* material) override;
  void CopyToWindow(const engine::Texture& source, const Area& area);

  GLuint depth = 0;  // of the camera's picture, for shaders that read "_CameraDepthTexture"; 0: none

 private:
  const Program& ProgramFor(const engine::Material* material);
  void Draw(const engine::Texture& source, const engine::Material* material, bool isForWindow = false);

  Textures& textures_;
  std::unordered_map<std::string, Program> programs_;  // by the name of the shader and its keywords
  GlVertexArray nothing_;                              // the corners come from their numbers alone
  GLint windowSamples_ = 0;  // multisampling, which players can force on every window in their driver
};

}  // namespace device
