// What the windows look like in one frame: all that a device needs to draw them, and nothing it has to know about
// widgets.
//
//   InterfaceFrame& frame = app.Shared<InterfaceFrame>();      filled before Stage::Draw
//   upload frame.atlas where it changed; upload frame.screen.vertices when frame.screen.version is a new one;
//   draw each command: usually there is one, because glyphs, small pictures and plain colours share the atlas.
//
// Every four vertices are a quad: triangles 0 1 2 and 0 2 3, either side may face the eye. Clipping is done; no scissor
// is needed. Colours and the atlas are multiplied by their alpha, so the blending is ONE, ONE_MINUS_SRC_ALPHA; a
// command's own texture is not, the shader multiplies what it reads from it (texel.rgb *= texel.a).
#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Texture;

struct InterfaceVertex {
  float x, y, z;   // on the screen: pixels from its lower left corner, z 0; in the world: world coordinates
  float u, v;      // pixels of the texture from its upper left corner: divide by its size
  uint32_t color;  // bytes red, green, blue, alpha
};

struct DrawCommand {
  const Texture* texture = nullptr;  // null: the atlas. Stands until the frame is drawn.
  uint32_t firstQuad = 0, quadCount = 0;
  Vector3 center;     // in the world: sort by its distance, far ones first; tested against the depth, not written to it
  int32_t layer = 0;  // in the world: which cameras see it
  float softness = 0;  // in the world: metres over which it fades before solid things
};

struct DrawList {
  std::vector<InterfaceVertex> vertices;
  std::vector<DrawCommand> commands;  // in the order to draw
  uint32_t version = 0;               // a new one whenever anything here has changed
};

// One texture for all glyphs and small pictures: red, green, blue, alpha, a byte each, rows from the top, alpha
// multiplied in. It grows by getting higher; coordinates in pixels stay true.
struct InterfaceAtlas {
  int32_t width = 0, height = 0;
  std::vector<uint8_t> pixels;

  // What has changed since the device last cleared this: x, y, width, height in pixels. A height the device doesn't
  // know yet means a new texture and a whole upload.
  int32_t changedX = 0, changedY = 0, changedWidth = 0, changedHeight = 0;
  bool HasChanged() const { return changedWidth > 0; }
  void ClearChanged() { changedX = changedY = changedWidth = changedHeight = 0; }
};

struct InterfaceFrame {
  InterfaceAtlas atlas;
  DrawList screen;  // over everything else
  DrawList world;   // a command or more for each canvas that stands in the world
};

}  // namespace engine
