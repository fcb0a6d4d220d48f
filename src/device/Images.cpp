#include "device/Images.h"

#include "device/MaterialValues.h"
#include "device/Shaders.h"

namespace device {

using namespace engine;

Images::Images(Textures& textures) : textures_(textures), nothing_(GlVertexArray::Make()) {}

const Program& Images::ProgramFor(const Material* material) {
  const std::string name = material ? ShaderName(*material) : "";
  const auto found = programs_.find(name);
  if (found != programs_.end()) return found->second;
  const std::string source =
      material && !material->shader.empty() ? ShaderSource(*material) : std::string(IMAGE_FRAGMENT);
  return programs_[name] = Program(name.empty() ? "image" : name, IMAGE_VERTEX, source);
}

void Images::Draw(const Texture& source, const Material* material, float flip) {
  const Program& wanted = ProgramFor(material);
  const Program& program = wanted.Works() ? wanted : ProgramFor(nullptr);
  program.Use();
  program.Set("mainTexture", 0);
  program.Set("flip", flip);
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
  Draw(source, material, 1);
}

void Images::CopyToWindow(const Texture& source) {
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  Draw(source, nullptr, -1);
}

}  // namespace device
