#include "device/Quads.h"

#include <algorithm>
#include <cstddef>

#include "device/Shaders.h"

namespace device {

using namespace engine;

Quads::Quads() : program_("quads", QUAD_VERTEX, QUAD_FRAGMENT), indices_(GlBuffer::Make()) {}

void Quads::TakeAtlas(InterfaceAtlas& atlas) {
  if (!atlas.HasChanged()) return;
  const bool grown = atlas.width != atlasWidth_ || atlas.height != atlasHeight_;
  if (grown) {
    atlas_ = GlTexture::Make();
    atlasWidth_ = atlas.width;
    atlasHeight_ = atlas.height;
  }
  Textures::Bind(0, atlas_);
  if (grown) {
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, atlas.width, atlas.height);
    Textures::Clamp(GL_LINEAR);
  }
  const int x = grown ? 0 : atlas.changedX, y = grown ? 0 : atlas.changedY;
  const int width = grown ? atlas.width : atlas.changedWidth, height = grown ? atlas.height : atlas.changedHeight;
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, atlas.width);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE,
                  &atlas.pixels[static_cast<size_t>(y * atlas.width + x) * 4]);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
  atlas.ClearChanged();
}

void Quads::GrowIndices(size_t quads) {
  if (quads <= indexedQuads_) return;
  indexedQuads_ = std::max(quads, indexedQuads_ * 2);
  std::vector<uint32_t> indices;
  indices.reserve(indexedQuads_ * 6);
  for (uint32_t first = 0; first < indexedQuads_ * 4; first += 4)
    for (const uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(first + corner);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(uint32_t)), indices.data(),
               GL_STATIC_DRAW);
}

static Vector2 SizeOf(const Texture& texture) {
  return {static_cast<float>(std::max(1, texture.Width())), static_cast<float>(std::max(1, texture.Height()))};
}

void Quads::Bind(const DrawList& list) {
  List& known = lists_[&list];
  if (!known.array) {
    known.array = GlVertexArray::Make();
    known.vertices = GlBuffer::Make();
    known.version = ~list.version;
    glBindVertexArray(known.array);
    glBindBuffer(GL_ARRAY_BUFFER, known.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
    const auto at = [](size_t offset) { return reinterpret_cast<void*>(offset); };
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(InterfaceVertex), at(offsetof(InterfaceVertex, x)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(InterfaceVertex), at(offsetof(InterfaceVertex, u)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(InterfaceVertex),
                          at(offsetof(InterfaceVertex, color)));
  }
  glBindVertexArray(known.array);
  GrowIndices(list.vertices.size() / 4);
  if (known.version != list.version) {
    known.version = list.version;
    glBindBuffer(GL_ARRAY_BUFFER, known.vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(list.vertices.size() * sizeof(InterfaceVertex)),
                 list.vertices.data(), GL_STREAM_DRAW);
  }
}

void Quads::Draw(const DrawList& list, std::span<const DrawCommand> commands, Textures& textures,
                 const SceneDepth& behind) {
  if (commands.empty()) return;
  Bind(list);
  if (behind.texture && !soft_) soft_.emplace("soft quads", QUAD_VERTEX, SOFT_QUAD_FRAGMENT);
  const bool canFade = behind.texture && soft_->Works();
  if (canFade) Textures::Bind(DEPTH_UNIT, behind.texture);
  const Vector2 atlasSize{static_cast<float>(atlasWidth_), static_cast<float>(atlasHeight_)};
  const Program* program = nullptr;
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDepthMask(GL_FALSE);
  for (const DrawCommand& command : commands) {
    const bool isSoft = canFade && command.softness > 0;
    if (const Program* wanted = isSoft ? &*soft_ : &program_; std::exchange(program, wanted) != wanted) {
      program->Use();
      program->Set("mainTexture", 0);
      program->Set("sceneDepth", DEPTH_UNIT);
      glUniform4fv(program->Uniform("depthToMetres"), 1, &behind.toMetres.x);
    }
    if (isSoft) program->Set("softness", command.softness);
    if (command.texture) textures.Bind(0, command.texture);
    else Textures::Bind(0, atlas_);
    const Vector2 size = command.texture ? SizeOf(*command.texture) : atlasSize;
    glUniform2f(program->Uniform("texelSize"), 1 / size.x, 1 / size.y);
    program->Set("isMultiplied", command.texture == nullptr);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(command.quadCount * 6), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(command.firstQuad * 6 * sizeof(uint32_t)));
  }
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
  glBindVertexArray(0);
}

}  // namespace device
