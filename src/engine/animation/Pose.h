// Where the bones of a figure are going to be, while clips and layers are blended.
//
// Beside each rotation, position and scale stands a weight: how much has been said about it. Clips are summed up by
// weight; a layer covers what is below it as far as its clips have something to say.
#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "engine/animation/Rig.h"

namespace engine {

using Float4 = float __attribute__((vector_size(16)));

// How a bone stands when nothing moves it: its position, rotation and scale, by ModelTrack::Target.
using BoneRest = std::array<Float4, 3>;

class Pose {
 public:
  // All rotations, all positions or all scales: one for each bone that clips move so, in the order of Rig::Moved. Only
  // what has a weight has a value.
  struct Part {
    std::vector<Float4> values;
    std::vector<float> weights;
  };
  static constexpr ModelTrack::Target PARTS[] = {ModelTrack::Target::Position, ModelTrack::Target::Rotation,
                                                 ModelTrack::Target::Scale};

  void Begin(const Rig& rig);  // nothing is said about any bone
  const Part& operator[](ModelTrack::Target how) const { return parts_[static_cast<size_t>(how)]; }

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
  // A bone that hasn't been moved yet is moved from its rest pose.
  void AddOnTop(const Pose& layer, float weight, const std::vector<BoneRest>& rest);

 private:
  template <class Change>
  void AddClip(const FittedClip& clip, float time, float weight, const uint8_t* mask, const Pose* above,
               const Change& change);

  std::pair<Float4*, float*> Lists(ModelTrack::Target how) {
    Part& part = parts_[static_cast<size_t>(how)];
    return {part.values.data(), part.weights.data()};
  }

  const Rig* rig_ = nullptr;
  Part parts_[3];
};

}  // namespace engine
