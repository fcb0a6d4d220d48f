// Draws flat pictures: the whole interface in one call, and what stands in the world with its face to the eye or to a
// side.
#pragma once

#include <optional>
#include <span>

#include "device/Gl.h"
#include "device/Textures.h"
#include "engine/ui/DrawList.h"

namespace device {

struct SceneDepth {
  GLuint texture = 0;        // none: nothing fades
  engine::Vector4 toMetres;  // a depth d is (x + y d) / (z + w d) metres along the view
};

class Quads {
 public:
  Quads();

  void TakeAtlas(engine::InterfaceAtlas& atlas);  // what has changed of it
  // Some commands of a list, or all; the pass says where its corners are: PassBlock::viewProjection. With the depth of
  // what is already there, soft ones fade before it.
  void Draw(const engine::DrawList& list, std::span<const engine::DrawCommand> commands, Textures& textures,
            const SceneDepth& behind = {});

 private:
  struct List {  // on the card
    GlVertexArray array;
    GlBuffer vertices;
    uint32_t version = 0;
  };
  void Bind(const engine::DrawList& list);  // its corners as they are now
  void GrowIndices(size_t quads);

  Program program_;
  std::optional<Program> soft_;  // made when something soft is first seen
  std::unordered_map<const engine::DrawList*, List> lists_;
  GlBuffer indices_;
  size_t indexedQuads_ = 0;
  GlTexture atlas_;
  int32_t atlasWidth_ = 0, atlasHeight_ = 0;
};

}  // namespace device
