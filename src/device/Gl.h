// Owners of OpenGL's objects, and programs that know their uniforms by name.
#pragma once

#include <epoxy/gl.h>

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace device {

bool IsWithoutCard();  // software rendering

enum class GlKind : uint8_t { Buffer, VertexArray, Texture, Framebuffer, Renderbuffer, Shader, Program };
void GlDelete(GlKind kind, GLuint name);
GLuint GlGenerate(GlKind kind);

// Deletes an object of OpenGL's with its owner. Zero: none.
template <GlKind Kind>
class GlObject {
 public:
  GlObject() = default;
  explicit GlObject(GLuint name) : name_(name) {}
  GlObject(GlObject&& other) noexcept : name_(std::exchange(other.name_, 0)) {}
  GlObject& operator=(GlObject&& other) noexcept {
    std::swap(name_, other.name_);
    return *this;
  }
  ~GlObject() {
    if (name_) GlDelete(Kind, name_);
  }
  static GlObject Make() { return GlObject(GlGenerate(Kind)); }
  operator GLuint() const { return name_; }  // NOLINT: used wherever OpenGL wants the name

 private:
  GLuint name_ = 0;
};

using GlBuffer = GlObject<GlKind::Buffer>;
using GlVertexArray = GlObject<GlKind::VertexArray>;
using GlTexture = GlObject<GlKind::Texture>;
using GlFramebuffer = GlObject<GlKind::Framebuffer>;
using GlRenderbuffer = GlObject<GlKind::Renderbuffer>;

// Two shaders made into a program. What is wrong with them is logged, and the program draws nothing then.
class Program {
 public:
  Program() = default;
  Program(std::string_view name, std::string_view vertex, std::string_view fragment);

  bool Works() const { return program_ != 0; }
  void Use() const { glUseProgram(program_); }
  GLint Uniform(std::string_view name) const;  // -1 for one it lacks, which OpenGL ignores
  void Set(std::string_view name, int value) const { glUniform1i(Uniform(name), value); }
  void Set(std::string_view name, float value) const { glUniform1f(Uniform(name), value); }

 private:
  GlObject<GlKind::Program> program_;
  mutable std::vector<std::pair<std::string, GLint>> uniforms_;  // those asked for so far: a handful
};

}  // namespace device
