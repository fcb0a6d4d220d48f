#include "device/Images.h"

#include "device/MaterialValues.h"
#include "device/Shaders.h"

namespace device {

using namespace engine;

Images::Images(Textures& textures) : textures_(textures), nothing_(GlVertexArray::Make()) {
  glGetIntegerv(GL_SAMPLES, &windowSamples_);
}

const Program& Images::ProgramFor(const Material* material) {
  const std::string name = material ? ShaderName(*material) : "";
  const auto found = programs_.find(name);
  if (found != programs_.end()) return found->second;
  const std::string source =
      material && !material->shader.empty() ? ShaderSource(*material) : std::string(IMAGE_FRAGMENT);
  return programs_[name] = Program(name.empty() ? "image" : name, IMAGE_VERTEX, source);
}

void Images::Draw(const Texture& source, const Material* material, bool isForWindow) {
  const Program& wanted = ProgramFor(material);
  const Program& program = wanted.Works() ? wanted : ProgramFor(nullptr);
  program.Use();
  program.Set("mainTexture", 0);
  program.Set("isForWindow", isForWindow);
  textures_.Bind(0, &source);
  if (material) SetValues(program, *material, textures_, FIRST_FREE_UNIT);
  if (depth && program.Uniform("_CameraDepthTexture") >= 0) {
    program.Set("_CameraDepthTexture", DEPTH_UNIT);
    Textures::Bind(DEPTH_UNIT, depth);
  }
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  glBindVertexArray(nothing_);
  glDrawArrays(GL_TRIANGLES, 0, 3);
  glBindVertexArray(0);
  glEnable(GL_DEPTH_TEST);
}

void Images::Copy(const Texture& source, const Texture& target, const Material* material) {
  const Target& into = textures_.Prepare(target, 0);
  into.Bind();
  glViewport(0, 0, into.width, into.height);
  Draw(source, material);
}

// Textures begin with their upper row, the window with its lower one.
void Images::CopyToWindow(const Texture& source, const Area& area) {
  if (windowSamples_ > 0) {  // glBlitFramebuffer can't write there
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(area.x, area.y, area.width, area.height);
    return Draw(source, nullptr, true);
  }
  const Target& from = textures_.TargetOf(source);
  const bool isAsLarge = area.width == from.width && area.height == from.height;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from.samples > 0 ? from.resolved : from.framebuffer);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  glBlitFramebuffer(0, 0, from.width, from.height, area.x, area.y + area.height, area.x + area.width, area.y,
                    GL_COLOR_BUFFER_BIT, isAsLarge ? GL_NEAREST : GL_LINEAR);
}

}  // namespace device
