// Where the bones of a figure are going to be, while clips and layers are blended.
//
// Every bone has a weight beside its rotation, position and scale: how much has been said about it. Clips are summed up
// by weight; a layer covers what is below it as far as its clips have something to say.
#pragma once

#include <cstddef>
#include <vector>

#include "engine/animation/Rig.h"

namespace engine {

using Float4 = float __attribute__((vector_size(16)));

struct alignas(64) BonePose {  // one cache line
  Float4 rotation, position, scale;
  float rotationWeight, positionWeight, scaleWeight;
};

class Pose {
 public:
  void Clear(size_t boneCount);
  size_t Count() const { return count_; }
  BonePose& operator[](size_t bone) { return bones_[bone]; }

  // ---- summing up one layer. Bones that have their full weight in the pose above are left out.
  void Add(const FittedClip& clip, float time, float weight, const uint8_t* mask = nullptr,
           const Pose* above = nullptr);
  // How far the clip is from its own first key: for additive layers.
  void AddDifference(const FittedClip& clip, float time, float weight, const uint8_t* mask = nullptr,
                     const Pose* above = nullptr);
  void Add(const Pose& finished, float weight, const uint8_t* mask = nullptr);  // layers that lie within a mixer

  void Settle();  // what was summed up is the pose itself

  // ---- laying a summed-up layer over this pose
  void Cover(const Pose& layer, float weight);
  // A bone that nobody has moved so far is moved from its rest.
  void AddOnTop(const Pose& layer, float weight, const std::vector<BonePose>& rest);

 private:
  std::vector<BonePose> bones_;  // one more than there are: it takes what the figure has no bone for
  size_t count_ = 0;
};

}  // namespace engine
