#include "device/Shapes.h"

#include <algorithm>
#include <bit>
#include <cstddef>

#include "device/MaterialValues.h"
#include "device/Shaders.h"
#include "engine/base/Text.h"

namespace device {

using namespace engine;

static constexpr int BONES_IN_A_ROW = 512, PLACES_IN_A_ROW = 1024;  // as the shaders have it

Shapes::Shapes() : shadows_("shadows", Str(SHAPE_COMMON, SHADOW_VERTEX), SHADOW_FRAGMENT) {
  surfaces_.try_emplace("", Program("surface", Str(WITHOUT_LAMPS, SHAPE_COMMON, SURFACE_VERTEX),
                                    Str(WITHOUT_LAMPS, SURFACE_COMMON, SURFACE_FRAGMENT)));
}

// ---------------------------------------------------------------- what is uploaded

// From a row of the texture that is bound on, with so many texels in each.
static void FillRows(int firstRow, int texelsInARow, size_t texels, const float* data) {
  const int count = static_cast<int>(texels), fullRows = count / texelsInARow, left = count % texelsInARow;
  if (fullRows) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow, texelsInARow, fullRows, GL_RGBA, GL_FLOAT, data);
  if (left)
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstRow + fullRows, left, 1, GL_RGBA, GL_FLOAT,
                    data + static_cast<ptrdiff_t>(count - left) * 4);
}

void Shapes::Upload(const RenderQueue& queue) {
  hasTranslated_ = false;
  const auto& bones = queue.Bones();
  if (bones.empty()) return;
  const auto rowsFor = [](size_t count, int inARow) { return static_cast<int>(count - 1) / inARow + 1; };
  const int boneRows = rowsFor(bones.size(), BONES_IN_A_ROW);
  const int rows = boneRows + rowsFor(queue.Places().size(), PLACES_IN_A_ROW);
  if (rows > rows_) {
    // Software drivers translate programs anew when a texture's size stops being a power of two.
    rows_ = static_cast<int>(std::bit_ceil(static_cast<unsigned>(rows)));
    bones_ = GlTexture::Make();
    Textures::Bind(BONE_UNIT, bones_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA32F, BONES_IN_A_ROW * 3, rows_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  }
  Textures::Bind(BONE_UNIT, bones_);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  FillRows(0, BONES_IN_A_ROW * 3, bones.size() * 3, &bones[0].rows[0][0]);
  firstPlace_ = boneRows * PLACES_IN_A_ROW;
  places_.clear();
  for (const uint32_t place : queue.Places()) places_.push_back({static_cast<float>(place), 0, 0, 0});
  if (!places_.empty()) FillRows(boneRows, PLACES_IN_A_ROW, places_.size(), &places_[0].x);
}

static void DescribeVertices() {
  const auto floats = [](GLuint index, GLint count, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, GL_FLOAT, GL_FALSE, sizeof(LookVertex), reinterpret_cast<void*>(offset));
  };
  const auto bytes = [](GLuint index, GLenum type, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, 4, type, GL_TRUE, sizeof(LookVertex), reinterpret_cast<void*>(offset));
  };
  floats(0, 3, offsetof(LookVertex, position));
  floats(1, 2, offsetof(LookVertex, texCoord));
  bytes(2, GL_BYTE, offsetof(LookVertex, normal));
  bytes(3, GL_UNSIGNED_BYTE, offsetof(LookVertex, color));
  glEnableVertexAttribArray(4);
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(LookVertex),
                         reinterpret_cast<void*>(offsetof(LookVertex, bones)));
  bytes(5, GL_UNSIGNED_BYTE, offsetof(LookVertex, weights));
}

const Shapes::Shape& Shapes::ShapeOf(const Look& look) {
  if (const auto found = shapes_.find(&look); found != shapes_.end() && !found->second.look.expired())
    return found->second;
  ForgetUnused();
  Shape& shape = shapes_[&look] = {};
  const LookShape corners = MakeShape(look);
  shape.look = look.weak_from_this();
  shape.indexCount = static_cast<GLsizei>(corners.indices.size());
  shape.bonesPerVertex = corners.bonesPerVertex;
  shape.array = GlVertexArray::Make();
  glBindVertexArray(shape.array);
  shape.vertices = GlBuffer::Make();
  glBindBuffer(GL_ARRAY_BUFFER, shape.vertices);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.vertices.size() * sizeof(LookVertex)),
               corners.vertices.data(), GL_STATIC_DRAW);
  DescribeVertices();
  shape.indices = GlBuffer::Make();
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, shape.indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.indices.size() * sizeof(uint32_t)),
               corners.indices.data(), GL_STATIC_DRAW);
  return shape;
}

void Shapes::ForgetUnused() {
  if (shapes_.size() < shapesToSweepAt_) return;
  std::erase_if(shapes_, [](const auto& entry) { return entry.second.look.expired(); });
  shapesToSweepAt_ = shapes_.size() * 2 + 64;
}

// ---------------------------------------------------------------- materials

const Program& Shapes::ProgramFor(const Material& material) {
  const bool isSolid = material.blend == MaterialBlend::Opaque;
  const bool isPlain =
      !hasShadows && isSolid && material.shader.empty() && !material.texture && material.alphaCutoff <= 0;
  if (isHurried && isSolid && !isPlain) return surfaces_.at("");
  const std::string own = isPlain ? "plain" : ShaderName(material);
  const std::string name = hasLamps ? own + " by lamplight" : own;
  auto found = surfaces_.find(name);
  // One a frame, or the game would stand still at nightfall.
  if (found == surfaces_.end() && std::exchange(hasTranslated_, true)) found = surfaces_.find(own);
  if (found == surfaces_.end()) {
    const std::string_view lamps = hasLamps ? "" : WITHOUT_LAMPS;
    const std::string source = isPlain ? std::string(PLAIN_FRAGMENT)
                               : material.shader.empty()
                                   ? Str(lamps, SURFACE_COMMON, SURFACE_FRAGMENT)
                                   : Str(lamps, SURFACE_COMMON, SURFACE_REFLECTION, ShaderSource(material));
    const std::string vertex = Str(lamps, SHAPE_COMMON, isPlain ? PLAIN_VERTEX : SURFACE_VERTEX);
    found = surfaces_.try_emplace(name, Program(name, vertex, source)).first;
  }
  return found->second.Works() ? found->second : surfaces_.at("");
}

void Shapes::Prepare(const Program& program, const Material& material, Textures& textures, float visibility) {
  program.Set("boneMatrices", BONE_UNIT);
  program.Set("shadowMap", SHADOW_UNIT);
  program.Set("shadowSoftness", shadowSoftness);
  program.Set("shadowSamples", shadowSoftness > 0 ? 4 : 1);
  program.Set("sway", material.sway);
  // Glass stays glass while it fades. A shader of its own may have its own idea of alpha.
  const bool fadesByAlpha = material.blend != MaterialBlend::Opaque && material.shader.empty();
  const float alpha = fadesByAlpha ? visibility : 1;
  const Color color{material.color.r, material.color.g, material.color.b, material.color.a * alpha};
  glUniform4fv(program.Uniform("materialColor"), 1, &color.r);
  glUniform3fv(program.Uniform("emission"), 1, &material.emission.r);
  program.Set("alphaCutoff", material.alphaCutoff * alpha);
  program.Set("hazeLight", material.blend == MaterialBlend::Additive ? 0.0f : 1.0f);
  program.Set("hasTexture", material.texture != nullptr);
  program.Set("mainTexture", MAIN_UNIT);
  textures.Bind(MAIN_UNIT, material.texture);
  if (!material.shader.empty()) {
    hasOwnShaders = true;
    program.Set("surroundings", REFLECTION_UNIT);
    glUniform4fv(program.Uniform("probe"), 1, &probe.x);
  }
  if (!material.Values().empty() || !material.Textures().empty() || !material.shader.empty())
    SetValues(program, material, textures, FIRST_FREE_UNIT);

  if (material.doubleSided) glDisable(GL_CULL_FACE);
  else glEnable(GL_CULL_FACE);
  glDepthMask(material.blend == MaterialBlend::Opaque);
  if (visibility < 1 && !fadesByAlpha) {
    glEnable(GL_BLEND);
    glBlendColor(0, 0, 0, visibility);
    return glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  }
  if (material.blend == MaterialBlend::Opaque) return glDisable(GL_BLEND);
  glEnable(GL_BLEND);
  glBlendFunc(GL_SRC_ALPHA, material.blend == MaterialBlend::Additive ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA);
}

// ---------------------------------------------------------------- drawing

void Shapes::Draw(std::span<const DrawCall> calls, DrawPass pass, Textures& textures, float visibility) {
  const Material* material = nullptr;
  const Program* program = &shadows_;
  if (pass == DrawPass::Shadows) {
    program->Use();
    program->Set("boneMatrices", BONE_UNIT);
    glDisable(GL_BLEND);
    glDepthMask(GL_TRUE);
  }
  for (const DrawCall& call : calls) {
    const Shape& shape = ShapeOf(*call.look);
    if (shape.indexCount == 0) continue;
    if (call.look->material != material) {
      material = call.look->material;
      if (pass == DrawPass::Picture) {
        program = &ProgramFor(*material);
        program->Use();
        Prepare(*program, *material, textures, visibility);
      } else {
        program->Set("sway", material->sway);
      }
    }
    program->Set("bonesPerVertex", shape.bonesPerVertex);
    program->Set("firstPlace", firstPlace_ + static_cast<int>(call.firstPlace));
    glBindVertexArray(shape.array);
    glDrawElementsInstanced(GL_TRIANGLES, shape.indexCount, GL_UNSIGNED_INT, nullptr,
                            static_cast<GLsizei>(call.placeCount));
  }
  glBindVertexArray(0);
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

// Of each thing first the depth alone, then its colours: one sees through it, but not its far side through its near
// one.
void Shapes::DrawFading(std::span<const DrawCall> calls, Textures& textures) {
  while (!calls.empty()) {
    const float* visibility = calls[0].visibility;
    const auto next = std::ranges::find_if(calls, [&](const DrawCall& call) { return call.visibility != visibility; });
    const std::span thing(calls.begin(), next);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    Draw(thing, DrawPass::Picture, textures);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    Draw(thing, DrawPass::Picture, textures, *visibility);
    calls = calls.subspan(thing.size());
  }
}

}  // namespace device
