// The pictures that are on the graphics card, and those that cameras draw into.
#pragma once

#include <memory>
#include <unordered_map>

#include "device/Gl.h"
#include "engine/view/Quality.h"
#include "engine/view/Texture.h"

namespace device {

// What each texture unit is for. Bones, shadows and reflections stay bound for a whole frame.
enum TextureUnit : int { MAIN_UNIT, BONE_UNIT, SHADOW_UNIT, DEPTH_UNIT, REFLECTION_UNIT, FIRST_FREE_UNIT };

struct Area {  // in pixels, from the lower left corner
  int x, y, width, height;
};

// Something to draw into, which can be read as a picture afterwards.
struct Target {
  int width, height;
  int wantedSamples, samples;  // the card may have fewer
  GlFramebuffer framebuffer, resolved;
  GlTexture color;
  GlRenderbuffer colorSamples, depth;

  Target(int width, int height, int samples);
  void Bind() const;
  void Resolve() const;                // after drawing: several samples become one pixel
  GLuint CopyDepth(const Area& area);  // how far away everything is that has been drawn there so far, as a texture

 private:
  GlFramebuffer copied_;
  GlTexture depthCopy_;
};

class Textures {
 public:
  // Makes a texture the one that a sampler reads; none: a white one.
  void Bind(int unit, const engine::Texture* texture);
  static void Bind(int unit, GLuint texture);
  static void BindCube(int unit, GLuint texture);
  static void Clamp(GLint filter);  // the one that is bound: how it is read between its pixels, and never beyond them

  // What a camera draws into: made anew when the texture, or what is asked of it, has changed.
  Target& Prepare(const engine::Texture& texture, int samples);
  Target& TargetOf(const engine::Texture& texture);  // as it was last prepared
  bool HasTarget(const engine::Texture& texture) const { return targets_.contains(&texture); }

 private:
  struct Copy {
    GlTexture texture;
    uint32_t version = 0;
    int32_t skippedLevels = 0;
    engine::Anisotropy anisotropy = engine::Anisotropy::Off;
  };
  // Textures live as long as their App. None stands for the white one.
  std::unordered_map<const engine::Texture*, Copy> copies_;
  std::unordered_map<const engine::Texture*, std::unique_ptr<Target>> targets_;
};

}  // namespace device
