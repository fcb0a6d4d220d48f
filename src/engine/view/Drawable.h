// What renderers with a shape hand to the graphics device: how they look, and where their bones are. A rock has one
// bone.
#pragma once

#include <memory>
#include <vector>

#include "engine/view/Look.h"

namespace engine {

// Brings a corner into the world: the three upper rows of a matrix.
struct BoneMatrix {
  float rows[3][4];
  static BoneMatrix From(const Matrix4x4& matrix) {
    const float* m = matrix.m;
    return {{{m[0], m[4], m[8], m[12]}, {m[1], m[5], m[9], m[13]}, {m[2], m[6], m[10], m[14]}}};
  }
};

class Drawable {
 public:
  Drawable() = default;
  Drawable(const Drawable&) = delete;
  virtual ~Drawable() = default;

  // Brings what follows up to date, once a frame.
  virtual void Prepare() {}
  std::vector<std::shared_ptr<const Look>> looks;        // empty: nothing to be seen
  std::vector<std::shared_ptr<const Look>> coarseLooks;  // from afar, on slow machines; empty: the same
  Bounds bounds;                                         // in the world
  int32_t layer = 0;
  bool castsShadows = true;
  const float* visibility = nullptr;  // as its renderer has it
  GameObject* object = nullptr;       // that shows it; none: ground and what grows there
  uint32_t copies = 1;                // of the looks, each with bones of its own
  float seenWithin = 0;               // metres from the eye; 0: from anywhere

  // The bones of all copies, one copy after the other.
  virtual void AddBones(std::vector<BoneMatrix>& bones) const = 0;

 private:
  friend class RenderQueue;
  friend class ViewWorld;
  int32_t place_ = -1;  // among all that is drawn
  uint32_t firstBone_ = 0, bonesFrame_ = 0;
};

}  // namespace engine
