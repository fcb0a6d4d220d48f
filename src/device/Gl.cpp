#include "device/Gl.h"

#include "device/Shaders.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace device {

GLuint GlGenerate(GlKind kind) {
  GLuint name = 0;
  switch (kind) {
    case GlKind::Buffer:
      glGenBuffers(1, &name);
      break;
    case GlKind::VertexArray:
      glGenVertexArrays(1, &name);
      break;
    case GlKind::Texture:
      glGenTextures(1, &name);
      break;
    case GlKind::Framebuffer:
      glGenFramebuffers(1, &name);
      break;
    case GlKind::Renderbuffer:
      glGenRenderbuffers(1, &name);
      break;
    case GlKind::Shader:
    case GlKind::Program:
      break;  // these are made in other ways
  }
  return name;
}

void GlDelete(GlKind kind, GLuint name) {
  switch (kind) {
    case GlKind::Buffer:
      return glDeleteBuffers(1, &name);
    case GlKind::VertexArray:
      return glDeleteVertexArrays(1, &name);
    case GlKind::Texture:
      return glDeleteTextures(1, &name);
    case GlKind::Framebuffer:
      return glDeleteFramebuffers(1, &name);
    case GlKind::Renderbuffer:
      return glDeleteRenderbuffers(1, &name);
    case GlKind::Shader:
      return glDeleteShader(name);
    case GlKind::Program:
      return glDeleteProgram(name);
  }
}

bool IsWithoutCard() {
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos ||
         name.find("SwiftShader") != name.npos;
}

using GlShader = GlObject<GlKind::Shader>;

static GlShader Compile(GLenum kind, std::string_view name, std::string_view source) {
  GlShader shader(glCreateShader(kind));
  const std::string_view parts[] = {SHADER_HEADER, source};
  const GLchar* texts[] = {parts[0].data(), parts[1].data()};
  const GLint lengths[] = {static_cast<GLint>(parts[0].size()), static_cast<GLint>(parts[1].size())};
  glShaderSource(shader, 2, texts, lengths);
  glCompileShader(shader);
  GLint works;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &works);
  if (works) return shader;
  char reason[1000] = "";
  glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
  engine::LogError("Shader", engine::Str(name, ": ", reason));
  return {};
}

Program::Program(std::string_view name, std::string_view vertex, std::string_view fragment) {
  const GlShader first = Compile(GL_VERTEX_SHADER, name, vertex), second = Compile(GL_FRAGMENT_SHADER, name, fragment);
  if (!first || !second) return;
  GlObject<GlKind::Program> program(glCreateProgram());
  glAttachShader(program, first);
  glAttachShader(program, second);
  glLinkProgram(program);
  GLint works;
  glGetProgramiv(program, GL_LINK_STATUS, &works);
  if (!works) {
    char reason[1000] = "";
    glGetProgramInfoLog(program, sizeof reason, nullptr, reason);
    engine::LogError("Shader", engine::Str(name, ": ", reason));
    return;
  }
  const GLuint block = glGetUniformBlockIndex(program, "Pass");
  if (block != GL_INVALID_INDEX) glUniformBlockBinding(program, block, 0);
  program_ = std::move(program);
}

GLint Program::Uniform(std::string_view name) const {
  for (const auto& [known, place] : uniforms_)
    if (known == name) return place;
  return uniforms_.emplace_back(name, program_ ? glGetUniformLocation(program_, std::string(name).c_str()) : -1).second;
}

}  // namespace device
